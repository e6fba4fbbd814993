import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { onOtherProject } from "#store/document/on-other-project.ts";
import type { StoreSliceContext } from "#store/document/store-slice.ts";

import { MergeRefusal } from "./merge-refusal.ts";

const MAX_TRIES = 5;

type Evaluator = Pick<StoreSliceContext, "evaluateCheck">;

/** What the steps make; `failed` words the message of one that fails. */
export async function evaluateSteps(
  context: Evaluator,
  features: readonly FeatureRecord[],
  failed: (message: string) => string,
  triesLeft = MAX_TRIES,
): Promise<EvaluationResult> {
  const trial = await context.evaluateCheck(features);
  if (trial.kind === "busy") {
    if (triesLeft === 1) throw new MergeRefusal("The CAD kernel is busy; try again.");
    return evaluateSteps(context, features, failed, triesLeft - 1);
  }
  if (trial.kind !== "done") throw new MergeRefusal(trial.message);
  const [message] = Object.values(trial.result.errors);
  if (message !== undefined) throw new MergeRefusal(failed(message));
  return trial.result;
}

/** The bodies as a STEP file in Base64, each under its name; null without any. */
export async function exportBodies(
  kernel: KernelClient,
  features: readonly FeatureRecord[],
  bodies: readonly ResultBody[],
): Promise<string | null> {
  if (bodies.length === 0) return null;
  // Unlike a file for the user, this one is of no use once another project is open.
  const left = new AbortController();
  const stop = onOtherProject(() => left.abort());
  const ids = bodies.map(({ id }) => id);
  const names = Object.fromEntries(bodies.map(({ id, name }) => [id, name]));
  try {
    const options = { schema: "AP242", unit: "mm", names } as const;
    return bytesToBase64(await kernel.exportStep(features, ids, options, left.signal));
  } catch (error) {
    const message = errorText(error);
    throw new MergeRefusal(`The bodies could not be kept: ${message}`);
  } finally {
    stop();
  }
}
