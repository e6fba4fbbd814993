/*
 * Works out which history steps belong to a selection. Body ids and feature ids are collected from
 * the items, turned into step ids along three routes, and handed to withDependencies together with
 * the full feature list. When nothing is selected, the isolated bodies stand in for the selection.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import { stepStrings, withDependencies } from "./step-dependencies.ts";

/** What the History's filter goes by. */
export const historyFilterItems = (
  selection: readonly SelectionItem[],
  isolatedBodyIds: readonly string[] | null,
): readonly SelectionItem[] =>
  selection.length > 0 ? selection : (isolatedBodyIds ?? []).map((bodyId) => ({ kind: "body", bodyId }));

/** "body:feature-extrude-2" is not mentioned by "body:feature-extrude-20". */
const mentions = (text: string, bodyId: string): boolean =>
  text.includes(bodyId) &&
  text
    .split(bodyId)
    .slice(1)
    .some((rest) => !/^\d/.test(rest));

/** The steps that made or changed the items, and all that those are built on. */
export function stepsForSelection(
  features: readonly FeatureRecord[],
  { bodies }: Pick<EvaluationResult, "bodies">,
  items: readonly SelectionItem[],
): ReadonlySet<string> {
  // Several items may carry the same bodyId; the Set keeps it once, so the steps aren't searched
  // for it repeatedly.
  const bodyIds = [...new Set(items.flatMap((item) => ("bodyId" in item ? [item.bodyId] : [])))];
  const touchesBody = (step: FeatureRecord): boolean =>
    stepStrings(step).some((text) => bodyIds.some((bodyId) => mentions(text, bodyId)));
  // The routes may name the same step twice, which the resulting set absorbs. The length test
  // skips the search through all steps when no item names a body.
  return withDependencies(
    [
      ...items.flatMap((item) => ("featureId" in item ? [item.featureId] : [])),
      ...bodies.filter(({ id }) => bodyIds.includes(id)).map(({ createdBy }) => createdBy),
      ...(bodyIds.length > 0 ? features.filter(touchesBody).map(({ id }) => id) : []),
    ],
    features,
  );
}
