import { vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { areParallel } from "./axis-line.ts";

/** Whether a flat or round wall goes straight on in the direction, as the side of a hole does into the body. */
export function runsAlong(face: Pick<FaceGeometry, "normal" | "id"> | undefined, direction: Vec3): boolean {
  if (face?.normal) return Math.abs(vecDot(face.normal, direction)) < 1e-6;
  return face?.id.type === "cylinder" && areParallel(face.id.axis, direction);
}
