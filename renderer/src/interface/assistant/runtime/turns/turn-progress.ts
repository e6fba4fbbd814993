/*
 * Turns the result of one agent call into a label and the ids of the features it touched, for a
 * caller that has the features at hand.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import type { TurnProgress } from "../assistant-state.ts";

type Fields = Readonly<Record<string, unknown>>;

/** What the user sees of a call that changed the model; null for all other calls. */
export function progressOf(
  method: string,
  params: Fields,
  result: unknown,
  features: readonly FeatureRecord[],
): Omit<TurnProgress, "at"> | null {
  // A `featureIds` array counts as a change even when it is empty or `committed` is absent.
  if (!isRecord(result) || !(result.committed === true || Array.isArray(result.featureIds))) return null;
  const listed: readonly unknown[] = Array.isArray(result.featureIds) ? result.featureIds : [];
  // The set keeps the first place of each id, so the result's own `featureId` comes before those
  // of the parameters and the list. The label takes the first of them that still has a name in
  // `features`.
  const featureIds = [...new Set([result.featureId, params.featureId, ...listed].filter(isString))];
  const names = new Map(features.map(({ id, name }) => [id, name]));
  const name = featureIds.map((id) => names.get(id)).find(isString);
  const label = [result.name, name, params.kind].find(isString) ?? method;
  return { label, featureIds };
}
