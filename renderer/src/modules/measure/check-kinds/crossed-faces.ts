import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { closeBoxPairs } from "#foundation/geometry/close-box-pairs.ts";
import type { CheckRunContext } from "#store/checks/check-kinds.ts";

import { pinDistance, type KernelRef } from "../exact-distance.ts";
import { measuredItem, type FaceItem } from "../measurement/measured-item.ts";
import type { Measurement } from "../measurement/measurement.ts";
import { isParallel } from "../measurement/pair.ts";

const TOUCHING = 1e-4;

const bodyOf = ({ body }: FaceItem) => ({ kind: "body", bodyId: body.id }) as const;

const turnsItsBack = ({ face }: FaceItem, other: FaceItem): boolean =>
  face.normal !== null && vecDot(face.normal, vecSub(other.face.centroid, face.centroid)) < -TOUCHING;

/**
 * The distance of parallel faces has no sign: a lid that has sunk 2 mm into its box reads like one 2 mm above it.
 * Tells of such a pair; null for all others, also for the far sides of two bodies.
 */
export async function crossedFaces(
  refs: readonly KernelRef[],
  measurement: Measurement,
  { evaluation, features, kernel, bodyName }: CheckRunContext,
): Promise<string | null> {
  const [a, b] = refs.map((ref) => measuredItem(ref, evaluation));
  if (!kernel || !isParallel(measurement) || a?.kind !== "face" || b?.kind !== "face") return null;
  if (a.body === b.body || !turnsItsBack(a, b) || !turnsItsBack(b, a)) return null;
  if (closeBoxPairs([a.body, b.body], 0).length === 0) return null;

  const reaches = async ({ body, face }: FaceItem, other: FaceItem): Promise<boolean> => {
    const ref = { kind: "face", bodyId: body.id, faceKey: face.key } as const;
    return (await pinDistance(kernel, features, ref, bodyOf(other))).distance < TOUCHING;
  };
  if (!(await reaches(a, b)) && !(await reaches(b, a))) return null;
  const { relation, overlapVolume } = await pinDistance(kernel, features, bodyOf(a), bodyOf(b));
  const [nameA, nameB] = [bodyName(a.body.id), bodyName(b.body.id)];
  if (relation === "overlap") return `but on the wrong side: ${nameA} ↔ ${nameB} overlap`;
  if (overlapVolume === null) throw new Error(`The overlap of ${nameA} and ${nameB} could not be computed.`);
  return null;
}
