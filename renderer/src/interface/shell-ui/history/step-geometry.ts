/*
 * Finds the items that stand for a step in the view, by matching the step's id and the texts it
 * holds against the evaluated bodies.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import { stepDependencies, stepStrings } from "./step-dependencies.ts";

/** What shows a step in the view: what it made, else what it changed, else what it is built on. */
export function stepGeometryItems(
  step: FeatureRecord,
  features: readonly FeatureRecord[],
  { bodies }: Pick<EvaluationResult, "bodies">,
): readonly SelectionItem[] {
  if (step.kind === "sketch") return [{ kind: "sketchProfile", featureId: step.id }];
  const texts = stepStrings(step);
  const used = stepDependencies(step, features);
  // The order is the preference: the first list that isn't empty wins, and the lists are never
  // mixed. In the second, a body "b1" is matched by the text "b1" itself or by a longer key that
  // contains "b1:".
  const found = [
    bodies.filter(({ createdBy }) => createdBy === step.id),
    bodies.filter(({ id }) => texts.some((text) => text === id || text.includes(`${id}:`))),
    bodies.filter(({ createdBy }) => used.some(({ id }) => id === createdBy)),
  ].find((list) => list.length > 0);
  if (found) return found.map(({ id }) => ({ kind: "body", bodyId: id }));
  // With no body at all, the first sketch it uses in the History's order stands in; without one
  // the result is empty.
  const sketch = used.find(({ kind }) => kind === "sketch");
  return sketch ? [{ kind: "sketchProfile", featureId: sketch.id }] : [];
}
