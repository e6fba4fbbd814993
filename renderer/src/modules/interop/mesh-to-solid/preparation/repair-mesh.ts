/*
 * Strips a welded mesh of triangles that can't bound a solid: repeated ones, pairs back to back
 * and tiny loose fragments. Triangles are first grouped by their corners, and the parts are
 * measured on what remains, so that doubles don't add to a fragment's count or area. Removal
 * shortens the index list and leaves the positions alone, unused vertices included.
 */
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import type { HoleCounts } from "#foundation/geometry/triangles/fill-holes.ts";
import { areaOf, cornersOf, triangleCount, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { MeshEdges, spreadFrom } from "#foundation/geometry/triangles/mesh-edges.ts";

interface RemovalCounts {
  readonly duplicates: number;
  /** Pairs of triangles that lie back to back. */
  readonly fins: number;
  readonly debrisParts: number;
  readonly debrisTriangles: number;
}

export type MeshRepairStats = RemovalCounts & HoleCounts;

/** Of the triangles and of the area: an open fragment below both is debris. */
const DEBRIS_SHARE = 0.01;

/** Removes what can't belong to the surface of a solid. Holes are filled later, once the triangles agree. */
export function repairMesh(mesh: IndexedMesh): { readonly mesh: IndexedMesh; readonly counts: RemovalCounts } {
  const { removed, duplicates, fins } = duplicatesAndFins(mesh);
  const single = without(mesh, removed);
  const debris = debrisOf(single);
  const loose = new Set(debris.flat());
  return {
    mesh: without(single, loose),
    counts: { duplicates, fins, debrisParts: debris.length, debrisTriangles: loose.size },
  };
}

/**
 * The triangles after a removed one move up, so a set of numbers holds for the mesh it was made
 * from and not for the result.
 */
export const without = (mesh: IndexedMesh, triangles: ReadonlySet<number>): IndexedMesh =>
  triangles.size === 0
    ? mesh
    : { positions: mesh.positions, indices: mesh.indices.filter((_, at) => !triangles.has(Math.floor(at / 3))) };

export function duplicatesAndFins(mesh: IndexedMesh): {
  removed: ReadonlySet<number>;
  duplicates: number;
  fins: number;
} {
  const groups = new Map<string, number[]>();
  for (let triangle = 0; triangle < triangleCount(mesh); triangle++) {
    // Sorting makes the key the same for either winding and any first corner: 0, 2, 1 and 1, 2, 0
    // both give "0,1,2".
    addToList(groups, String(cornersOf(mesh, triangle).toSorted((a, b) => a - b)), triangle);
  }
  /** Whether the corners come in rising order, from one of them on. */
  const rises = (triangle: number): boolean => {
    const [a, b, c] = cornersOf(mesh, triangle);
    // Two rising steps out of three mean one winding, one means the other: 1, 2, 0 has two, 0, 2,
    // 1 has one.
    return Number(a < b) + Number(b < c) + Number(c < a) === 2;
  };

  const removed = new Set<number>();
  let fins = 0;
  for (const group of groups.values()) {
    if (group.length === 1) continue;
    // Opposite triangles cancel in pairs, and one of the surplus side stays. With three fronts and
    // one back, the second front is kept and three go: one fin and 3 - 2 = 1 duplicate. With equal
    // sides nothing stays.
    const [front, back] = [group.filter((triangle) => rises(triangle)), group.filter((triangle) => !rises(triangle))];
    const pairs = Math.min(front.length, back.length);
    const kept = front[pairs] ?? back[pairs];
    for (const triangle of group) if (triangle !== kept) removed.add(triangle);
    fins += pairs;
  }
  return { removed, duplicates: removed.size - 2 * fins, fins };
}

/** The triangles of each fragment. */
function debrisOf(mesh: IndexedMesh): readonly (readonly number[])[] {
  const edges = new MeshEdges(mesh);
  const taken = new Uint8Array(triangleCount(mesh));
  const parts: { readonly triangles: readonly number[]; readonly area: number }[] = [];
  const neighboursOf = (triangle: number): readonly number[] => edges.neighboursOf(triangle);
  for (const seed of taken.keys()) {
    if (taken[seed]) continue;
    const triangles = spreadFrom(seed, taken, neighboursOf, () => true);
    parts.push({ triangles, area: triangles.reduce((sum, triangle) => sum + areaOf(mesh, triangle), 0) });
  }

  const wholeArea = parts.reduce((sum, { area }) => sum + area, 0);
  // Small in both count and area, and with an open side: a tiny closed part is kept, to be
  // reported as a separate part later.
  const debris = parts.filter(
    ({ triangles, area }) =>
      triangles.length < DEBRIS_SHARE * taken.length &&
      area < DEBRIS_SHARE * wholeArea &&
      triangles.some((triangle) => edges.around(triangle).some(({ others }) => others.length === 0)),
  );
  // When all parts are this small, as with 200 equal scraps, none is debris; otherwise nothing
  // would be left.
  return debris.length === parts.length ? [] : debris.map(({ triangles }) => triangles);
}
