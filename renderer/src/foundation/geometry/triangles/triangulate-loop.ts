import { cross2, sub2, type Vec2 } from "../../basics/math/vec2.ts";
import { vecDot, vecNormalize } from "../../basics/math/vec3.ts";

import { flatFrame } from "./flat-frame.ts";
import { areaVector, pointOf, type IndexedMesh } from "./indexed-mesh.ts";

const FLAT_CORNER = 1e-14;

interface Corner {
  readonly vertex: number;
  readonly at: Vec2;
}

const turn = (a: Corner, b: Corner, c: Corner): number => cross2(sub2(b.at, a.at), sub2(c.at, a.at));

/** Cuts ears off the loop as it looks from the front; null when it has no front or overlaps itself. Three vertices each. */
export function triangulateHoleLoop(mesh: IndexedMesh, loop: readonly number[]): readonly number[] | null {
  const area = areaVector(mesh, loop);
  if (!(vecDot(area, area) > 0)) return null;
  const [u, v] = flatFrame(vecNormalize(area));
  const left = loop.map((vertex): Corner => {
    const point = pointOf(mesh, vertex);
    return { vertex, at: [vecDot(point, u), vecDot(point, v)] };
  });

  function earAt(corner: Corner, index: number): readonly Corner[] | null {
    const [before = corner, after = corner] = [left.at(index - 1), left[(index + 1) % left.length]];
    const ear = [before, corner, after];
    const isCovered = (other: Corner): boolean =>
      turn(before, corner, other) >= 0 && turn(corner, after, other) >= 0 && turn(after, before, other) >= 0;
    const isEar =
      turn(before, corner, after) > FLAT_CORNER && !left.some((other) => isCovered(other) && !ear.includes(other));
    return isEar ? ear : null;
  }

  const corners: Corner[] = [];
  while (left.length > 3) {
    const index = left.findIndex((corner, at) => earAt(corner, at) !== null);
    const tip = left[index];
    if (!tip) return null;
    corners.push(...(earAt(tip, index) ?? []));
    left.splice(index, 1);
  }
  return [...corners, ...left].map(({ vertex }) => vertex);
}
