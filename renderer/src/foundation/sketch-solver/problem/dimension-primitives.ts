import { cross2, sub2 } from "#foundation/basics/math/vec2.ts";
import type { DimensionKind, SketchDimension } from "#foundation/model/sketch/sketch.ts";

import { SolverInputError } from "../solve-request.ts";

import { cornerAngle } from "./corner-angle.ts";
import { angleBetween, difference, distanceToLine } from "./equations.ts";
import type { SolverGeometry } from "./solver-geometry.ts";
import type { SolverPrimitives } from "./solver-primitives.ts";
import type { SolverLine } from "./unknowns.ts";

/** Nothing when the references don't fit. */
type Translation = (geometry: SolverGeometry, refs: readonly string[], value: number) => SolverPrimitives | undefined;

const TRANSLATIONS: Readonly<Record<DimensionKind, Translation>> = {
  distance,
  horizontalDistance: (geometry, refs, value) => extent(geometry, refs, value, "x"),
  verticalDistance: (geometry, refs, value) => extent(geometry, refs, value, "y"),
  radius,
  diameter: (geometry, refs, value) => radius(geometry, refs, value / 2),
  angle,
};

export function dimensionPrimitives(
  geometry: SolverGeometry,
  { id, name, kind, refs }: SketchDimension,
  value: number,
): SolverPrimitives {
  const primitives = TRANSLATIONS[kind](geometry, refs, value);
  if (primitives) return primitives;
  throw new SolverInputError(`Dimension ${name} has invalid references`, id);
}

/** The line, or the way between two points. */
const measuredLine = (geometry: SolverGeometry, refs: readonly string[]): SolverLine | undefined =>
  refs.length === 1 ? geometry.line(refs[0]) : geometry.lineBetween(refs[0], refs[1]);

function distance(geometry: SolverGeometry, refs: readonly string[], value: number): SolverPrimitives | undefined {
  const line = measuredLine(geometry, refs);
  if (line) return { equal: [[geometry.unknowns.addConstant(value), geometry.length(line)]] };
  const [first, second] = refs;
  const point = geometry.point(first) ?? geometry.point(second) ?? geometry.line(first)?.a;
  const other = geometry.line(second) ?? geometry.line(first);
  return point && other && { equations: [distanceToLine(point, other, geometry.unknowns.addConstant(value))] };
}

/** A distance of 0 is solved only to within rounding, which must not choose the side of the next one. */
const LEVEL = 1e-7;

/** The second point stays on the side of the first on which it lies; from level with it, it goes to the positive one. */
function extent(
  geometry: SolverGeometry,
  refs: readonly string[],
  value: number,
  axis: "x" | "y",
): SolverPrimitives | undefined {
  const line = measuredLine(geometry, refs);
  if (!line) return undefined;
  const from = line.a[axis];
  const to = line.b[axis];
  const start = geometry.unknowns.valueOf(from);
  const step = geometry.unknowns.valueOf(to) < start - LEVEL ? -value : value;
  // From the origin or a projected point the dimension sets the coordinate itself.
  if (geometry.unknowns.isFixed(from)) return { equal: [[geometry.unknowns.addConstant(start + step), to]] };
  return { equations: [difference(from, to, step)] };
}

function radius(geometry: SolverGeometry, [ref]: readonly string[], value: number): SolverPrimitives | undefined {
  const circle = geometry.circle(ref);
  return circle && { equal: [[geometry.unknowns.addConstant(value), circle.radius]] };
}

/** Keeps the sense of turn from the first line to the second. */
function angle(
  geometry: SolverGeometry,
  [first, second]: readonly string[],
  value: number,
): SolverPrimitives | undefined {
  const a = geometry.line(first);
  const b = geometry.line(second);
  if (!a || !b) return undefined;
  const [from, to] = [a, b].map((line) => sub2(geometry.position(line.b), geometry.position(line.a)));
  const sense = from && to && cross2(from, to) < 0 ? -1 : 1;
  return { equations: [angleBetween(a, b, geometry.unknowns.addConstant(sense * cornerAngle(value)))] };
}
