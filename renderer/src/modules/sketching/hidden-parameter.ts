import { expressionRefs } from "#foundation/model/expressions/compile.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

/**
 * A parameter can be made after a dimension that has its name, and would be meant where a formula reads that. Answers a
 * remark on the formulas of `dimensionIds`.
 */
export function hiddenParameter(
  { dimensions }: Pick<Sketch, "dimensions">,
  dimensionIds: readonly string[],
  parameters: readonly Parameter[],
): string | null {
  const formulas = dimensions.filter(({ id }) => dimensionIds.includes(id));
  const read = new Set(formulas.flatMap(({ expression = "" }) => expressionRefs(expression)));
  const hidden = parameters.find(
    ({ name }) => read.has(name) && dimensions.some((dimension) => dimension.name === name),
  );
  return hidden
    ? `"${hidden.name}" is a dimension of this sketch here. To read the parameter of that name, rename it first.`
    : null;
}
