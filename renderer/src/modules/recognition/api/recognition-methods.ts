/*
 * Offers feature recognition to the agent API, as a query that only reports and as a command that
 * adds steps to the history. Both go through recognizeForApi, which waits for the kernel, reads
 * the parameters and runs the pipeline, a module that is loaded on first use. The command then
 * applies the resulting plan inside context.write. Errors from the pipeline are translated by
 * withPipeline on their way out.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { isKernelTimeout } from "#kernel/client/kernel-timeout-error.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import type * as Pipeline from "../run-recognition.ts";
import type { RecognitionServices } from "../services.ts";

import { recognitionReport } from "./recognition-report.ts";
import { APPLY_SPEC, REPORT_SPEC } from "./recognition-specs.ts";

const apiServices = ({ evaluate, kernel, allocateFeatureId }: ApiHandlerContext): RecognitionServices => ({
  evaluate,
  brepIndex: (features, bodyIds) => kernel.brepIndex(features, bodyIds),
  compare: (features, request) => kernel.compareBodies(features, request),
  // Draws ids until one is not in taken, so steps planned together can't collide. This ends only
  // because each draw is expected to give a new id.
  newId(kind, taken) {
    let id = allocateFeatureId(kind);
    while (taken.has(id)) id = allocateFeatureId(kind);
    return id;
  },
});

/**
 * API errors and kernel timeouts pass unchanged, so that callers can still tell them apart;
 * everything else becomes an ApiError.
 */
function asApiError(error: unknown): unknown {
  if (error instanceof ApiError || isKernelTimeout(error)) return error;
  const message = errorText(error);
  // The choice rests on how the message begins: rewording that text where it is thrown would turn
  // notFound into unsupported.
  return message.startsWith("There is no body")
    ? new ApiError("notFound", message, { hint: "List bodies with bodies.list." })
    : new ApiError("unsupported", message);
}

async function withPipeline<Result>(work: (pipeline: typeof Pipeline) => Result | Promise<Result>): Promise<Result> {
  try {
    // The inner await matters: returning the bare promise would let a later rejection slip past
    // the catch.
    return await work(await import("../run-recognition.ts"));
  } catch (error) {
    throw asApiError(error);
  }
}

async function recognizeForApi(
  context: ApiHandlerContext,
  features: readonly FeatureRecord[],
  params: ApiParams,
): Promise<Pipeline.RecognitionPlan> {
  // Stands outside withPipeline, so a kernel that fails to start is reported with its own error.
  await context.kernelReady();
  // An include that is no array becomes null, which means all features, while an empty array
  // becomes an empty set, which means none. The two flags are on unless they are exactly false.
  const { bodyId, include, patterns, threads } = params;
  const options = {
    include: Array.isArray(include) ? new Set(include.filter(isString)) : null,
    patterns: patterns !== false,
    threads: threads !== false,
  };
  return withPipeline(({ runRecognition }) => runRecognition(apiServices(context), features, String(bodyId), options));
}

const applyRecognition = (context: ApiHandlerContext, params: ApiParams, method: string) =>
  context.write(method, async (history) => {
    const plan = await recognizeForApi(context, history, params);
    const { mode: asked } = params;
    // With "auto", or no mode at all, the plan's own choice decides.
    const mode = asked === "rebuild" || asked === "handles" ? asked : plan.mode;
    const { ok, reason } = plan.rebuild;
    // A rebuild that was asked for by name is refused when it failed its check, not quietly
    // replaced by handles.
    if (mode === "rebuild" && !ok) {
      const hint = 'Use mode "handles" to keep the imported geometry and add edit handles.';
      throw new ApiError("unsupported", `No verified rebuild: ${reason}`, { hint, details: { reason } });
    }
    const applied = await withPipeline(({ applyRecognitionPlan }) => applyRecognitionPlan(history, plan, mode));
    const addedFeatureIds = applied.added.map(({ id }) => id);
    const { features, rebuild, bodyId } = recognitionReport(plan);
    return {
      features: applied.features,
      touched: addedFeatureIds,
      selection: [{ kind: "body", bodyId }],
      result: { mode, addedFeatureIds, stepsByFeature: plan[mode].stepsByFeature, features, rebuild },
    };
  });

export const RECOGNITION_METHODS: Readonly<Record<string, ApiMethod>> = {
  "feature.recognize": {
    spec: REPORT_SPEC,
    handler: async (context: ApiHandlerContext, params: ApiParams) =>
      recognitionReport(await recognizeForApi(context, context.activeFeatures(params), params)),
  },
  "interop.recognize": { spec: APPLY_SPEC, handler: applyRecognition },
};
