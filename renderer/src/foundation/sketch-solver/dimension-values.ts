/*
 * Turns the expressions of dimensions into numbers for the solver, and after a change of the
 * sketch brings the values of driven dimensions up to date. The first refuses values that can't be
 * solved for and names the dimension at fault; the second only measures and never fails.
 */
import { evaluateFormulas } from "#foundation/model/expressions/evaluate-formulas.ts";
import { entityMap, type Sketch, type SketchDimension } from "#foundation/model/sketch/sketch.ts";
import { measureSketchDimension } from "#foundation/sketch-edit/dimensions/measure-dimension.ts";

export type DimensionValues =
  | { readonly ok: true; readonly values: ReadonlyMap<string, number> }
  | { readonly ok: false; readonly dimensionId: string; readonly message: string };

/** The values of driving dimensions by id; their expressions may read one another and the outer values. */
export function evaluateDimensionValues(
  dimensions: readonly SketchDimension[],
  outerValues?: ReadonlyMap<string, number>,
): DimensionValues {
  const evaluation = evaluateFormulas(dimensions, {
    ...(outerValues && { outerValues }),
    // Level points may be 0 apart along an axis, but a negative value is refused for these kinds
    // too. NaN fails both comparisons and is refused as well.
    problemOf({ name, kind }, value) {
      const mayBeZero = kind === "horizontalDistance" || kind === "verticalDistance";
      return value > 0 || (mayBeZero && value === 0) ? undefined : `${name} must be positive`;
    },
  });
  if (!evaluation.ok) return { ok: false, dimensionId: evaluation.formula.id, message: evaluation.message };
  const values = dimensions.map(({ id, name, value }) => [id, evaluation.values.get(name) ?? value] as const);
  return { ok: true, values: new Map(values) };
}

/** Measures the reference dimensions anew. */
export function refreshDrivenDimensions(sketch: Sketch): Sketch {
  if (!sketch.dimensions.some(({ driven }) => driven)) return sketch;
  const entities = entityMap(sketch);
  let changed = false;
  const dimensions = sketch.dimensions.map((dimension) => {
    // False for a driving dimension, undefined where nothing could be measured; both keep the old
    // value.
    const value = dimension.driven && measureSketchDimension(entities, dimension.kind, dimension.refs);
    if (value === undefined || value === false || value === dimension.value) return dimension;
    changed = true;
    return { ...dimension, value };
  });
  // Without a change the caller gets the same object back, so it can compare by identity.
  return changed ? { ...sketch, dimensions } : sketch;
}
