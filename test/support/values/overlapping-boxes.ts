/*
 * Answers clearance requests from the bounds of bodies alone, without a kernel. For each pair it
 * finds both bodies, moves their bounds if a pose is given, and compares them axis by axis to get
 * distance, overlap and relation.
 */
import { rigidTransformOf } from "#foundation/geometry/placement.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { placeBounds } from "#foundation/model/explode/unit-bounds.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";

/**
 * An unknown id throws, which rejects the whole request. Without a pose the body's own bounds
 * serve.
 */
function placed(bodies: readonly ResultBody[], id: string, pose: readonly number[] | undefined): Bounds {
  const body = bodies.find((each) => each.id === id);
  if (!body) throw new Error(`No body "${id}"`);
  return pose ? placeBounds(body, rigidTransformOf(pose)) : body;
}

/** Answers exactly for upright boxes, in no time. */
export const boxClearance =
  (bodies: readonly ResultBody[]): KernelClient["measureClearance"] =>
  async (_features, { pairs, poses = {} }) => {
    return {
      skipped: [],
      ms: 0,
      pairs: pairs.map(({ a, b }) => {
        const [boxA, boxB] = [placed(bodies, a, poses[a]), placed(bodies, b, poses[b])];
        // Positive is a shared length, negative a gap: 0 to 10 against 8 to 20 gives 2, against 13
        // to 20 gives -3.
        const reach = ([0, 1, 2] as const).map(
          (axis) => Math.min(boxA.max[axis], boxB.max[axis]) - Math.max(boxA.min[axis], boxB.min[axis]),
        );
        // Only gaps count, so gaps of 3 and 4 on two axes give 5.
        const distance = Math.hypot(...reach.map((length) => Math.max(0, -length)));
        // All three must be positive first, or two negative lengths would multiply to a volume.
        const volume = reach.every((length) => length > 1e-9) ? reach.reduce((product, length) => product * length) : 0;
        const relation = volume > 0 ? "overlap" : distance > 1e-9 ? "clear" : "contact";
        return { a, b, distance, pointA: boxA.min, pointB: boxB.min, relation, overlapVolume: volume, ms: 0 };
      }),
    };
  };
