/*
 * Asks the kernel for the distance between two picked things and marks the answer as not
 * approximate.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { DistanceTarget } from "#kernel/protocol/measuring.ts";

import type { MeasureRef } from "./measurement/measure-ref.ts";
import type { PairDistance } from "./measurement/measurement.ts";

const PIN_CLEARANCE_BUDGET_MS = 5000;

/** What the kernel knows: all but reference meshes. */
export type KernelRef = Exclude<MeasureRef, { readonly kind: "mesh" }>;

/**
 * A point is rebuilt from its two needed fields, so anything else on the reference stays behind.
 */
export const kernelMeasureRef = (ref: KernelRef): DistanceTarget =>
  ref.kind === "point" ? { kind: "point", point: ref.point } : ref;

/** Two bodies also learn whether they touch or overlap. */
export async function pinDistance(
  kernel: KernelClient,
  features: readonly FeatureRecord[],
  a: KernelRef,
  b: KernelRef,
): Promise<PairDistance> {
  // One side that is not a body is enough to take the plain distance request.
  if (a.kind !== "body" || b.kind !== "body") {
    return { ...(await kernel.measureDistance(features, kernelMeasureRef(a), kernelMeasureRef(b))), approx: false };
  }
  const request = { pairs: [{ a: a.bodyId, b: b.bodyId }], budgetMs: PIN_CLEARANCE_BUDGET_MS };
  // One pair was asked for, so only the first answer counts; an empty list becomes an error.
  const [pair] = (await kernel.measureClearance(features, request)).pairs;
  if (!pair) throw new Error("The bodies were not measured");
  return { ...pair, approx: false };
}
