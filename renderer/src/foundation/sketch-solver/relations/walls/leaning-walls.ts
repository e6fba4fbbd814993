import { drawnLine, type Drawing, type DrawnLine, type Shape } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { EXACT } from "../../drawing/outline.ts";
import { MOST_LINES, sideBySide, withSpan, type Span } from "../../drawing/side-by-side.ts";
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
  readonly sides: readonly DrawnLine[];
  readonly traits: readonly Trait[];
}

export function leaningWalls(
  drawing: Drawing,
  { outlines, frameOf }: Layout,
  inBands: ReadonlySet<Shape>,
): readonly LeaningWall[] {
  const { at, lines } = drawing;
  // What lies at one distance all round keeps that already, and would make it easier to turn both.
  const free = outlines.filter(({ shape }) => !inBands.has(shape));
  const frames = new Map(free.map((outline) => [outline.shape, frameOf(outline)?.shape]));
  const areBeside = (one: Shape, other: Shape): boolean =>
    one === other || frames.get(one) === other || frames.get(other) === one;
  const slanting = lines
    .filter((line) => !line.isHelper && !line.isStraight)
    .concat(splineSpans(drawing))
    .map((line) => withSpan(line, at))
    .toSorted((one, other) => one.length - other.length);
  if (slanting.length > MOST_LINES) return [];
  return slanting.flatMap((short, i) => {
    const beside = slanting
      .slice(i + 1)
      .flatMap((long) => (areBeside(long.shape, short.shape) ? (longerBeside(short, long) ?? []) : []))
      .toSorted((one, other) => one.distance - other.distance);
    // Behind the nearest one on each side, other walls begin.
    return [true, false].flatMap((isLeft) => {
      const next = beside.find((each) => each.isLeft === isLeft);
      return next ? wallBetween(short, next.line) : [];
    });
  });

  function wallBetween(short: DrawnLine, long: DrawnLine): LeaningWall {
    const { unknowns, drawn, measure } = lineDistance([short.a, short.b], long, at);
    const traits = [
      ...lengthTraits("gap", LENGTHS.leaningWall, unknowns, drawn, measure),
      tiltTrait("form", TURNS.leaningWall, short, long, at),
    ];
    return { sides: [short, long], traits };
  }
}

/** The ways from one point of a spline to the next. */
const splineSpans = ({ sketch, geometry, at, shapeOf }: Drawing): readonly DrawnLine[] =>
  sketch.entities.flatMap((entity) =>
    entity.kind !== "spline" || entity.construction === true
      ? []
      : entity.points.slice(1).flatMap((id, i) => {
          const span = geometry.lineBetween(entity.points[i], id);
          return span ? drawnLine(entity, span, shapeOf(id), at) : [];
        }),
  );

/** Nothing where the two aren't the sides of a wall. */
function longerBeside(short: Span, long: DrawnLine & Span) {
  const { nearest, farthest, shared, isLeft } = sideBySide(short, long);
  const isWall = nearest > EXACT && farthest < short.length;
  const isAlong = farthest - nearest < TAPER * short.length && shared > FACING * short.length;
  return isWall && isAlong ? { line: long, distance: farthest, isLeft } : undefined;
}
