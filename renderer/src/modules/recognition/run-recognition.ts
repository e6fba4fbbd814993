/*
 * Runs recognition on one body and puts the outcome into the History. Reading the body yields the
 * features, from which a full rebuild and a set of edit handles are both planned; the plan carries
 * the two, with the rebuild preferred when it is ok. Applying is a separate, synchronous step that
 * takes a feature list again, so it checks once more that the list suits the plan.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";

import { planEditHandles, type HandlePlan } from "./edit-handles.ts";
import type { RecognitionResult } from "./finders/recognized-feature.ts";
import { historyUpTo, insertedAfter } from "./new-steps.ts";
import { CREATING_STEP_GONE, planRebuild, type RebuildPlan } from "./rebuild/plan-rebuild.ts";
import { recognizeFeatures } from "./recognize-features.ts";
import type { RecognitionOptions, RecognitionServices } from "./services.ts";
import { alreadyRebuiltReason } from "./target.ts";

export type RecognitionMode = "rebuild" | "handles";

/** What was recognised, and the two ways to make it editable. */
export interface RecognitionPlan {
  readonly recognition: RecognitionResult;
  readonly rebuild: RebuildPlan;
  readonly handles: HandlePlan;
  /** The better of the two. */
  readonly mode: RecognitionMode;
  /**
   * The rebuild time runs until both plans are done, so it includes the edit handles. The total
   * also covers evaluating the History, which none of the other figures show.
   */
  readonly ms: Readonly<Record<"index" | "recognize" | "rebuild" | "total", number>>;
}

/** Sees the body as its creating step made it, whatever later steps did to it. */
async function readBodyForRecognition(
  services: RecognitionServices,
  features: readonly FeatureRecord[],
  bodyId: string,
): Promise<RecognitionResult> {
  // Checked before the evaluation, so a body that was already rebuilt fails without any kernel
  // work.
  const rebuilt = alreadyRebuiltReason(features, bodyId);
  if (rebuilt) throw new Error(rebuilt);
  const missing = `There is no body "${bodyId}"`;
  const body = findBody(await services.evaluate(features), bodyId);
  if (!body) throw new Error(missing);
  // The full evaluation serves to learn which step made the body; the index is then taken from the
  // History up to that step. If an import is followed by a cut, the cut is not part of what is
  // recognised.
  const prefix = historyUpTo(features, body.createdBy);
  if (prefix.length === 0) throw new Error(`The step that made "${body.name}" is not in the History`);
  const start = performance.now();
  const [index] = await services.brepIndex(prefix, [bodyId]);
  if (!index) throw new Error(missing);
  return recognizeFeatures(index, {
    bodyName: body.name,
    createdBy: body.createdBy,
    indexMs: performance.now() - start,
  });
}

export async function runRecognition(
  services: RecognitionServices,
  features: readonly FeatureRecord[],
  bodyId: string,
  { include = null, patterns = true, threads = true }: Partial<RecognitionOptions> = {},
): Promise<RecognitionPlan> {
  const start = performance.now();
  const recognition = await readBodyForRecognition(services, features, bodyId);
  const read = performance.now();
  const rebuild = await planRebuild(recognition, features, services, { include, patterns, threads });
  // Planned even when the rebuild is ok, since the caller of applyRecognitionPlan may choose
  // either mode.
  const handles = await planEditHandles(recognition, features, services, include);
  const end = performance.now();
  const ms = { ...recognition.ms, rebuild: end - read, total: end - start };
  return { recognition, rebuild, handles, mode: rebuild.ok ? "rebuild" : "handles", ms };
}

/** The History with the plan's steps right after the one that made the body. */
export function applyRecognitionPlan(
  features: readonly FeatureRecord[],
  plan: RecognitionPlan,
  mode: RecognitionMode,
): { readonly features: readonly FeatureRecord[]; readonly added: readonly FeatureRecord[] } {
  // The handles mode passes here even if the rebuild failed, because it doesn't depend on it.
  if (mode === "rebuild" && !plan.rebuild.ok) throw new Error(plan.rebuild.reason ?? "The rebuild was not verified");
  const [added, { createdBy }] = [plan[mode].steps, plan.recognition];
  if (added.length === 0) throw new Error("Nothing recognised to add");
  // The list may differ from the one that the plan was made for. Without the creating step there
  // is no place to insert after.
  if (!features.some(({ id }) => id === createdBy)) throw new Error(CREATING_STEP_GONE);
  return { features: insertedAfter(features, createdBy, added), added };
}
