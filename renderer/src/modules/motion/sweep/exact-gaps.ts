import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";

import type { ExactGap, SweepRequest } from "./sweep-types.ts";

export type MeasuringKernel = Pick<KernelClient, "measureClearance">;

/** More than one sweep asks for. */
const MAX_KEPT = 25_000;

const keptByKernel = new WeakMap<MeasuringKernel, Map<string, ExactGap>>();

/**
 * Asks the kernel, unless it has answered for the same shapes in the same places: an edit elsewhere then costs nothing,
 * and a check that ran out of time gets further with its next run.
 */
export function exactGaps(
  kernel: MeasuringKernel,
  features: readonly FeatureRecord[],
  bodies: readonly ResultBody[],
): SweepRequest["exact"] {
  const kept = keptByKernel.get(kernel) ?? new Map<string, ExactGap>();
  keptByKernel.set(kernel, kept);
  const shapes = new Map(bodies.map(({ id, meshId }) => [id, meshId]));
  return async (pair, placed) => {
    const ids = [pair.a, pair.b];
    const key = ids.map((id) => `${shapes.get(id)}@${placed.get(id)?.join(",")}`).join("|");
    const known = kept.get(key);
    if (known) return known;

    const poses = Object.fromEntries([...placed].filter(([id]) => ids.includes(id)));
    const [answer] = (await kernel.measureClearance(features, { pairs: [pair], poses, overlap: true })).pairs;
    if (!answer) throw new Error("The clearance query returned nothing");
    const { distance, relation, overlapVolume, pointA, pointB } = answer;
    const gap = { distance, relation, overlapVolume, pointA, pointB };
    if (ids.every((id) => shapes.get(id) !== undefined)) kept.set(key, gap);
    if (kept.size > MAX_KEPT) kept.delete(kept.keys().next().value ?? key);
    return gap;
  };
}
