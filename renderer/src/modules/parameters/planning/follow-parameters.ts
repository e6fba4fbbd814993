/*
 * Carries changed parameter values into the features. Sketches whose formulas read a changed name
 * are solved again, and the steps' formulas are computed anew from the values. Both passes return
 * a list in which a feature that didn't change is the same record, because the caller finds the
 * changed ones by identity. A failure gives a refusal instead of a partly updated list.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { expressionRefs } from "#foundation/model/expressions/compile.ts";
import { evaluateFeatureExpression } from "#foundation/model/parameters/expression-input.ts";
import { featureExpressions } from "#foundation/model/parameters/feature-expressions.ts";
import { sketchDimensionsOf, stepsWithValues } from "#foundation/model/parameters/sketch-dimension-names.ts";
import { followRegions, withFollowing } from "#foundation/model/profiles/following/follow-regions.ts";
import { rememberRegions } from "#foundation/model/profiles/following/region-memory/region-memory.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { sketchGeometry, withGeometry, type SketchFeature } from "#foundation/model/sketch/sketch.ts";
import type { SketchSolver } from "#foundation/sketch-solver/solve-request.ts";
import { solveSizes } from "#foundation/sketch-solver/solve-sizes.ts";

import { refusePlan, type PlanRefusal, type SketchConflict } from "./parameter-plan.ts";

interface ParameterValues {
  readonly values: ReadonlyMap<string, number>;
  readonly changedNames: ReadonlySet<string>;
}

interface FollowedSketches {
  readonly ok: true;
  readonly features: readonly FeatureRecord[];
  readonly resolvedSketchIds: readonly string[];
}

/** Solves the sketches again that read a changed parameter. */
export async function followInSketches(
  solver: () => SketchSolver,
  features: readonly FeatureRecord[],
  { values, changedNames }: ParameterValues,
): Promise<FollowedSketches | PlanRefusal> {
  // Keyed by the former record, by which the loop further down finds the place to put the solved
  // sketch.
  const solved = new Map<FeatureRecord, SketchFeature>();
  const conflicts: SketchConflict[] = [];
  for (const feature of features) {
    // A sketch's own dimension hides a parameter of the same name: if the sketch has a dimension
    // "w", a change of parameter "w" doesn't make it solve again.
    if (!isSketchFeature(feature) || !outerNames(feature).some((name) => changedNames.has(name))) continue;
    const sketch = sketchGeometry(feature);
    // oxlint-disable-next-line no-await-in-loop -- one solver takes one sketch at a time
    const result = await solveSizes(solver(), { sketch, paramValues: [...values] });
    if (result.status === "ok") {
      // A solver result that is the same object leaves the feature record as it was, but its id
      // still counts among the resolved sketches.
      solved.set(
        feature,
        result.sketch === sketch ? feature : withGeometry(feature, rememberRegions(result.sketch, sketch)),
      );
    } else {
      const { id: featureId, name: featureName } = feature;
      const message = result.message || `the sketch cannot be solved (${result.status})`;
      // Conflicts are gathered over all sketches before refusing, so the cause lists each of them
      // while the message spells out only the first.
      conflicts.push({ featureId, featureName, message, ids: [...result.conflicting, ...result.redundant] });
    }
  }
  const [first, ...others] = conflicts;
  if (first) {
    // Three conflicts give " (and 2 more sketches)", two give " (and 1 more sketch)", and one adds
    // nothing.
    const more = others.length > 0 ? ` (and ${others.length} more sketch${others.length > 1 ? "es" : ""})` : "";
    const message = `${first.featureName}: ${first.message}${more}. Nothing was changed.`;
    return refusePlan(message, { kind: "conflicts", conflicts });
  }
  let followed = features;
  for (const [before, sketch] of solved) {
    // New sizes may change where the curves cross, and so the regions that steps name.
    const following = followRegions(followed, sketch);
    // The following was worked out from the list that still held the former sketch, so the swap
    // has to come after it. The next sketch then starts from this updated list.
    followed = withFollowing(
      followed.map((feature) => (feature === before ? sketch : feature)),
      following,
    );
  }
  return {
    ok: true,
    features: followed,
    resolvedSketchIds: [...solved.keys()].map(({ id }) => id),
  };
}

/** What a sketch's formulas read beside its own dimensions. */
export function outerNames(feature: FeatureRecord): readonly string[] {
  const dimensions = sketchDimensionsOf(feature) ?? [];
  const own = new Set(dimensions.map(({ name }) => name));
  // The formula of a driven dimension is left out, so it never causes a solve, though its name
  // still counts as the sketch's own. With dimensions w and h = "w * 2 + a", the result is just
  // "a".
  const formulas = dimensions.filter(({ driven }) => driven !== true).map(({ expression = "" }) => expression);
  return formulas.flatMap(expressionRefs).filter((name) => !own.has(name));
}

/** Computes the numbers of the steps again that have formulas. */
export function followInSteps(
  features: readonly FeatureRecord[],
  { values, changedNames }: ParameterValues,
): { readonly ok: true; readonly features: readonly FeatureRecord[] } | PlanRefusal {
  const followed: FeatureRecord[] = [];
  // Each step comes with the values that go with it, and its formulas are evaluated with those
  // instead of the plain parameter values.
  for (const [feature, known] of stepsWithValues(features, values)) {
    const changes: Record<string, number> = {};
    for (const { field, text } of featureExpressions(feature)) {
      const result = evaluateFeatureExpression(feature.kind, field, text, known);
      // A failing formula refuses the plan only if it reads a changed name. Otherwise the step
      // keeps its stored number, so a formula this change doesn't touch can't block it.
      if (result.ok) {
        if (result.value !== feature[field]) changes[field] = result.value;
      } else if (expressionRefs(text).some((name) => changedNames.has(name))) {
        return refusePlan(`${feature.name}: ${field} "${text}" ${result.message}. Nothing was changed.`);
      }
    }
    // Copies the feature only if a number differs; otherwise the record stays the same and isn't
    // reported as changed.
    followed.push(Object.keys(changes).length > 0 ? { ...feature, ...changes } : feature);
  }
  return { ok: true, features: followed };
}
