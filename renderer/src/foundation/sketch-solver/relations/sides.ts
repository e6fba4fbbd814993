import { cross2, length2, sub2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing, DrawnLine } from "../drawing/drawing.ts";
import { pieceOf } from "../drawing/drawn-sides.ts";
import { distanceAlong, lengthOf, turnOf } from "../drawing/measures.ts";
import { SAME_PLACE } from "../drawing/places.ts";
import { keepAny, keepLength, keepTurn } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { LENGTHS, SHARES, TURNS } from "../least-change/weights.ts";

/** A belt ends on the rim, and runs on from it: it may miss both by this share of the radius. */
const BELT = 0.1;

/** Sides keep their directions, above all level and upright ones, and their lengths. */
export const sideTraits = (drawing: Drawing): readonly Trait[] =>
  drawing.lines.filter(drawing.canStretch).flatMap((line) => {
    const share = isBelt(line, drawing) ? SHARES.belt : 1;
    const turn = line.isLevelOrUpright ? TURNS.levelSide : TURNS.side;
    const direction = keepTurn(turn * share, turnOf(line, drawing.at));
    return [direction].concat(sideLengthTraits(line, LENGTHS.side * share, drawing));
  });

/** Whether a line runs from one circle or arc into a larger one, though hardly ever quite smoothly. */
export function isBelt({ a, b, way }: DrawnLine, { geometry, at, arcs }: Drawing): boolean {
  const [first, last] = [a, b].map((end) =>
    arcs.find(({ center, radius }) => {
      const spoke = sub2(geometry.position(end), geometry.position(center));
      const [toEnd, toLine] = [length2(spoke), Math.abs(cross2(way, spoke))];
      return [toEnd, toLine].every((distance) => Math.abs(distance - at(radius)) < BELT * at(radius));
    }),
  );
  return first !== undefined && last !== undefined && Math.abs(at(first.radius) - at(last.radius)) > SAME_PLACE;
}

/**
 * The sides of a handle stand on a disc. When that gets larger, long ones stay where they end, and short ones go along with the
 * rim: so their own length counts, and also how far they reach from its middle. Flats are as long as the disc makes them.
 */
function sideLengthTraits(line: DrawnLine, weight: number, { at, discAt }: Drawing): readonly Trait[] {
  const own = lengthOf(line, at);
  const [from, to] = [line.a, line.b].map(discAt);
  if (from && from === to) return [keepAny(weight, own)];
  const reach = distanceAlong(line.way, from?.center ?? line.a, to?.center ?? line.b, at);
  const isOnDisc = reach.drawn > own.drawn + SAME_PLACE;
  return isOnDisc
    ? [...keepLength("side", weight * SHARES.handle, own), ...keepLength("side", LENGTHS.side, reach)]
    : keepLength("side", weight, own);
}

/** What is measured between two points moves along the way between them: what was level with each other stays so. */
export const measuredTraits = ({ sketch, geometry, at }: Drawing): readonly Trait[] =>
  sketch.dimensions.flatMap(({ kind, refs: [a, b] }) => {
    const way = kind === "distance" ? geometry.lineBetween(a, b) : undefined;
    return way ? keepTurn(TURNS.side, turnOf(way, at)) : [];
  });

/** Something must be left of a side between its roundings, and on both sides of what ends on it, as a rib does on a plate. */
export function pieceTraits({ sketch, geometry, lines, at }: Drawing): readonly Trait[] {
  const betweenRoundings = lines.flatMap((line) => pieceOf(line, geometry) ?? []);
  const besideEnds = sketch.constraints.flatMap(({ kind, refs: [id = "", curve = ""] }) => {
    const end = kind === "pointOnObject" ? geometry.point(id) : undefined;
    const side = lines.find((line) => line.id === curve && !line.isHelper);
    return end && side ? [side.a, side.b].map((corner) => ({ a: end, b: corner })) : [];
  });
  return [...betweenRoundings, ...besideEnds].map((piece) => keepAny(LENGTHS.side, lengthOf(piece, at)));
}
