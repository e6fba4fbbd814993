import { add2, cross2, dot2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { Shape } from "../problem/drawn-shapes.ts";
import type { ValueOf } from "../problem/equations.ts";
import type { SolverPoint } from "../problem/unknowns.ts";

import type { DrawnArc, DrawnLine, Sides, Sight, Spot } from "./drawing.ts";
import { spans } from "./drawn-sides.ts";
import { cornerSpot, largerSum, rimSpot, sumMeasured } from "./measures.ts";

interface Hit extends Pick<Sight, "side" | "hole"> {
  readonly distance: number;
  readonly met: Pick<Spot, "along">;
  /** Straight across the side: times this, a step is how much further ahead it is met. */
  readonly across: Vec2;
  /** The end of a slanting side that is met first: who goes past it has no less room than up to there. */
  readonly nearerEnd?: SolverPoint;
}

/** Millimetres. */
const TOUCHING = 1e-6;
/** The sine of the angle at which a side must at least be met. */
const ACROSS = 0.2;
const IN_LINE = 1e-5;
/** A share of a length. */
const AT_END = 1e-6;

export const sidesOf = ({ lines, arcs }: Sides, isSeen: (shape: Shape) => boolean): Sides => ({
  lines: lines.filter(({ shape, isHelper }) => !isHelper && isSeen(shape)),
  arcs: arcs.filter(({ shape, isHelper, isRounding }) => !isHelper && !isRounding && isSeen(shape)),
});

/** The nearest side that is met from a place in a direction. */
export function lookAhead({ lines, arcs }: Sides, from: Spot, ahead: Vec2, at: ValueOf): Sight | undefined {
  let line: DrawnLine | undefined;
  let closest = Infinity;
  for (const each of lines) {
    const distance = distanceTo(each, from.place, ahead);
    if (distance > TOUCHING && distance < closest) [line, closest] = [each, distance];
  }
  let nearest = line && hitOnLine(line, from.place, ahead, closest);
  const isNearer = (distance: number): boolean => distance > TOUCHING && distance < (nearest?.distance ?? Infinity);
  for (const arc of arcs) nearest = hitOnArc(arc, from.place, ahead, at, isNearer) ?? nearest;
  if (!nearest) return undefined;
  const { side, hole, distance, met, across, nearerEnd } = nearest;
  const room = [...from.along(scale2(across, -1)), ...met.along(across)];
  if (!nearerEnd) return { side, hole, distance: sumMeasured(room, at, distance) };
  const place: Vec2 = [at(nearerEnd.x), at(nearerEnd.y)];
  const past = [...from.along(scale2(ahead, -1)), ...cornerSpot(nearerEnd, place).along(ahead)];
  return { side, hole, distance: largerSum([room, distance], [past, dot2(ahead, sub2(place, from.place))], at) };
}

/** How far ahead a line is met; one that lies in line, at its nearer end. It runs for each pair of a place and a line. */
function distanceTo({ start, way, length }: DrawnLine, from: Vec2, ahead: Vec2): number {
  const sine = ahead[0] * way[1] - ahead[1] * way[0];
  const x = start[0] - from[0];
  const y = start[1] - from[1];
  const aside = ahead[0] * y - ahead[1] * x;
  const isInLine = Math.abs(sine) < IN_LINE && Math.abs(aside) < IN_LINE;
  if (!isInLine && Math.abs(sine) < ACROSS) return Infinity;
  const onward = ahead[0] * way[0] + ahead[1] * way[1];
  const share = !isInLine ? -aside / sine / length : onward > 0 ? 0 : 1;
  if (share < -AT_END || share > 1 + AT_END) return Infinity;
  return ahead[0] * x + ahead[1] * y + share * length * onward;
}

function hitOnLine(line: DrawnLine, from: Vec2, ahead: Vec2, distance: number): Hit {
  const { a, b, start, way, length } = line;
  const share = dot2(way, sub2(add2(from, scale2(ahead, distance)), start)) / length;
  const isCorner = share < AT_END || share > 1 - AT_END;
  const sine = cross2(ahead, way);
  // The place that is met moves with both ends, and more with the nearer one. Straight across, one tells as much as both, and
  // takes less time.
  const ofB = isCorner ? Math.round(share) : Math.abs(sine) > 1 - IN_LINE ? 0 : share;
  const met: Pick<Spot, "along"> = {
    along: (step) => [
      ...(ofB < 1 ? cornerSpot(a, start).along(scale2(step, 1 - ofB)) : []),
      ...(ofB > 0 ? cornerSpot(b, start).along(scale2(step, ofB)) : []),
    ],
  };
  if (isCorner) return { side: line, distance, met, across: ahead };
  const across: Vec2 = [way[1] / sine, -way[0] / sine];
  const isSlanting = ofB > 0;
  return { side: line, distance, met, across, ...(isSlanting && { nearerEnd: dot2(way, ahead) > 0 ? a : b }) };
}

/** Where an arc is entered, or else left. */
function hitOnArc(
  arc: DrawnArc,
  place: Vec2,
  ahead: Vec2,
  at: ValueOf,
  isNearer: (distance: number) => boolean,
): Hit | undefined {
  const { center, radius, isCircle } = arc;
  const size = at(radius);
  const toCentre: Vec2 = [at(center.x) - place[0], at(center.y) - place[1]];
  const cosine = Math.sqrt(1 - (cross2(ahead, toCentre) / size) ** 2);
  if (!(cosine > ACROSS)) return undefined;
  for (const end of [-cosine, cosine]) {
    const distance = dot2(ahead, toCentre) + end * size;
    const out = scale2(sub2(scale2(ahead, distance), toCentre), 1 / size);
    if (!isNearer(distance) || !spans(arc.curve, out)) continue;
    // A hole that grows pushes nobody.
    const hole = isCircle && end < 0 ? arc : undefined;
    const met = hole ? cornerSpot(center, place) : rimSpot(arc, out, at);
    return { side: arc, hole, distance, met, across: scale2(out, 1 / end) };
  }
  return undefined;
}
