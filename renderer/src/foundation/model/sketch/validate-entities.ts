/*
 * Checks entity records whose fields may hold anything, in two passes over a shared register of
 * known ids. The first pass tests an entity's own fields and enters its id and kind; the second
 * looks up the points that it names. The second may start only when the first has seen all
 * entities, because a curve can stand before its points. Both return the first problem found, or
 * undefined when there is none.
 */
import { isBoolean, isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import { clampSplineDegree, isClampedKnotVector } from "#foundation/geometry/curves/control-spline.ts";

import { isIdList, isPointId, type KnownIds } from "./known-ids.ts";
import { duplicateId, problemAt, unknownKind, type SketchProblem, type UncheckedRecord } from "./sketch-problem.ts";
import { ORIGIN_POINT_ID, type SketchEntityKind } from "./sketch.ts";

/** The fields that name one point each. */
const POINT_FIELDS: Readonly<Record<SketchEntityKind, readonly string[]>> = {
  point: [],
  line: ["a", "b"],
  circle: ["center"],
  arc: ["center", "start", "end"],
  ellipse: ["center", "major", "minor"],
  ellipticArc: ["center", "major", "minor", "start", "end"],
  spline: [],
  text: ["anchor"],
};

/**
 * Object.hasOwn keeps out inherited names: a kind of "toString" would pass an `in` test.
 */
const isEntityKind = (kind: unknown): kind is SketchEntityKind => isString(kind) && Object.hasOwn(POINT_FIELDS, kind);

/** Everything about an entity but the points that it names: they may stand further down. */
export function entityProblem(entity: UncheckedRecord, known: KnownIds): SketchProblem | undefined {
  const { id, kind, construction } = entity;
  // The origin's id is reserved, since an entity of that name couldn't be told from the origin in
  // a reference.
  if (!isString(id) || id === "" || id === ORIGIN_POINT_ID) {
    return problemAt(".id", "expected a non-empty, non-reserved string");
  }
  if (known.has(id)) return duplicateId(id);
  if (construction !== undefined && !isBoolean(construction)) return problemAt(".construction", "expected a boolean");
  if (!isEntityKind(kind)) return unknownKind("entity", kind);
  // Stands after the duplicate test, or every entity would count as a repeat of itself. It stands
  // before the field tests, so an entity with a bad radius is still known to curves that refer to
  // it.
  known.add(id, kind);
  switch (kind) {
    case "point":
      return numberProblem(entity, "x") ?? numberProblem(entity, "y");
    case "circle":
      // The type is tested first because positiveProblem converts with Number, which would let the
      // text "5" through. A radius of 0 passes the first test and fails the second.
      return numberProblem(entity, "radius") ?? positiveProblem(entity, "radius");
    case "spline":
      return splineProblem(entity);
    case "text":
      return textProblem(entity);
    // These kinds hold nothing but point ids beyond the common fields, and those wait for
    // pointReferenceProblem.
    case "line":
    case "arc":
    case "ellipse":
    case "ellipticArc":
      break;
  }
  return undefined;
}

const numberProblem = (entity: UncheckedRecord, field: string): SketchProblem | undefined =>
  isFiniteNumber(entity[field]) ? undefined : problemAt(`.${field}`, "expected a number");

const positiveProblem = (entity: UncheckedRecord, field: string): SketchProblem | undefined =>
  Number(entity[field]) > 0 ? undefined : problemAt(`.${field}`, "expected a positive number");

function textProblem(entity: UncheckedRecord): SketchProblem | undefined {
  const problem =
    numberProblem(entity, "height") ?? numberProblem(entity, "angle") ?? positiveProblem(entity, "height");
  if (problem) return problem;
  for (const field of ["text", "font", "outline"]) {
    if (!isString(entity[field])) return problemAt(`.${field}`, "expected a string");
  }
  const { align } = entity;
  return align === undefined || align === "center" || align === "right"
    ? undefined
    : problemAt(".align", 'expected "center" or "right"');
}

function splineProblem({ mode, points, degree, knots, handles }: UncheckedRecord): SketchProblem | undefined {
  if (mode !== "control" && mode !== "fit") return problemAt(".mode", 'expected "control" or "fit"');
  // Tested before the knots, whose check needs the number of points.
  if (!Array.isArray(points) || points.length < 2) return problemAt(".points", "expected at least two point ids");
  if (degree !== undefined && !isPositiveInteger(degree)) return problemAt(".degree", "expected a positive integer");
  // The degree has passed its own test by now, or is missing; clampSplineDegree settles the one to
  // measure the knots against.
  if (knots !== undefined && !isKnotVector(knots, points.length, degree)) {
    return problemAt(".knots", "expected a clamped knot vector");
  }
  if (handles !== undefined && !isHandlePair(handles)) {
    return problemAt(".handles", "expected [point id | null, point id | null]");
  }
  return undefined;
}

/**
 * Number.isInteger is false for anything but a number, so the text "3" is refused.
 */
const isPositiveInteger = (value: unknown): value is number => Number.isInteger(value) && Number(value) >= 1;

const isKnotVector = (value: unknown, pointCount: number, degree?: number): boolean =>
  Array.isArray(value) &&
  value.every(isFiniteNumber) &&
  isClampedKnotVector(value, pointCount, clampSplineDegree(pointCount, degree));

/**
 * Looks at the shape only; whether a string names a point is left to the second pass.
 */
const isHandlePair = (value: unknown): boolean =>
  Array.isArray(value) && value.length === 2 && value.every((handle) => handle === null || isString(handle));

/** The points that an entity names, once all entities are known. The origin is none: no curve is built on it. */
export function pointReferenceProblem(entity: UncheckedRecord, known: KnownIds): SketchProblem | undefined {
  // Handles are optional, so an empty list stands in for missing ones. A null isn't replaced by
  // the default, but splineProblem refuses it.
  const { kind, points, handles = [] } = entity;
  // entityProblem reports an unknown kind; here it only means that there are no fields to look up.
  if (!isEntityKind(kind)) return undefined;
  for (const field of POINT_FIELDS[kind]) {
    if (!isPointId(entity[field], known)) return problemAt(`.${field}`, "expected the id of a point entity");
  }
  // A spline has no entry in POINT_FIELDS, as its points come in lists of varying length; they are
  // checked here instead.
  return kind !== "spline" || (isIdList(points, isPointId, known) && isIdList(handles, isPointIdOrNull, known))
    ? undefined
    : problemAt(".points", "expected ids of point entities");
}

/**
 * A handle may be null at either end, unlike the entries of `points`.
 */
const isPointIdOrNull = (id: unknown, known: KnownIds): boolean => id === null || isPointId(id, known);
