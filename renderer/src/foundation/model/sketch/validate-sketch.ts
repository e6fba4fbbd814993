/*
 * Walks the lists of a sketch in a fixed order and stops at the first problem, since each `??`
 * runs the next step only if the last found nothing. Entities are walked twice: the first walk
 * gathers their ids, the second follows their references to points, which may stand further down.
 * The relations come after and add their own ids to the same set. The sets live at module level
 * and are begun anew in each call.
 */
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import { KnownIds } from "./known-ids.ts";
import { problemAt, type SketchProblem, type UncheckedRecord } from "./sketch-problem.ts";
import type { Sketch } from "./sketch.ts";
import { entityProblem, pointReferenceProblem } from "./validate-entities.ts";
import { constraintProblem, dimensionProblem, patternProblem, projectionProblem } from "./validate-relations.ts";

const FINGERPRINT_EXPECTED = "expected { key, sample, area, box }";

/**
 * Outlines have a set apart from the sketch's, so the curves in a remembered outline may carry ids
 * that the sketch uses as well.
 */
const ids = new KnownIds();
const dimensionNames = new KnownIds();
const outlineIds = new KnownIds();

/**
 * The first problem of a sketch record, or nothing. It looks at the record alone: whether references suit their
 * constraint and the geometry can be solved is for the solver to say. Every sketch of a file passes through here, so
 * texts are built only for what is refused.
 */
export function validateSketch(sketch: Sketch | UncheckedRecord): SketchProblem | undefined {
  // The last four lists may be left out. A default stands in for undefined only, so null goes on
  // to be refused as no array.
  const {
    entities,
    constraints,
    dimensions,
    projections = [],
    patterns = [],
    regionMemory = [],
    resized = [],
  } = sketch;
  const known = ids.beginSketch();
  const names = dimensionNames.beginSketch();
  return (
    arrayProblem("entities", entities) ??
    arrayProblem("constraints", constraints) ??
    arrayProblem("dimensions", dimensions) ??
    recordsProblem("entities", entities, (entity) => entityProblem(entity, known)) ??
    recordsProblem("entities", entities, (entity) => pointReferenceProblem(entity, known)) ??
    recordsProblem("constraints", constraints, (constraint) => constraintProblem(constraint, known)) ??
    recordsProblem("dimensions", dimensions, (dimension) => dimensionProblem(dimension, known, names)) ??
    recordsProblem("projections", projections, (projection) => projectionProblem(projection, known)) ??
    recordsProblem("patterns", patterns, (pattern) => patternProblem(pattern, known)) ??
    recordsProblem("regionMemory", regionMemory, fingerprintProblem, FINGERPRINT_EXPECTED) ??
    recordsProblem("resized", resized, resizedProblem)
  );
}

const arrayProblem = (name: keyof Sketch, list: unknown): SketchProblem | undefined =>
  Array.isArray(list) ? undefined : problemAt(name, "expected an array");

/** `check` answers with a path that begins behind the record's own. */
function recordsProblem(
  name: keyof Sketch,
  list: unknown,
  check: (record: UncheckedRecord) => SketchProblem | undefined,
  expected = "expected an object",
): SketchProblem | undefined {
  // The required lists have passed this test already; it serves the optional ones and the
  // outlines.
  if (!Array.isArray(list)) return arrayProblem(name, list);
  for (let i = 0; i < list.length; i++) {
    const record: unknown = list[i];
    const problem = isRecord(record) ? check(record) : problemAt("", expected);
    // The paths are joined here: ".value" from the record at index 1 of "constraints" becomes
    // "constraints[1].value", and an empty path leaves "constraints[1]".
    if (problem) return problemAt(`${name}[${i}]${problem.path}`, problem.message);
  }
  return undefined;
}

function fingerprintProblem({ key, sample, area, box, n, outline }: UncheckedRecord): SketchProblem | undefined {
  // The area need only be finite; its sign is not tested.
  if (!isString(key) || !isFiniteNumber(area) || !isNumberList(sample, 2) || !isNumberList(box, 4)) {
    return problemAt("", FINGERPRINT_EXPECTED);
  }
  if (outline !== undefined && !isDrawing(outline)) return problemAt(".outline", "expected curves and their points");
  return n === undefined || (Number.isInteger(n) && Number(n) >= 0)
    ? undefined
    : problemAt(".n", "expected a non-negative integer");
}

/**
 * All places must have the same length: [[2, 0], [1, 0]] and [[1], [0.5]] pass, [[2, 0], [1]] does
 * not. An empty list passes, and the id is not looked up.
 */
const resizedProblem = ({ id, places }: UncheckedRecord): SketchProblem | undefined =>
  isString(id) && Array.isArray(places) && [1, 2].some((length) => places.every((place) => isNumberList(place, length)))
    ? undefined
    : problemAt("", "expected { id, places }");

function isDrawing(entities: unknown): boolean {
  const known = outlineIds.beginSketch();
  // The order matters: the first check enters the ids that the second looks for.
  const checks = [entityProblem, pointReferenceProblem];
  return checks.every((check) => !recordsProblem("entities", entities, (entity) => check(entity, known)));
}

const isNumberList = (value: unknown, length: number): boolean =>
  Array.isArray(value) && value.length === length && value.every(isFiniteNumber);
