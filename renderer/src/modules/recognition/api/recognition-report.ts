/*
 * Turns a recognition plan into a plain object for the API. Face indices, which mean something
 * only within one index of the body, become face keys, and full step records shrink to what a
 * caller needs to refer to them.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { BodyComparison } from "#kernel/protocol/measuring.ts";

import { faceKeysOf } from "../finders/recognized-feature.ts";
import type { RecognitionPlan } from "../run-recognition.ts";

const stepSummary = ({ id, kind, name }: FeatureRecord) => ({ id, kind, name });

/**
 * Only the volumes are rounded. The differences and the Hausdorff distance stay as measured, since
 * they are small numbers to be held against a tolerance.
 */
const comparisonSummary = ({ volumeA, volumeB, aMinusB, bMinusA, hausdorff, tolerance, samples }: BodyComparison) => ({
  volumeA: roundTo(volumeA, 6),
  volumeB: roundTo(volumeB, 6),
  aMinusB,
  bMinusA,
  hausdorff,
  tolerance,
  samples,
});

/**
 * The data of each feature is dropped. Its steps come from the half of the plan that mode names,
 * or are empty if it got none. A failed rebuild lists no steps, and a missing reason or comparison
 * leaves its key out.
 */
export function recognitionReport(plan: RecognitionPlan) {
  const { recognition, rebuild, handles, mode } = plan;
  const { bodyId, bodyName, createdBy, faceCount } = recognition;
  return {
    bodyId,
    bodyName,
    createdBy,
    faceCount,
    volume: roundTo(recognition.volume, 6),
    features: recognition.features.map(({ data: _data, faces, ...feature }) => ({
      ...feature,
      faceKeys: faceKeysOf(recognition, faces),
      steps: plan[mode].stepsByFeature[feature.id] ?? [],
    })),
    unrecognizedFaceKeys: faceKeysOf(recognition, recognition.unrecognized),
    rebuild: {
      ok: rebuild.ok,
      ...(rebuild.reason !== undefined && { reason: rebuild.reason }),
      steps: rebuild.ok ? rebuild.steps.map(stepSummary) : [],
      ...(rebuild.comparison && { comparison: comparisonSummary(rebuild.comparison) }),
    },
    handles: { steps: handles.steps.map(stepSummary), skipped: handles.skipped },
    mode,
    ms: Object.fromEntries(Object.entries(plan.ms).map(([name, ms]) => [name, roundTo(ms, 1)])),
  };
}
