import { vecDistance, vecDot, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";

import {
  areaVector,
  cornersOf,
  normalOf,
  pointOf,
  sidesOf,
  triangleCount,
  type Corners,
  type IndexedMesh,
} from "./indexed-mesh.ts";
import { MeshEdges } from "./mesh-edges.ts";

/** Keeps triangles that lie along one line from changing places for ever. */
const MOST_FLIPS_EACH = 10;

/**
 * Where vertices have moved onto planes, slivers may lie along one line or look backwards, and no face can be made of
 * such triangles. Together with the triangle across its longest side each is parted the other way.
 */
export function flipFoldedTriangles(mesh: IndexedMesh, before: IndexedMesh): IndexedMesh {
  const flipped = { positions: mesh.positions, indices: mesh.indices.slice() };
  const normals = facingOf(before);
  const isFolded = (triangle: number): boolean => {
    const area = areaVector(flipped, cornersOf(flipped, triangle));
    return !(vecLength(area) > 0) || vecDot(area, normals[triangle] ?? area) < 0;
  };
  const waiting = [...normals.keys()].filter((triangle) => isFolded(triangle));
  if (waiting.length === 0) return mesh;

  const keyOf = (from: number, to: number): number => from * (mesh.positions.length / 3) + to;
  /** Which triangle has a side in that direction. */
  const owners = new Map<number, number>();
  const put = (triangle: number, corners: Corners): void => {
    flipped.indices.set(corners, 3 * triangle);
    for (const [from, to] of sidesOf(corners)) owners.set(keyOf(from, to), triangle);
  };
  for (let triangle = 0; triangle < triangleCount(mesh); triangle++) put(triangle, cornersOf(mesh, triangle));

  let flipsLeft = MOST_FLIPS_EACH * waiting.length;
  for (let triangle = waiting.pop(); triangle !== undefined && flipsLeft > 0; triangle = waiting.pop()) {
    if (!isFolded(triangle)) continue;
    const [from, to, middle] = fromLongestSide(flipped, triangle);
    const across = owners.get(keyOf(to, from)) ?? triangle;
    const tip = cornersOf(flipped, across).find((corner) => corner !== from && corner !== to) ?? middle;
    const isTaken = tip === middle || owners.has(keyOf(middle, tip)) || owners.has(keyOf(tip, middle));
    if (isTaken) continue;
    owners.delete(keyOf(from, to));
    owners.delete(keyOf(to, from));
    put(triangle, [to, middle, tip]);
    put(across, [middle, from, tip]);
    normals[triangle] = normals[across] ?? [0, 0, 0];
    waiting.push(triangle, across);
    flipsLeft--;
  }
  return flipped;
}

function fromLongestSide(mesh: IndexedMesh, triangle: number): Corners {
  const [a, b, c] = cornersOf(mesh, triangle);
  const lengthOf = ([from, to]: Corners): number => vecDistance(pointOf(mesh, from), pointOf(mesh, to));
  const others: readonly Corners[] = [
    [b, c, a],
    [c, a, b],
  ];
  return others.reduce((longest, next) => (lengthOf(next) > lengthOf(longest) ? next : longest), [a, b, c]);
}

/** Where each triangle looks; one without area looks the way of its neighbour across the longest side that tells. */
function facingOf(mesh: IndexedMesh): Vec3[] {
  const normals = Array.from({ length: triangleCount(mesh) }, (_, triangle) => normalOf(mesh, triangle));
  const isKnown = (triangle: number): boolean => vecLength(normals[triangle] ?? [0, 0, 0]) > 0;
  let unknown = [...normals.keys()].filter((triangle) => !isKnown(triangle));
  if (unknown.length === 0) return normals;
  const edges = new MeshEdges(mesh);
  for (let left = Infinity; unknown.length < left;) {
    left = unknown.length;
    for (const triangle of unknown) {
      const [longest] = edges
        .around(triangle)
        .flatMap(({ from, to, others }) => {
          const length = vecDistance(pointOf(mesh, from), pointOf(mesh, to));
          return others.filter(isKnown).map((other) => ({ length, normal: normals[other] }));
        })
        .toSorted((a, b) => b.length - a.length);
      if (longest?.normal) normals[triangle] = longest.normal;
    }
    unknown = unknown.filter((triangle) => !isKnown(triangle));
  }
  return normals;
}
