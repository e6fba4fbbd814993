/*
 * Turns a list of resolved references into a finished measurement, asking the CAD kernel when the
 * items alone leave the distance open. The measurement is first built with its distance marked as
 * pending; if that mark survives, the kernel is queried and the same builder runs again with the
 * answer. Kernel failures pass through one wrapper that decides which errors keep their type.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { bodyMaterialIds } from "#foundation/model/appearance/body-appearance.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { isKernelTimeout } from "#kernel/client/kernel-timeout-error.ts";
import { QueryCancelledError } from "#kernel/client/query-cancelled-error.ts";
import type { CheckRunContext } from "#store/checks/check-kinds.ts";

import { pinDistance, type KernelRef } from "../exact-distance.ts";
import { buildMeasurement } from "../measurement/build-measurement.ts";
import type { Measurement, PairDistance } from "../measurement/measurement.ts";

export type MeasuredModel = Pick<CheckRunContext, "evaluation" | "features" | "kernel">;

/** A time-out stays what it is, since clients treat it apart, and so does what the user stopped. */
export const kernelAnswer = <Answer>(what: "Distance" | "Clearance", query: Promise<Answer>): Promise<Answer> =>
  query.catch((error: unknown) => {
    throw isKernelTimeout(error) || error instanceof QueryCancelledError
      ? error
      : new ApiError("featureFailed", `${what} query failed: ${errorText(error)}`);
  });

/** As the panel shows it, but never with an estimate: the kernel is asked where the things themselves don't tell. */
export async function measureItems(model: MeasuredModel, refs: readonly KernelRef[]): Promise<Measurement> {
  const { evaluation, features, kernel } = model;
  const context = { bodies: evaluation.bodies, materials: bodyMaterialIds(features) };
  const build = (distance: PairDistance | "pending"): Measurement => {
    const measurement = buildMeasurement(refs, { ...context, distance: () => distance });
    if (!measurement) throw new ApiError("invalidParams", "Nothing to measure");
    return measurement;
  };
  const first = build("pending");
  const [a, b] = refs;
  // When nothing is pending, a missing `kernel` does no harm, which is why it is checked for only
  // after this line.
  if (!first.pending || !a || !b) return first;
  if (!kernel) throw new ApiError("internal", "The CAD kernel cannot measure distances here");
  // A face, edge or point on either side makes the pair a distance. The word goes into the failure
  // message, as in "Clearance query failed: Broken".
  const what = a.kind === "body" && b.kind === "body" ? "Clearance" : "Distance";
  return build(await kernelAnswer(what, pinDistance(kernel, features, a, b)));
}
