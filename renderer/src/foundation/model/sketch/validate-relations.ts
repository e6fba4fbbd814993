/*
 * Checks the records of a sketch that refer to its entities: constraints, dimensions, projections
 * and patterns. The four exported checks answer with the first problem, its path relative to the
 * record, or undefined. They begin by entering the record's own id in `known`, so they change the
 * set they are given, and a record checked twice against one set is refused as a duplicate. The
 * ids of the entities must be in `known` beforehand, because references are looked up there.
 */
import { isBoolean, isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import { isIdentifier } from "../expressions/tokens.ts";

import {
  isCurveId,
  isEntityId,
  isEntityOrOriginId,
  isIdList,
  isLineId,
  isPointId,
  type KnownIds,
} from "./known-ids.ts";
import { duplicateId, problemAt, unknownKind, type SketchProblem, type UncheckedRecord } from "./sketch-problem.ts";
import { CONSTRAINT_KINDS, DIMENSION_KINDS, MAX_PATTERN_COUNT, ORIGIN_POINT_ID } from "./sketch.ts";

/**
 * Sets of `unknown`, so that a kind of whatever type can be looked up before anything is known
 * about it.
 */
const constraintKinds: ReadonlySet<unknown> = new Set(CONSTRAINT_KINDS);
const dimensionKinds: ReadonlySet<unknown> = new Set(DIMENSION_KINDS);

const ENTITY_IDS_EXPECTED = "expected ids of entities of this sketch";

/**
 * Whether the number of references suits the kind is not checked here; the list only has to be
 * non-empty and known.
 */
export function constraintProblem(constraint: UncheckedRecord, known: KnownIds): SketchProblem | undefined {
  const { kind, refs, value } = constraint;
  const problem = idProblem(constraint, known);
  if (problem) return problem;
  if (!constraintKinds.has(kind)) return unknownKind("constraint", kind);
  if (!isReferenceList(refs, known)) return problemAt(".refs", ENTITY_IDS_EXPECTED);
  // Only undefined counts as left out: a null is refused.
  if (value !== undefined && !isFiniteNumber(value)) return problemAt(".value", "expected a number");
  // Compared with undefined and not by truthiness, so a rotation by 0 passes.
  return kind === "rotate" && value === undefined
    ? problemAt(".value", "expected the rotation angle in degrees")
    : undefined;
}

/** `names` are those of the dimensions before. */
export function dimensionProblem(
  dimension: UncheckedRecord,
  known: KnownIds,
  names: KnownIds,
): SketchProblem | undefined {
  const { name, kind, refs, value, expression, offset, along, driven } = dimension;
  const problem = idProblem(dimension, known);
  if (problem) return problem;
  if (!isString(name) || !isIdentifier(name)) return problemAt(".name", "expected an identifier");
  // Names have a set of their own, so a dimension may be named like an entity's id without
  // clashing. The name is entered only after this test, or it would be its own duplicate.
  if (names.has(name)) return problemAt(".name", `duplicate name "${name}"`);
  names.add(name);
  if (!dimensionKinds.has(kind)) return unknownKind("dimension", kind);
  if (!isReferenceList(refs, known)) return problemAt(".refs", ENTITY_IDS_EXPECTED);
  // Zero is allowed, -1 is not. The type test stands first so that the comparison sees a number.
  if (!isFiniteNumber(value) || value < 0) return problemAt(".value", "expected a non-negative number");
  if (expression !== undefined && !isString(expression)) return problemAt(".expression", "expected a string");
  if (offset !== undefined && !isFiniteNumber(offset)) return problemAt(".offset", "expected a number");
  if (along !== undefined && !isFiniteNumber(along)) return problemAt(".along", "expected a number");
  return driven === undefined || isBoolean(driven) ? undefined : problemAt(".driven", "expected a boolean");
}

export function projectionProblem(projection: UncheckedRecord, known: KnownIds): SketchProblem | undefined {
  // The defaults let both tables be left out; they do not replace null, which the tests below
  // refuse.
  const { source, entities, edges = {}, offsets = [] } = projection;
  const problem = idProblem(projection, known);
  if (problem) return problem;
  if (!isProjectionSource(source)) return problemAt(".source", "expected an edge or face reference");
  // An empty list passes, unlike the references of a constraint.
  if (!isIdList(entities, isCurveId, known)) return problemAt(".entities", "expected ids of curve entities");
  if (!isTextTable(edges)) return problemAt(".edges", "expected keys of edges by the ids of curves");
  return Array.isArray(offsets) && offsets.every(isTextTable)
    ? undefined
    : problemAt(".offsets", "expected lists of ids of curves by the ids of curves");
}

/**
 * Looks at the values alone: the keys are not searched among the known ids.
 */
const isTextTable = (value: unknown): boolean => isRecord(value) && Object.values(value).every(isString);

export function patternProblem(pattern: UncheckedRecord, known: KnownIds): SketchProblem | undefined {
  const { kind, count, sources, created, earlier = {}, awaited = [] } = pattern;
  const problem = idProblem(pattern, known);
  if (problem) return problem;
  if (kind !== "linear" && kind !== "circular") return problemAt(".kind", 'expected "linear" or "circular"');
  if (!isPatternCount(count)) return problemAt(".count", `expected an integer 2..${MAX_PATTERN_COUNT}`);
  // At least one source is needed, while `created` may be empty. The origin is refused in both,
  // though constraints may refer to it.
  if (!isIdList(sources, isEntityId, known) || sources.length === 0) return problemAt(".sources", ENTITY_IDS_EXPECTED);
  if (!isIdList(created, isEntityId, known)) return problemAt(".created", ENTITY_IDS_EXPECTED);
  if (!isTextTable(earlier)) return problemAt(".earlier", "expected ids by what the copies hung on");
  // Only strings are asked for; these ids need not be known.
  if (!Array.isArray(awaited) || !awaited.every(isString)) return problemAt(".awaited", "expected a list of ids");
  // The kind is one of two by now, so what is not linear is circular.
  return kind === "linear" ? linearPatternProblem(pattern, known) : circularPatternProblem(pattern, known);
}

function linearPatternProblem({ lines, count2 }: UncheckedRecord, known: KnownIds): SketchProblem | undefined {
  // `isIdList` comes first because the length can be read only from a list.
  if (!isIdList(lines, isLineId, known) || lines.length < 1 || lines.length > 2) {
    return problemAt(".lines", "expected one or two line ids");
  }
  // The second count goes with the second line: ["l1", "l2"] needs a `count2` such as 2, and
  // ["l1"] with a `count2` of 2 is refused.
  return (lines.length === 2 ? isPatternCount(count2) : count2 === undefined)
    ? undefined
    : problemAt(".count2", `expected an integer 2..${MAX_PATTERN_COUNT} with two lines`);
}

function circularPatternProblem({ center, angle }: UncheckedRecord, known: KnownIds): SketchProblem | undefined {
  // The origin is compared by itself, as it is no point entity of the sketch.
  if (center !== ORIGIN_POINT_ID && !isPointId(center, known)) {
    return problemAt(".center", "expected the id of a point entity");
  }
  // Both ends count: -360 and 360 pass, 360.5 and 0 do not.
  return isFiniteNumber(angle) && angle !== 0 && Math.abs(angle) <= 360
    ? undefined
    : problemAt(".angle", "expected a non-zero angle within ±360");
}

/** Constraints, dimensions, projections and patterns share one set of ids with the entities. */
function idProblem({ id }: UncheckedRecord, known: KnownIds): SketchProblem | undefined {
  if (!isString(id) || id === "") return problemAt(".id", "expected a non-empty string");
  // Asked before the id is added; the other way round, each id would be found as its own
  // duplicate.
  if (known.has(id)) return duplicateId(id);
  known.add(id);
  return undefined;
}

/**
 * `isIdList` accepts an empty list, so the length is tested on top.
 */
const isReferenceList = (refs: unknown, known: KnownIds): boolean =>
  isIdList(refs, isEntityOrOriginId, known) && refs.length > 0;

/**
 * `Number.isInteger` has already turned away strings, NaN and fractions, so `Number(value)`
 * converts nothing and only satisfies the type checker.
 */
const isPatternCount = (value: unknown): boolean =>
  Number.isInteger(value) && Number(value) >= 2 && Number(value) <= MAX_PATTERN_COUNT;

function isProjectionSource(source: unknown): boolean {
  // Whether the body or the edge exists is not asked: the sketch record alone cannot tell.
  if (!isRecord(source) || (source.kind !== "edge" && source.kind !== "face")) return false;
  const { ref } = source;
  return isRecord(ref) && isString(ref.bodyId) && isString(ref.key) && isRecord(ref.signature);
}
