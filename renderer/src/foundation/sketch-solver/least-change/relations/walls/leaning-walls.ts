import { drawnLine, type Drawing, type DrawnLine, type Shape } from "../../drawing.ts";
import type { Layout } from "../../layout.ts";
import { lengthTraits, lineDistance, tiltTrait, type Trait } from "../../trait.ts";
import { LENGTHS, TURNS } from "../../weights.ts";
import type { ArcJoints } from "../arcs/arc-joints.ts";

import { placeBeside, sideOf, type Side } from "./wall-between.ts";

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
  drawing: Drawing,
  { figures, frameOf }: Layout,
  { isBelt }: ArcJoints,
  inBands: ReadonlySet<Shape>,
): readonly LeaningWall[] {
  const { at, lines } = drawing;
  // What lies at one distance all round keeps that already, and would make it easier to turn both.
  const free = figures.filter(({ shape }) => !inBands.has(shape));
  const frames = new Map(free.map((figure) => [figure.shape, frameOf(figure)?.shape]));
  const areBeside = (one: Shape, other: Shape): boolean =>
    one === other || frames.get(one) === other || frames.get(other) === one;
  const slanting = lines
    .filter((line) => !line.isHelper && !line.isStraight && !isBelt(line))
    .concat(splineSpans(drawing))
    .map((line) => sideOf(line, at))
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
    return [nearest.left, nearest.right].flatMap((faced) =>
      faced === undefined ? [] : wallBetween(short.line, faced.line),
    );
  });

  function wallBetween(short: DrawnLine, long: DrawnLine): LeaningWall {
    const { unknowns, drawn, measure } = lineDistance([short.a, short.b], long, at);
    const traits = [
      ...lengthTraits("gap", LENGTHS.leaningWall, unknowns, drawn, measure),
      tiltTrait("wall", TURNS.leaningWall, short, long, at),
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

interface Faced {
  readonly line: DrawnLine;
  readonly across: number;
}

/** The larger one of its two ends, with the side on which it lies; nothing where they don't run along each other. */
function distanceBetween(short: Side<DrawnLine>, long: Side<DrawnLine>): number | undefined {
  const { besideA, besideB, alongA, alongB } = placeBeside(short, long);
  const isAlong =
    besideA * besideB > 0 &&
    Math.min(Math.abs(besideA), Math.abs(besideB)) > THINNEST &&
    Math.abs(besideA - besideB) < TAPER * short.length;
  const facing = Math.min(Math.max(alongA, alongB), long.length) - Math.max(Math.min(alongA, alongB), 0);
  const across = Math.abs(besideA) > Math.abs(besideB) ? besideA : besideB;
  if (!isAlong || facing <= FACING * short.length || Math.abs(across) >= short.length) return undefined;
  // Seen from the short side, whichever way the long one runs.
  return alongB > alongA ? across : -across;
}
