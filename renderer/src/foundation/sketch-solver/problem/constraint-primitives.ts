/*
 * Translates a sketch constraint into what the solver works with: pairs of unknowns that must be
 * equal, or equations where a pair can't express the condition. A table picks the translation by
 * the constraint's kind; it looks up the references in the shared geometry and gives undefined
 * where they don't fit, which becomes an error that names the constraint. Fixing reads the values
 * of the moment and adds them to the geometry's unknowns as constants, so the geometry must stand
 * where it is to be held when this runs.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { entityPointIds, isEllipticEntity, isRoundEntity } from "#foundation/model/sketch/entities.ts";
import type { ConstraintKind, SketchConstraint } from "#foundation/model/sketch/sketch.ts";

import { SolverInputError } from "../solve-request.ts";

import {
  equalDifference,
  halfway,
  mirrored,
  parallel,
  perpendicular,
  pointOnEllipse,
  pointOnLine,
  turned,
} from "./equations.ts";
import type { SolverGeometry } from "./solver-geometry.ts";
import type { SolverPrimitives } from "./solver-primitives.ts";
import { tangentConstraintPrimitives } from "./tangent-primitives.ts";
import type { SolverPoint } from "./unknowns.ts";

/** Nothing when the references don't fit. */
type Translation = (geometry: SolverGeometry, constraint: SketchConstraint) => SolverPrimitives | undefined;

/**
 * The record type demands an entry for each kind, so a new kind doesn't compile without one.
 * Helpers named here directly, such as sameSize, must remain function declarations: the table is
 * built before their place in the module is reached, where a const could not be read yet.
 */
const TRANSLATIONS: Readonly<Record<ConstraintKind, Translation>> = {
  coincident: (geometry, { refs: [first, second] }) => samePlace(geometry.point(first), geometry.point(second)),
  horizontal: (geometry, { refs }) => sameCoordinate(geometry, refs, "y"),
  vertical: (geometry, { refs }) => sameCoordinate(geometry, refs, "x"),
  parallel: (geometry, { refs: [first, second] }) => {
    const a = geometry.line(first);
    const b = geometry.line(second);
    return a && b && { equations: [parallel(a, b)] };
  },
  perpendicular: (geometry, { refs: [first, second] }) => {
    const a = geometry.line(first);
    const b = geometry.line(second);
    return a && b && { equations: [perpendicular(a, b)] };
  },
  tangent: tangentConstraintPrimitives,
  equal: sameSize,
  fixed: inPlace,
  midpoint: (geometry, { refs: [point, line] }) => {
    const middle = geometry.point(point);
    const ends = geometry.line(line);
    return middle && ends && inTheMiddle(ends.a, ends.b, middle);
  },
  // The third reference decides the meaning: a line mirrors the two points, a point lies halfway
  // between them. Anything else doesn't fit.
  symmetric: (geometry, { refs: [first, second, axis] }) => {
    const a = geometry.point(first);
    const b = geometry.point(second);
    const line = geometry.line(axis);
    const middle = geometry.point(axis);
    if (!a || !b) return undefined;
    return line ? { equations: [mirrored(a, b, line)] } : middle && inTheMiddle(a, b, middle);
  },
  concentric: (geometry, { refs }) => samePlace(...refs.slice(0, 2).map((ref) => centerOf(geometry, ref))),
  pointOnObject: onCurve,
  // Takes the step between the first two points as equal to that between the last two, on each
  // axis: if start and end are at heights -20 and 20 and from is at 20, to must be at 60.
  translate: (geometry, { refs }) => {
    const [from, to, start, end] = refs.map((ref) => geometry.point(ref));
    if (!from || !to || !start || !end) return undefined;
    const steps = (["x", "y"] as const).map((axis) => equalDifference(from[axis], to[axis], start[axis], end[axis]));
    return { equations: steps };
  },
  rotate: (geometry, { refs, value }) => {
    const [point, image, center] = refs.map((ref) => geometry.point(ref));
    // A turn of 0° is valid, so the value is compared with undefined instead of being tested for
    // truth.
    if (!point || !image || !center || value === undefined || !Number.isFinite(value)) return undefined;
    return { equations: [turned(point, image, center, toRadians(value))] };
  },
};

export function constraintPrimitives(geometry: SolverGeometry, constraint: SketchConstraint): SolverPrimitives {
  const primitives = TRANSLATIONS[constraint.kind](geometry, constraint);
  if (primitives) return primitives;
  throw new SolverInputError(`Constraint ${constraint.kind} has invalid references`, constraint.id);
}

const samePlace = (a?: SolverPoint, b?: SolverPoint): SolverPrimitives | undefined =>
  a &&
  b && {
    equal: [
      [a.x, b.x],
      [a.y, b.y],
    ],
  };

/** Of the ends of a line, or of two points. */
function sameCoordinate(
  geometry: SolverGeometry,
  refs: readonly string[],
  axis: "x" | "y",
): SolverPrimitives | undefined {
  // A single reference must be a line; with two, their points stand in for its ends.
  const ends = refs.length === 1 ? geometry.line(refs[0]) : geometry.lineBetween(refs[0], refs[1]);
  return ends && { equal: [[ends.a[axis], ends.b[axis]]] };
}

/**
 * Lines are equal by length, circles by radius. One of each matches neither case and counts as
 * references that don't fit.
 */
function sameSize(geometry: SolverGeometry, { refs: [first, second] }: SketchConstraint): SolverPrimitives | undefined {
  const a = geometry.line(first);
  const b = geometry.line(second);
  if (a && b) return { equal: [[geometry.length(a), geometry.length(b)]] };
  const circle = geometry.circle(first);
  const other = geometry.circle(second);
  return circle && other && { equal: [[circle.radius, other.radius]] };
}

/** Held where it is now: a point, or all that a curve is built on. */
function inPlace(geometry: SolverGeometry, { refs: [ref = ""] }: SketchConstraint): SolverPrimitives | undefined {
  const entity = geometry.entities.get(ref);
  if (!entity) return undefined;
  const held = (entity.kind === "point" ? [ref] : entityPointIds(entity)).flatMap((id) => {
    const point = geometry.point(id);
    return point ? [point.x, point.y] : [];
  });
  const radius = entity.kind === "circle" ? geometry.circle(ref)?.radius : undefined;
  if (radius !== undefined) held.push(radius);
  // Each held unknown gets its own constant with its present value: a circle gives three pairs,
  // for both coordinates of its centre and for its radius.
  return { equal: held.map((unknown) => [geometry.unknowns.addConstant(geometry.unknowns.valueOf(unknown)), unknown]) };
}

const inTheMiddle = (a: SolverPoint, b: SolverPoint, middle: SolverPoint): SolverPrimitives => ({
  equations: [halfway(a.x, b.x, middle.x), halfway(a.y, b.y, middle.y)],
});

function centerOf(geometry: SolverGeometry, ref: string): SolverPoint | undefined {
  const entity = geometry.entities.get(ref);
  return isRoundEntity(entity) || isEllipticEntity(entity) ? geometry.point(entity.center) : undefined;
}

function onCurve(
  geometry: SolverGeometry,
  { refs: [pointRef, curve] }: SketchConstraint,
): SolverPrimitives | undefined {
  const point = geometry.point(pointRef);
  if (!point) return undefined;
  const line = geometry.line(curve);
  if (line) return { equations: [pointOnLine(point, line)] };
  const circle = geometry.circle(curve);
  // Being on a circle is the same as being its radius away from the centre, so a pair with the
  // length unknown does without an equation of its own.
  if (circle) return { equal: [[circle.radius, geometry.length({ a: circle.center, b: point })]] };
  const ellipse = geometry.ellipse(curve);
  return ellipse && { equations: [pointOnEllipse(point, ellipse)] };
}
