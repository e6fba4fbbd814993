import { cross2, dist2, dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing, DrawnLine, Shape } from "../drawing.ts";
import type { Layout } from "../layout.ts";
import { lengthTraits, lineDistance, tiltTrait, type Trait } from "../trait.ts";

import type { ArcJoints } from "./arc-joints.ts";
import type { Rim } from "./even-walls.ts";

const THICKNESS = 1.5;
/** Of its two sides, by one radian. */
const EVENNESS = 15;
/** Further away, as of a window in a bracket. */
const ALONG = 10;

/** With more lines, each of which looks at all others, it takes too long. */
const MOST_LINES = 250;
/** Millimetres. */
const THINNEST = 1e-4;
// Shares of the shorter side.
/** How much of it runs along the other one. */
const FACING = 0.5;
/** How much thicker the wall may get along it: what is drawn by hand is hardly ever parallel. */
const TAPER = 0.1;

/** Between two slanting sides of one outline, as in half a cup, or of a window and what that lies in. */
export interface LeaningWall {
  readonly sides: readonly DrawnLine[];
  readonly traits: readonly Trait[];
}

export function leaningWalls(
  { geometry, at, lines }: Drawing,
  { figures, frameOf }: Layout,
  { isBelt }: ArcJoints,
  rims: readonly Rim[],
): readonly LeaningWall[] {
  const frames = new Map(figures.map((figure) => [figure.shape, frameOf(figure)?.shape]));
  // What lies at one distance all round keeps that already, and would make it easier to turn both.
  for (const { inner } of rims) frames.delete(inner);
  const areBeside = (one: Shape, other: Shape): boolean =>
    one === other || frames.get(one) === other || frames.get(other) === one;
  const slanting = lines
    .filter((line) => !line.isHelper && !line.isStraight && !isBelt(line))
    .map((line): Side => {
      const [from, to] = [geometry.position(line.a), geometry.position(line.b)];
      return { line, from, to, way: normalize2(sub2(to, from)), length: dist2(from, to) };
    })
    .toSorted((one, other) => one.length - other.length);
  if (slanting.length > MOST_LINES) return [];
  return slanting.flatMap((short, i) => {
    const nearest: { left?: Faced; right?: Faced } = {};
    for (const long of slanting.slice(i + 1)) {
      const across = areBeside(long.line.shape, short.line.shape) ? distanceBetween(short, long) : undefined;
      if (across === undefined) continue;
      const side = across > 0 ? "left" : "right";
      if (Math.abs(across) < Math.abs(nearest[side]?.across ?? Infinity)) nearest[side] = { line: long.line, across };
    }
    return [nearest.left, nearest.right].flatMap((faced) => (faced === undefined ? [] : wallBetween(short, faced)));
  });

  function wallBetween({ line: short, length }: Side, { line: long, across }: Faced): readonly LeaningWall[] {
    if (Math.abs(across) >= length)
      return long.shape === short.shape ? [] : [{ sides: [short], traits: [tiltTrait("gap", ALONG, short, long, at)] }];
    const { unknowns, drawn, measure } = lineDistance([short.a, short.b], long, at);
    const traits = [
      ...lengthTraits("gap", THICKNESS, unknowns, drawn, measure),
      tiltTrait("wall", EVENNESS, short, long, at),
    ];
    return [{ sides: [short, long], traits }];
  }
}

interface Side {
  readonly line: DrawnLine;
  readonly from: Vec2;
  readonly to: Vec2;
  readonly way: Vec2;
  readonly length: number;
}

interface Faced {
  readonly line: DrawnLine;
  readonly across: number;
}

/** The larger one of its two ends, with the side on which it lies; nothing where they don't run along each other. */
function distanceBetween(short: Side, { from, way, length: reach }: Side): number | undefined {
  const [toA, toB] = [sub2(short.from, from), sub2(short.to, from)];
  const [besideA, besideB] = [cross2(way, toA), cross2(way, toB)];
  const isAlong =
    besideA * besideB > 0 &&
    Math.min(Math.abs(besideA), Math.abs(besideB)) > THINNEST &&
    Math.abs(besideA - besideB) < TAPER * short.length;
  const [alongA, alongB] = [dot2(way, toA), dot2(way, toB)];
  const facing = Math.min(Math.max(alongA, alongB), reach) - Math.max(Math.min(alongA, alongB), 0);
  if (!isAlong || facing <= FACING * short.length) return undefined;
  const across = Math.abs(besideA) > Math.abs(besideB) ? besideA : besideB;
  // Seen from the short side, whichever way the long one runs.
  return dot2(way, short.way) > 0 ? across : -across;
}
