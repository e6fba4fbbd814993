/*
 * Turns corners into a mesh in which each triangle has three vertices of its own, with the flat
 * normal worked out from their order. `add` drops what has no usable area or size and otherwise
 * appends to buffers that grow as needed, keeping the bounds up to date. `finish` comes last: it
 * trims the buffers and hands over those same arrays without copying them again.
 */
import type { ParsedMesh } from "./imported-mesh-file.ts";

/** Of the cross product of two sides. */
const SHORTEST_NORMAL = 1e-12;
/** What lies further out is infinite in single precision. */
const LARGEST_FLOAT = 3.4e38;

/** Collects the triangles of one object. It runs millions of times for a file, so it makes no vectors. */
export class MeshAccumulator {
  #positions: Float32Array<ArrayBuffer>;
  #normals: Float32Array<ArrayBuffer>;
  readonly #bounds = Float64Array.of(Infinity, Infinity, Infinity, -Infinity, -Infinity, -Infinity);
  #end = 0;
  #degenerateCount = 0;

  constructor(expectedTriangles = 0) {
    this.#positions = new Float32Array(9 * expectedTriangles);
    this.#normals = new Float32Array(9 * expectedTriangles);
  }

  /** The corners are numbers of points, of which each has three coordinates. */
  add(points: ArrayLike<number>, a: number, b: number, c: number): void {
    // A corner number past the end of the points reads as 0 here, so callers have to check their
    // numbers first.
    const ax = points[3 * a] ?? 0;
    const ay = points[3 * a + 1] ?? 0;
    const az = points[3 * a + 2] ?? 0;
    const bx = points[3 * b] ?? 0;
    const by = points[3 * b + 1] ?? 0;
    const bz = points[3 * b + 2] ?? 0;
    const cx = points[3 * c] ?? 0;
    const cy = points[3 * c + 1] ?? 0;
    const cz = points[3 * c + 2] ?? 0;
    const nx = (by - ay) * (cz - az) - (bz - az) * (cy - ay);
    const ny = (bz - az) * (cx - ax) - (bx - ax) * (cz - az);
    const nz = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
    const length = Math.sqrt(nx * nx + ny * ny + nz * nz);
    const reach = ax * ax + ay * ay + az * az + bx * bx + by * by + bz * bz + cx * cx + cy * cy + cz * cz;
    // Written as a negation so that NaN, for which both comparisons are false, is dropped as well.
    // `reach` is a sum of squares, hence the squared limit: a coordinate of 1e39 gives 1e78, above
    // about 1.2e77.
    if (!(length >= SHORTEST_NORMAL && reach < LARGEST_FLOAT ** 2)) {
      this.#degenerateCount++;
      return;
    }

    // The 9 lets growth start from an empty buffer and keeps room for whole triangles: 0, 9, 27,
    // 63.
    if (this.#end === this.#positions.length) this.#resize(2 * this.#end + 9);
    this.#addAxis(0, ax, bx, cx, nx / length);
    this.#addAxis(1, ay, by, cy, ny / length);
    this.#addAxis(2, az, bz, cz, nz / length);
    this.#end += 9;
  }

  finish(): ParsedMesh {
    const end = this.#end;
    const degenerateCount = this.#degenerateCount;
    if (end !== this.#positions.length) this.#resize(end);
    const indices = new Uint32Array(end / 3);
    for (let vertex = 0; vertex < indices.length; vertex++) indices[vertex] = vertex;
    // Without triangles the bounds are still infinite, so zeros are given instead.
    const [x0 = 0, y0 = 0, z0 = 0, x1 = 0, y1 = 0, z1 = 0] = end === 0 ? [] : this.#bounds;
    const positions = this.#positions;
    const normals = this.#normals;
    return {
      positions,
      normals,
      indices,
      min: [x0, y0, z0],
      max: [x1, y1, z1],
      triangleCount: end / 9,
      degenerateCount,
    };
  }

  /**
   * Writes at `#end`, so `add` moves that on only after all three axes. The bounds keep double
   * precision, while the positions are rounded to single.
   */
  #addAxis(axis: number, a: number, b: number, c: number, normal: number): void {
    const positions = this.#positions;
    const normals = this.#normals;
    const bounds = this.#bounds;
    const at = this.#end + axis;
    positions[at] = a;
    positions[at + 3] = b;
    positions[at + 6] = c;
    normals[at] = normals[at + 3] = normals[at + 6] = normal;
    const least = bounds[axis] ?? 0;
    const most = bounds[axis + 3] ?? 0;
    if (a < least || b < least || c < least) bounds[axis] = Math.min(a, b, c);
    if (a > most || b > most || c > most) bounds[axis + 3] = Math.max(a, b, c);
  }

  #resize(length: number): void {
    const resized = (values: Float32Array): Float32Array<ArrayBuffer> => {
      const copy = new Float32Array(length);
      copy.set(values.subarray(0, this.#end));
      return copy;
    };
    this.#positions = resized(this.#positions);
    this.#normals = resized(this.#normals);
  }
}
