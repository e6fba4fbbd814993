import { triangleCount, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { isNearTree } from "#foundation/geometry/triangles/tree/tree-closest.ts";
import type { TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";

const MAX_PASSES = 24;
const HEAT_TRIANGLE_CAP = 150_000;
const TRIANGLES_FOR_RIMS = 50_000;
/** Near a rim, an edge is at most its distance from it divided by this. */
const GRADING = 4;
/** By the bits of the long sides: the corner from which they follow each other. */
const FIRST_LONG_SIDE = [0, 0, 1, 0, 2, 2, 1, 0];

/** Of an edge, by its length and its middle. */
type IsLong = (length: number, x: number, y: number, z: number) => boolean;

/** Colours are known only at vertices, and a flat face has none but its corners. */
export const subdivideForHeat = (mesh: IndexedMesh, maxEdge: number, cap = HEAT_TRIANGLE_CAP): IndexedMesh =>
  splitEdges(mesh, (length) => maxEdge > 0 && length > maxEdge, cap);

/** Ever finer towards the rims, so that a feature shows which is smaller than the triangles. */
export const refineNearRims = (mesh: IndexedMesh, rims: TriangleTree, finest: number): IndexedMesh =>
  splitEdges(
    mesh,
    (length, x, y, z) => length > finest && isNearTree(rims, x, y, z, GRADING * length),
    triangleCount(mesh) + TRIANGLES_FOR_RIMS,
  );

/** An edge alone decides whether it is halved, so neighbours agree and no crack opens. Passes are whole or left out. */
function splitEdges(mesh: IndexedMesh, isLong: IsLong, cap: number): IndexedMesh {
  const triangles = Math.floor(triangleCount(mesh));
  // Each new vertex brings at least one new triangle.
  const room = Math.max(0, cap - triangles);
  const positions = new Float32Array(mesh.positions.length + 3 * room);
  positions.set(mesh.positions);
  let vertices = mesh.positions.length / 3;
  const midpoints = new Map<number, number>();
  const midpoint = (a: number, b: number): number => {
    const key = Math.min(a, b) * 2 ** 26 + Math.max(a, b);
    const known = midpoints.get(key);
    if (known !== undefined) return known;
    for (let axis = 0; axis < 3; axis++) {
      positions[3 * vertices + axis] = ((positions[3 * a + axis] ?? 0) + (positions[3 * b + axis] ?? 0)) / 2;
    }
    midpoints.set(key, vertices);
    return vertices++;
  };

  // The triangles that need no more looking at come first.
  const indices = new Uint32Array(3 * (triangles + room));
  let settled = 0;
  let open = mesh.indices.subarray(0, 3 * triangles);
  for (let pass = 0; pass < MAX_PASSES && open.length > 0; pass++) {
    const long = longEdges(positions, open, isLong, cap - (settled + open.length) / 3);
    if (!long) break;
    const pieces: number[] = [];
    for (let at = 0; at < open.length; at += 3) {
      const bits = long[at / 3] ?? 0;
      const turn = FIRST_LONG_SIDE[bits] ?? 0;
      const p = open[at + turn] ?? 0;
      const q = open[at + ((turn + 1) % 3)] ?? 0;
      const r = open[at + ((turn + 2) % 3)] ?? 0;
      if (bits !== 0) {
        pieces.push(...piecesOf(p, q, r, (bits & 1) + ((bits >> 1) & 1) + (bits >> 2), midpoint));
        continue;
      }
      indices[settled++] = p;
      indices[settled++] = q;
      indices[settled++] = r;
    }
    open = new Uint32Array(pieces);
  }
  indices.set(open, settled);
  return { positions: positions.slice(0, 3 * vertices), indices: indices.slice(0, settled + open.length) };
}

/** For each triangle, a bit for each long side. Each would add a triangle: null when there are more than `most`. */
function longEdges(positions: Float32Array, indices: Uint32Array, isLong: IsLong, most: number): Uint8Array | null {
  const long = new Uint8Array(indices.length / 3);
  let count = 0;
  for (let at = 0; at < indices.length; at++) {
    const side = at % 3;
    const a = 3 * (indices[at] ?? 0);
    const b = 3 * (indices[side === 2 ? at - 2 : at + 1] ?? 0);
    const ax = positions[a] ?? 0;
    const ay = positions[a + 1] ?? 0;
    const az = positions[a + 2] ?? 0;
    const bx = positions[b] ?? 0;
    const by = positions[b + 1] ?? 0;
    const bz = positions[b + 2] ?? 0;
    const length = Math.sqrt((ax - bx) * (ax - bx) + (ay - by) * (ay - by) + (az - bz) * (az - bz));
    if (!isLong(length, (ax + bx) / 2, (ay + by) / 2, (az + bz) / 2)) continue;
    if (++count > most) return null;
    const triangle = (at - side) / 3;
    long[triangle] = (long[triangle] ?? 0) | (1 << side);
  }
  return long;
}

/** The long sides begin at `p`. */
function piecesOf(p: number, q: number, r: number, longSides: number, midpoint: (a: number, b: number) => number) {
  const pq = midpoint(p, q);
  if (longSides === 1) return [p, pq, r, pq, q, r];
  const qr = midpoint(q, r);
  if (longSides === 2) return [pq, q, qr, p, pq, qr, p, qr, r];
  const rp = midpoint(r, p);
  return [p, pq, rp, pq, q, qr, rp, qr, r, pq, qr, rp];
}
