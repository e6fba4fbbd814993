import { triangleCount, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { isNearTree } from "#foundation/geometry/triangles/tree-closest.ts";
import type { TriangleTree } from "#foundation/geometry/triangles/triangle-tree.ts";

const MAX_PASSES = 24;
const HEAT_TRIANGLE_CAP = 150_000;
const TRIANGLES_FOR_RIMS = 50_000;
/** Near a rim, an edge is at most its distance from it divided by this. */
const GRADING = 4;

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
  const positions = Array.from(mesh.positions);
  const middle = (a: number, b: number, axis: number): number =>
    ((positions[3 * a + axis] ?? 0) + (positions[3 * b + axis] ?? 0)) / 2;
  const span = (a: number, b: number, axis: number): number =>
    (positions[3 * a + axis] ?? 0) - (positions[3 * b + axis] ?? 0);
  const isLongEdge = (a: number, b: number): boolean => {
    const length = Math.sqrt(span(a, b, 0) ** 2 + span(a, b, 1) ** 2 + span(a, b, 2) ** 2);
    return isLong(length, middle(a, b, 0), middle(a, b, 1), middle(a, b, 2));
  };
  const midpoints = new Map<number, number>();
  const midpoint = (a: number, b: number): number => {
    const key = Math.min(a, b) * 2 ** 26 + Math.max(a, b);
    const known = midpoints.get(key);
    if (known !== undefined) return known;
    midpoints.set(key, positions.length / 3);
    return positions.push(middle(a, b, 0), middle(a, b, 1), middle(a, b, 2)) / 3 - 1;
  };

  const settled: number[] = [];
  let open = Array.from(mesh.indices.subarray(0, 3 * Math.floor(triangleCount(mesh))));
  for (let pass = 0; pass < MAX_PASSES && open.length > 0; pass++) {
    const corners = open;
    // For each corner, whether the edge to the next one is long. Each adds a triangle.
    const long = corners.map((corner, at) => isLongEdge(corner, corners[at % 3 === 2 ? at - 2 : at + 1] ?? 0));
    if ((settled.length + corners.length) / 3 + long.filter(Boolean).length > cap) break;
    open = [];
    for (let at = 0; at < corners.length; at += 3) {
      const count = Number(long[at]) + Number(long[at + 1]) + Number(long[at + 2]);
      // Turned so that the long edges come first.
      const turn = [0, 1, 2].find((side) => long[at + side] && !long[at + ((side + 2) % 3)]) ?? 0;
      const p = corners[at + turn] ?? 0;
      const q = corners[at + ((turn + 1) % 3)] ?? 0;
      const r = corners[at + ((turn + 2) % 3)] ?? 0;
      if (count === 0) settled.push(p, q, r);
      else open.push(...piecesOf(p, q, r, count, midpoint));
    }
  }
  return { positions: Float32Array.from(positions), indices: Uint32Array.from(settled.concat(open)) };
}

function piecesOf(p: number, q: number, r: number, longEdges: number, midpoint: (a: number, b: number) => number) {
  const pq = midpoint(p, q);
  if (longEdges === 1) return [p, pq, r, pq, q, r];
  const qr = midpoint(q, r);
  if (longEdges === 2) return [pq, q, qr, p, pq, qr, p, qr, r];
  const rp = midpoint(r, p);
  return [p, pq, rp, pq, q, qr, rp, qr, r, pq, qr, rp];
}
