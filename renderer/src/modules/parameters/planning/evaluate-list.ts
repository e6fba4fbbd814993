/*
 * Evaluates a whole list of parameters and then their ranges, writes the resulting numbers into
 * the records, and refuses the list if a value breaks its range. The former list is evaluated as
 * well, for comparison only: it tells which names now mean another number and which ranges moved.
 * Sketches and steps are later updated from the returned values and changed names.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { evaluateParameters } from "#foundation/model/parameters/evaluate.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import {
  evaluateParameterRanges,
  parameterRangeProblem,
  RANGE_FIELDS,
  type ParameterRange,
} from "#foundation/model/parameters/ranges.ts";

import { refusePlan, type PlanRefusal } from "./parameter-plan.ts";

interface EvaluatedList {
  readonly ok: true;
  /** With the values that their formulas give now. */
  readonly parameters: readonly Parameter[];
  readonly values: ReadonlyMap<string, number>;
  /** Names that are new, or mean another number than before. */
  readonly changedNames: ReadonlySet<string>;
}

/** Evaluates the new list of parameters, in which the edit was about `editedId`, and tests the ranges it may break. */
export function evaluateList(
  former: readonly Parameter[],
  list: readonly Parameter[],
  editedId: string,
): EvaluatedList | PlanRefusal {
  const evaluation = evaluateParameters(list);
  if (!evaluation.ok) return refusePlan(evaluation.message);
  const { values } = evaluation;
  const evaluatedRanges = evaluateParameterRanges(list, values);
  if (!evaluatedRanges.ok) return refusePlan(`${evaluatedRanges.message}. Nothing was changed.`);
  const { ranges } = evaluatedRanges;
  const parameters = mapChanged(list, (parameter) => refreshed(parameter, values, ranges.get(parameter.id)));

  // If the former list can't be evaluated, the map stays empty and so each evaluated name counts
  // as changed.
  const formerEvaluation = evaluateParameters(former);
  const formerValues = formerEvaluation.ok ? formerEvaluation.values : new Map<string, number>();
  const formerRanges = evaluateParameterRanges(former, formerValues);
  // With b = a * 2 and a going from 10 to 20, both names are in the set, since b goes from 20 to
  // 40. A new name is in it too, as it has no former value.
  const changedNames = new Set(
    [...values].flatMap(([name, value]) => (formerValues.get(name) === value ? [] : [name])),
  );
  for (const parameter of parameters) {
    const { id, name, value } = parameter;
    const range = ranges.get(id) ?? {};
    const formerRange = formerRanges.ok ? formerRanges.ranges.get(id) : undefined;
    // A breach that was there before doesn't block an edit elsewhere: a parameter is tested only
    // if the edit is about it, or its value or range moved.
    if (id !== editedId && !changedNames.has(name) && isSameRange(range, formerRange)) continue;
    const problem = parameterRangeProblem(parameter, value, range);
    if (problem === undefined) continue;
    const { step: _step, ...bounds } = range;
    const outOfRange = { parameterId: id, name, value, ...bounds };
    return refusePlan(`${problem}. Nothing was changed.`, { kind: "outOfRange", outOfRange });
  }
  return { ok: true, parameters, values, changedNames };
}

/**
 * A missing range counts as an empty one, so two parameters without bounds compare as equal.
 */
const isSameRange = (range: ParameterRange, former: ParameterRange = {}): boolean =>
  RANGE_FIELDS.every((field) => range[field] === former[field]);

function refreshed(parameter: Parameter, values: ReadonlyMap<string, number>, range: ParameterRange = {}): Parameter {
  const next = { ...parameter, value: values.get(parameter.name) ?? parameter.value, ...range };
  // Returns the same record when no number moved, so that comparing records by identity still
  // tells what changed.
  return next.value === parameter.value && isSameRange(next, parameter) ? parameter : next;
}
