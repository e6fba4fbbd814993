import { isStraight, type Drawing, type Shape } from "../../drawing/drawing.ts";
import type { Layout, StraightSide } from "../../drawing/layout.ts";
import { EXACT } from "../../drawing/outline.ts";
import { MOST_LINES, sideBySide } from "../../drawing/side-by-side.ts";
import { lengthTraits } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, TURNS } from "../../least-change/weights.ts";
import { lineDistance, tiltTrait } from "../trait-kinds.ts";

// Shares of the shorter side.
/** How much of it runs along the other one. */
const FACING = 0.5;
/** How much thicker the wall may get along it: what is drawn by hand is hardly ever parallel. */
const TAPER = 0.1;

/** Between two slanting sides of one outline, as in half a cup, or of a window and what that lies in. */
export interface LeaningWall {
  readonly sides: readonly StraightSide[];
  readonly traits: readonly Trait[];
}

export function leaningWalls(
  { at }: Drawing,
  { outlines, straight, frameOf }: Layout,
  inBands: ReadonlySet<Shape>,
): readonly LeaningWall[] {
  // What lies at one distance all round keeps that already, and would make it easier to turn both.
  const free = outlines.filter(({ shape }) => !inBands.has(shape));
  const frames = new Map(free.map((outline) => [outline.shape, frameOf(outline)?.shape]));
  const areBeside = (one: Shape, other: Shape): boolean =>
    one === other || frames.get(one) === other || frames.get(other) === one;
  const slanting = straight.filter((side) => !isStraight(side, at)).toSorted((one, other) => one.length - other.length);
  if (slanting.length > MOST_LINES) return [];
  return slanting.flatMap((short, i) => {
    const beside = slanting.slice(i + 1).flatMap((long) => {
      const distance = areBeside(short.shape, long.shape) ? thicknessBetween(short, long) : undefined;
      return distance === undefined ? [] : [{ long, distance }];
    });
    // Behind the nearest one, other walls begin.
    const [nearest] = beside.toSorted((one, other) => one.distance - other.distance);
    if (!nearest) return [];
    const { long } = nearest;
    const { unknowns, drawn, measure } = lineDistance([short.a, short.b], long, at);
    const traits = [
      ...lengthTraits("gap", LENGTHS.leaningWall, unknowns, drawn, measure),
      tiltTrait("form", TURNS.leaningWall, short, long, at),
    ];
    return { sides: [short, long], traits };
  });
}

/** Nothing where the two aren't the sides of a wall. */
function thicknessBetween(short: StraightSide, long: StraightSide): number | undefined {
  const { nearest, farthest, shared } = sideBySide(short, long);
  const isAlong = farthest - nearest < TAPER * short.length && shared > FACING * short.length;
  return isAlong && nearest > EXACT && farthest < short.length ? farthest : undefined;
}
