import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import {
  inversePlacement,
  NO_PLACEMENT,
  placementProduct,
  transformDirectionBy,
  transformPointBy,
} from "#foundation/geometry/placement.ts";
import type { FaceSignature } from "#foundation/model/references/face-and-edge-refs.ts";
import { drawingFrame } from "#foundation/model/references/face-frame.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";

/**
 * What was recorded of a flat face, where steps have taken its body since, as when a copy gets another place. What was
 * drawn on the face goes along.
 */
export function signatureOnBody(signature: FaceSignature, { motion }: Pick<BodyRecord, "motion">): FaceSignature {
  const { normal, centroid, clicked, motion: former } = signature;
  if (!normal || (!former && !motion)) return signature;
  if (!former) return { ...signature, ...(motion && { motion }) };
  const present = motion ?? NO_PLACEMENT;
  if (sameContent(former, present)) return signature;
  const way = placementProduct(present, inversePlacement(former));
  const { origin, u, v } = drawingFrame(signature, normal, centroid);
  return {
    ...signature,
    normal: transformDirectionBy(way, normal),
    centroid: transformPointBy(way, centroid),
    ...(clicked && { clicked: transformPointBy(way, clicked) }),
    motion: present,
    frame: {
      origin: transformPointBy(way, origin),
      u: transformDirectionBy(way, u),
      v: transformDirectionBy(way, v),
    },
  };
}

/** What a reference to the face has to record of this, for the signature as it is on the body. */
export function recordedMotion(
  signature: FaceSignature,
  normal: Vec3 | null,
  point: Vec3,
): Pick<FaceSignature, "motion" | "frame" | "reach"> {
  const { motion, frame, reach } = signature;
  if (!normal) return {};
  const known = { ...(motion && { motion }), ...(reach && { reach }) };
  if (!frame) return known;
  const { origin, u, v } = drawingFrame(signature, normal, point);
  return { ...known, frame: { origin, u, v } };
}
