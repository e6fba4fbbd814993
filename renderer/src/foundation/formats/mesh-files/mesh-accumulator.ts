import type { ParsedMesh } from "./imported-mesh-file.ts";

/** Of the cross product of two sides. */
const SHORTEST_NORMAL = 1e-12;
const LARGEST_FLOAT = 3.4e38;

/** Collects the triangles of one object. It runs millions of times for a file, so it makes no vectors. */
export class MeshAccumulator {
  private positions: Float32Array<ArrayBuffer>;
  private normals: Float32Array<ArrayBuffer>;
  private readonly bounds = Float64Array.of(Infinity, Infinity, Infinity, -Infinity, -Infinity, -Infinity);
  private end = 0;
  private degenerateCount = 0;

  constructor(expectedTriangles = 0) {
    this.positions = new Float32Array(9 * expectedTriangles);
    this.normals = new Float32Array(9 * expectedTriangles);
  }

  /** The corners are numbers of points, of which each has three coordinates. */
  add(points: ArrayLike<number>, a: number, b: number, c: number): void {
    const x = points[3 * a] ?? NaN;
    const y = points[3 * a + 1] ?? NaN;
    const z = points[3 * a + 2] ?? NaN;
    const ux = (points[3 * b] ?? NaN) - x;
    const uy = (points[3 * b + 1] ?? NaN) - y;
    const uz = (points[3 * b + 2] ?? NaN) - z;
    const vx = (points[3 * c] ?? NaN) - x;
    const vy = (points[3 * c + 1] ?? NaN) - y;
    const vz = (points[3 * c + 2] ?? NaN) - z;
    const nx = uy * vz - uz * vy;
    const ny = uz * vx - ux * vz;
    const nz = ux * vy - uy * vx;
    const length = Math.sqrt(nx * nx + ny * ny + nz * nz);
    if (!(length >= SHORTEST_NORMAL && fits(points, a) && fits(points, b) && fits(points, c))) {
      this.degenerateCount++;
      return;
    }

    if (this.end === this.positions.length) this.resize(2 * this.end + 9);
    for (let at = this.end; at < this.end + 9; at += 3) {
      this.normals[at] = nx / length;
      this.normals[at + 1] = ny / length;
      this.normals[at + 2] = nz / length;
    }
    this.addCorner(points, a);
    this.addCorner(points, b);
    this.addCorner(points, c);
  }

  finish(): ParsedMesh {
    const { end, degenerateCount } = this;
    if (end !== this.positions.length) this.resize(end);
    const indices = new Uint32Array(end / 3);
    for (let vertex = 0; vertex < indices.length; vertex++) indices[vertex] = vertex;
    const [x0 = 0, y0 = 0, z0 = 0, x1 = 0, y1 = 0, z1 = 0] = end === 0 ? [] : this.bounds;
    const { positions, normals } = this;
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

  private addCorner(points: ArrayLike<number>, point: number): void {
    const { positions, bounds } = this;
    for (let axis = 0; axis < 3; axis++) {
      const value = points[3 * point + axis] ?? 0;
      positions[this.end++] = value;
      if (value < (bounds[axis] ?? 0)) bounds[axis] = value;
      if (value > (bounds[axis + 3] ?? 0)) bounds[axis + 3] = value;
    }
  }

  private resize(length: number): void {
    const resized = (values: Float32Array): Float32Array<ArrayBuffer> => {
      const copy = new Float32Array(length);
      copy.set(values.subarray(0, this.end));
      return copy;
    };
    this.positions = resized(this.positions);
    this.normals = resized(this.normals);
  }
}

/** Whether the point is still finite in single precision. */
const fits = (points: ArrayLike<number>, point: number): boolean =>
  Math.abs(points[3 * point] ?? NaN) < LARGEST_FLOAT &&
  Math.abs(points[3 * point + 1] ?? NaN) < LARGEST_FLOAT &&
  Math.abs(points[3 * point + 2] ?? NaN) < LARGEST_FLOAT;
