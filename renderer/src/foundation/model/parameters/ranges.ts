import type { ParameterFailure } from "./evaluate.ts";
import { evaluateExpressionInput } from "./expression-input.ts";
import { formatParameterRange, formatParameterValue } from "./number-text.ts";
import type { Parameter } from "./parameter.ts";

/** Each may be computed by the text in "{field}Expression". */
export const RANGE_FIELDS = ["min", "max", "step"] as const;

/** Range ends are often computed: what rounding adds to them must not put a value outside its range. */
export const RANGE_TOLERANCE = 1e-9;

export interface ParameterRange {
  readonly min?: number;
  readonly max?: number;
  readonly step?: number;
}

export type ParameterRangeEvaluation =
  /** By parameter id; a parameter without a range has an empty one. */
  { readonly ok: true; readonly ranges: ReadonlyMap<string, ParameterRange> } | ParameterFailure;

/** The ranges of all parameters, or the first problem; `values` are the parameters' own. */
export function evaluateParameterRanges(
  parameters: readonly Parameter[],
  values: ReadonlyMap<string, number>,
): ParameterRangeEvaluation {
  const ranges = new Map<string, ParameterRange>();
  for (const parameter of parameters) {
    const { id, name, unit } = parameter;
    const fail = (problem: string): ParameterFailure => ({
      ok: false,
      parameterId: id,
      message: `${name}: ${problem}`,
    });

    const range: { -readonly [Field in keyof ParameterRange]: number } = {};
    for (const field of RANGE_FIELDS) {
      const text = parameter[`${field}Expression`];
      const stored = parameter[field];
      if (text !== undefined) {
        const result = evaluateExpressionInput(text, values, { signed: true });
        if (!result.ok) return fail(`${field} "${text}" ${result.message}`);
        range[field] = result.value;
      } else if (stored !== undefined) {
        range[field] = stored;
      }
    }

    const { min, max, step } = range;
    if (min !== undefined && max !== undefined && min > max + RANGE_TOLERANCE) {
      return fail(`min ${formatParameterValue(min, unit)} is greater than max ${formatParameterValue(max, unit)}`);
    }
    if (step !== undefined && !(step > 0)) return fail("step must be positive");
    ranges.set(id, range);
  }
  return { ok: true, ranges };
}

/** What is wrong with a value outside the parameter's range. */
export function parameterRangeProblem(
  { name, unit }: Pick<Parameter, "name" | "unit">,
  value: number,
  range: ParameterRange,
): string | undefined {
  const { min = -Infinity, max = Infinity } = range;
  const outside = value < min - RANGE_TOLERANCE || value > max + RANGE_TOLERANCE;
  if (!outside) return undefined;
  return `${name} = ${formatParameterValue(value, unit)} is outside its range ${formatParameterRange(range, unit)}`;
}
