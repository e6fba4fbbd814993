import { cross2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecDot, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { flatFrame } from "./flat-frame.ts";
import { areaVector, pointOf, type IndexedMesh } from "./indexed-mesh.ts";

const FLAT_CORNER = 1e-14;

interface Corner {
  readonly vertex: number;
  readonly point: Vec3;
  readonly at: Vec2;
  /** What kept it from being an ear when it was last tried with these neighbours; itself when it can never be one. */
  blocker: Corner | null;
  isCut: boolean;
}

const turn = (a: Corner, b: Corner, c: Corner): number => cross2(sub2(b.at, a.at), sub2(c.at, a.at));

/**
 * Cuts ears off the loop as it looks from the front; null when it has no front or overlaps itself. Three vertices each.
 * No cut runs where the mesh has an edge, which would then have more than two triangles.
 */
export function triangulateHoleLoop(
  mesh: IndexedMesh,
  loop: readonly number[],
  isEdge: (from: number, to: number) => boolean = () => false,
): readonly number[] | null {
  // They may lie on one line, where a corner meets the middle of a side.
  if (loop.length === 3) return loop;
  const area = areaVector(mesh, loop);
  if (!(vecDot(area, area) > 0)) return null;
  const [u, v] = flatFrame(vecNormalize(area));
  const left = loop.map((vertex): Corner => {
    const point = pointOf(mesh, vertex);
    return { vertex, point, at: [vecDot(point, u), vecDot(point, v)], blocker: null, isCut: false };
  });

  const earAt = (corner: Corner, index: number): readonly [Corner, Corner, Corner] => [
    left.at(index - 1) ?? corner,
    corner,
    left[(index + 1) % left.length] ?? corner,
  ];

  function isEar(corner: Corner, index: number): boolean {
    if (corner.blocker?.isCut === false) return false;
    const ear = earAt(corner, index);
    const [before, , after] = ear;
    // An outline that goes in to a hole and comes back passes some places twice.
    const blocks = (other: Corner): boolean =>
      turn(before, corner, other) >= 0 &&
      turn(corner, after, other) >= 0 &&
      turn(after, before, other) >= 0 &&
      !ear.some(({ point }) => point.every((value, axis) => value === other.point[axis]));
    const canBeCut = turn(before, corner, after) > FLAT_CORNER && !isEdge(before.vertex, after.vertex);
    corner.blocker = canBeCut ? (left.find((other) => blocks(other)) ?? null) : corner;
    return corner.blocker === null;
  }

  const corners: Corner[] = [];
  while (left.length > 3) {
    const index = left.findIndex((corner, at) => isEar(corner, at));
    const tip = left[index];
    if (!tip) return null;
    for (const corner of earAt(tip, index)) {
      corners.push(corner);
      corner.blocker = null;
    }
    tip.isCut = true;
    left.splice(index, 1);
  }
  return [...corners, ...left].map(({ vertex }) => vertex);
}
