import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { curveAreaTerm } from "#foundation/geometry/curves/curve-measures.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";

import type { ProfileLoop, ProfilePiece, SketchProfile } from "../../sketch-profile.ts";

type Outline = Pick<SketchProfile, "outer" | "holes">;

/**
 * The region without the curves that have it on both sides, such as a line from its edge to one of its holes. The loop
 * runs along such a bridge twice, there and back; without it the loop falls apart into an outline and holes.
 */
export function withoutBridges(region: Outline): Outline {
  const loops = [region.outer, ...region.holes];
  const simple = loops.flatMap(splitAtBridges);
  if (simple.length === loops.length) return region;
  const outer = simple.reduce((largest, loop) => (loop.area > largest.area ? loop : largest));
  return { outer, holes: simple.filter((loop) => loop !== outer) };
}

function splitAtBridges(loop: ProfileLoop): readonly ProfileLoop[] {
  const { pieces } = loop;
  for (const [there, piece] of pieces.entries()) {
    const back = pieces.findIndex((other, i) => i > there && isSameWayBack(piece, other));
    if (back < 0) continue;
    const beyond = pieces.slice(there + 1, back);
    const rest = [...pieces.slice(0, there), ...pieces.slice(back + 1)];
    return [rest, beyond].filter((part) => part.length > 0).flatMap((part) => splitAtBridges(loopOf(part)));
  }
  return [loop];
}

const loopOf = (pieces: readonly ProfilePiece[]): ProfileLoop => ({
  pieces,
  area: pieces.reduce((area, { curve }) => area + curveAreaTerm(curve), 0),
});

/** Two halves of one circle run between the same points too, but not through the same middle. */
const isSameWayBack = (there: ProfilePiece, back: ProfilePiece): boolean =>
  there.entityId === back.entityId &&
  isSamePoint(there.start, back.end) &&
  isSamePoint(there.end, back.start) &&
  dist2(curvePoint(there.curve, 0.5), curvePoint(back.curve, 0.5)) < 1e-9;

const isSamePoint = (a: Vec2 | undefined, b: Vec2 | undefined): boolean =>
  a !== undefined && b !== undefined && a[0] === b[0] && a[1] === b[1];
