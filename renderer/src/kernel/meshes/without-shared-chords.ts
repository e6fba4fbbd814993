import { cornerHashes } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";
import { triplesOf } from "#kernel/protocol/write-triples.ts";

type Edge = readonly [from: number, to: number];
type Corners = readonly [a: number, b: number, c: number];

const nameOf = (a: number, b: number): string => (a < b ? `${a} ${b}` : `${b} ${a}`);

/**
 * Without edges that have four sides because two faces span the same points of the border between them, as in the thin
 * tip of a sliver: one of the faces gets a corner in the middle.
 */
export function withoutSharedChords(mesh: BodyMesh): BodyMesh {
  const shared = sharedEdges(mesh);
  if (shared.length === 0) return mesh;

  const triangles = triplesOf(mesh.indices);
  const [positions, normals] = [[...mesh.positions], [...mesh.normals]];
  const middles = new Map<string, number>();
  const sides = sidesWithin(triangles, new Set(shared.flat().map((edge) => nameOf(...edge))));
  for (const edges of shared) {
    // Each face has vertices of its own: what has two sides between the same ones lies within a face.
    const chord = edges.find((edge) => sides.get(nameOf(...edge)) === 2);
    if (!chord) continue;
    middles.set(nameOf(...chord), positions.length / 3);
    for (const values of [positions, normals]) {
      const [from, to] = chord.map((vertex) => values.slice(3 * vertex, 3 * vertex + 3));
      values.push(...(from ?? []).map((value, axis) => (value + (to?.[axis] ?? value)) / 2));
    }
  }
  if (middles.size === 0) return mesh;

  const parted = ([a, b, c]: Corners): readonly Corners[] => {
    for (const [from, to, across] of [
      [a, b, c],
      [b, c, a],
      [c, a, b],
    ] as const) {
      const middle = middles.get(nameOf(from, to));
      if (middle !== undefined) return [...parted([from, middle, across]), ...parted([middle, to, across])];
    }
    return [[a, b, c]];
  };
  const pieces = triangles.map(parted);
  return {
    positions: Float32Array.from(positions),
    normals: Float32Array.from(normals),
    indices: Uint32Array.from(pieces.flat(2)),
    triangleFaces: Uint32Array.from(pieces.flatMap((few, at) => few.map(() => mesh.triangleFaces[at] ?? 0))),
  };
}

/** Pairs of edges that run the same way between the same two points, by their vertices. */
function sharedEdges({ positions, indices }: BodyMesh): readonly (readonly [Edge, Edge])[] {
  const places = cornerHashes(positions);
  const endOf = (at: number): number => indices[at % 3 === 2 ? at - 2 : at + 1] ?? 0;
  // An open hash table of the edges, plus one: a Map would take ten times as long.
  const mask = 2 ** Math.ceil(Math.log2(indices.length + 1)) - 1;
  const table = new Uint32Array(mask + 1);
  const shared: (readonly [Edge, Edge])[] = [];
  for (let at = 0; at < indices.length; at += 1) {
    const [start, end] = [indices[at] ?? 0, endOf(at)];
    const [from, to] = [places[start] ?? 0, places[end] ?? 0];
    // Those that run the other way are as many.
    if (from >= to) continue;
    const hash = Math.imul(from, 0x9e3779b1) ^ to;
    for (let slot = (hash ^ (hash >>> 15)) & mask; ; slot = (slot + 1) & mask) {
      const other = (table[slot] ?? 0) - 1;
      if (other < 0) {
        table[slot] = at + 1;
        break;
      }
      const [otherStart, otherEnd] = [indices[other] ?? 0, endOf(other)];
      if (places[otherStart] !== from || places[otherEnd] !== to) continue;
      if (start !== otherStart || end !== otherEnd)
        shared.push([
          [otherStart, otherEnd],
          [start, end],
        ]);
      break;
    }
  }
  return shared;
}

/** How many triangles lie at each of the named edges, between the same vertices. */
function sidesWithin(triangles: readonly Corners[], names: ReadonlySet<string>): ReadonlyMap<string, number> {
  const sides = new Map<string, number>();
  for (const [a, b, c] of triangles) {
    for (const name of [nameOf(a, b), nameOf(b, c), nameOf(c, a)]) {
      if (names.has(name)) sides.set(name, (sides.get(name) ?? 0) + 1);
    }
  }
  return sides;
}
