/*
 * Turns a request to test parameters into a list of samples, or into a sentence that says why it
 * can't. The parameters and their ranges are evaluated first, then each requested parameter
 * becomes an axis of ascending values, and last the axes are combined into rows keyed by parameter
 * name. The first problem found ends the planning, so a plan is complete or absent. Nothing is
 * built here and the parameters passed in are not changed.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { byIdOrName } from "#foundation/basics/values/by-id-or-name.ts";
import { evaluateParameters } from "#foundation/model/parameters/evaluate.ts";
import { formatParameterRange } from "#foundation/model/parameters/number-text.ts";
import type { Parameter, ParameterUnit } from "#foundation/model/parameters/parameter.ts";
import {
  evaluateParameterRanges,
  parameterRangeProblem,
  type ParameterRange,
} from "#foundation/model/parameters/ranges.ts";

export const MAX_SWEEP_PARAMETERS = 4;
export const MAX_SWEEP_SAMPLES = 64;
/**
 * Bounds the count of evenly spaced samples only; a list given in values is held back just by the
 * limit on the whole plan.
 */
export const MAX_SWEEP_SAMPLES_PER_PARAMETER = 16;
export const DEFAULT_SWEEP_SAMPLES = 5;

export interface SweptParameter {
  /** Its id or name. */
  readonly parameter: string;
  readonly min?: number;
  readonly max?: number;
  readonly values?: readonly number[];
}

export interface SweepRequest {
  readonly parameters: readonly SweptParameter[];
  /** Min, nominal and max, which is the default; or evenly spaced values. */
  readonly mode?: "range" | "samples";
  readonly samples?: number;
  /** One parameter at a time, which is the default; or every combination. */
  readonly combine?: "each" | "all";
}

export interface SweepAxis {
  readonly parameterId: string;
  readonly name: string;
  readonly unit: ParameterUnit;
  readonly nominal: number;
  /** Ascending. */
  readonly values: readonly number[];
}

/** By the names of the axes. */
export type SweepValues = Readonly<Record<string, number>>;

export interface SweepPlan {
  readonly ok: true;
  readonly axes: readonly SweepAxis[];
  readonly samples: readonly SweepValues[];
}

interface SweepRefusal {
  readonly ok: false;
  readonly message: string;
}

const refuse = (message: string): SweepRefusal => ({ ok: false, message });

/**
 * Nominals and test values both go through this, so that they can be compared with === later on.
 */
export const roundSweepValue = (value: number): number => roundTo(value, 9);

export function planParameterSweep(parameters: readonly Parameter[], request: SweepRequest): SweepPlan | SweepRefusal {
  const { mode = "range", samples = DEFAULT_SWEEP_SAMPLES, combine } = request;
  if (request.parameters.length === 0) return refuse("Choose at least one parameter to test.");
  if (request.parameters.length > MAX_SWEEP_PARAMETERS) {
    return refuse(`At most ${MAX_SWEEP_PARAMETERS} parameters can be tested at once.`);
  }
  const resolved = evaluateParameters(parameters);
  if (!resolved.ok) return refuse(resolved.message);
  const bounds = evaluateParameterRanges(parameters, resolved.values);
  if (!bounds.ok) return refuse(bounds.message);
  // Outside the samples mode the requested number is ignored, so even a bad one is not refused
  // there.
  const count = mode === "samples" ? samples : undefined;
  if (count !== undefined && !(Number.isInteger(count) && count >= 2 && count <= MAX_SWEEP_SAMPLES_PER_PARAMETER)) {
    return refuse(`samples must be a whole number from 2 to ${MAX_SWEEP_SAMPLES_PER_PARAMETER}.`);
  }

  const axes: SweepAxis[] = [];
  for (const swept of request.parameters) {
    const parameter = byIdOrName(parameters, swept.parameter);
    if (!parameter) return refuse(`No parameter "${swept.parameter}".`);
    // Compares the ids found, not the text of the request: "a" and "p1" may be the same parameter,
    // and two axes of one name would overwrite each other in the rows.
    if (axes.some(({ parameterId }) => parameterId === parameter.id))
      return refuse(`${parameter.name} is listed twice.`);
    const axis = axisOf(parameter, bounds.ranges.get(parameter.id) ?? {}, swept, count);
    if (typeof axis === "string") return refuse(axis);
    axes.push(axis);
  }
  return combine === "all" ? everyCombination(axes) : oneAtATime(axes);
}

/** Without a count: min, nominal and max. Answers a sentence where there is no such axis. */
function axisOf(
  parameter: Parameter,
  range: ParameterRange,
  { min = range.min, max = range.max, values: given = [] }: SweptParameter,
  count: number | undefined,
): SweepAxis | string {
  const { id, name, unit, value, expression } = parameter;
  if (expression !== undefined) {
    return `${name} is computed from a formula (${expression}); test the parameters it reads instead.`;
  }
  // Needed ahead of the sort and the Set, which give no useful order for NaN. A list that passes
  // takes precedence over min, max and count.
  if (!given.every(Number.isFinite)) return `${name}: every value must be a finite number.`;
  let made = given;
  if (given.length === 0) {
    if (min === undefined || max === undefined) {
      return `${name} has no range: set its min and max first (or give them for this test).`;
    }
    // The difference catches NaN and infinite bounds, which the comparison alone would let
    // through. Equal bounds are accepted.
    if (!Number.isFinite(max - min) || min > max) return `${name}: the test range ${min}…${max} is empty.`;
    // The nominal joins in even when the request narrows the range past it: 25 to 28 with a
    // nominal of 20 gives 20, 25 and 28.
    made = count === undefined ? [min, value, max] : evenly(min, max, count);
  }
  const values = made.map(roundSweepValue);
  // Checked against the parameter's own range, not the requested one, so a request can narrow that
  // range but not widen it: a max of 31 is refused for 10 to 30.
  const outside = values.find((each) => parameterRangeProblem(parameter, each, range) !== undefined);
  if (outside !== undefined) return `${name} = ${outside} lies outside its range ${formatParameterRange(range, unit)}.`;
  // Equal values merge, so a nominal of 0 with the range 0 to 10 leaves two values: 0 and 10.
  const ascending = [...new Set(values)].toSorted((a, b) => a - b);
  return { parameterId: id, name, unit, nominal: roundSweepValue(value), values: ascending };
}

/**
 * The last value is max itself, so rounding in the division can't push it past the range. It needs
 * a count of at least 2, or the divisor would be 0. From 0 to 10 with 5: 0, 2.5, 5, 7.5, 10.
 */
const evenly = (min: number, max: number, count: number): number[] =>
  Array.from({ length: count }, (_, k) => (k === count - 1 ? max : min + ((max - min) * k) / (count - 1)));

function everyCombination(axes: readonly SweepAxis[]): SweepPlan | SweepRefusal {
  // Multiplied out before any row is made, since four axes of 16 values would mean 65536 rows.
  const count = axes.reduce((product, { values }) => product * values.length, 1);
  if (count > MAX_SWEEP_SAMPLES) {
    return refuse(
      `Every combination would be ${count} samples; at most ${MAX_SWEEP_SAMPLES}. Use fewer values or test one parameter at a time.`,
    );
  }
  // Starts from one empty row and splits each row once per value of the next axis, so the last
  // axis changes fastest: 10,0 then 10,10 then 20,0.
  const samples = axes.reduce<SweepValues[]>((rows, axis) => rows.flatMap((row) => varied(row, axis)), [{}]);
  return { ok: true, axes, samples };
}

/**
 * The nominal row comes first, even where even spacing misses the nominal. Four axes of 16 values
 * that all miss it make 1 + 64 = 65 rows, one too many.
 */
function oneAtATime(axes: readonly SweepAxis[]): SweepPlan | SweepRefusal {
  const nominal = Object.fromEntries(axes.map((axis) => [axis.name, axis.nominal]));
  // Drops the row in which an axis stands at its nominal, as that would repeat the first row once
  // per axis.
  const others = axes.flatMap((axis) => varied(nominal, axis).filter((row) => row[axis.name] !== axis.nominal));
  const samples = [nominal, ...others];
  return samples.length > MAX_SWEEP_SAMPLES
    ? refuse(`The test would be ${samples.length} samples; at most ${MAX_SWEEP_SAMPLES}.`)
    : { ok: true, axes, samples };
}

/**
 * A computed key in an object literal makes an own property even for the name __proto__.
 */
const varied = (row: SweepValues, { name, values }: SweepAxis): SweepValues[] =>
  values.map((value) => ({ ...row, [name]: value }));
