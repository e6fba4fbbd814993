import { vecDistance, vecDot } from "#foundation/basics/math/vec3.ts";
import type { FaceGeometry, FaceIdentity } from "#kernel/topology/face-record.ts";

const PARALLEL = 1 - 1e-7;

/** The position of the face that is the given one moved by the distance, to whichever side; −1 when there is none. */
export function findOffsetImage({ id }: FaceGeometry, faces: readonly FaceGeometry[], distance: number): number {
  let best = -1;
  let smallest = Math.max(1e-4, 0.05 * distance);
  for (const [index, face] of faces.entries()) {
    const error = Math.abs(gapBetween(id, face.id) - distance);
    if (error >= smallest) continue;
    best = index;
    smallest = error;
  }
  return best;
}

/** How far apart two surfaces run; infinite for any that don't run side by side. */
function gapBetween(a: FaceIdentity, b: FaceIdentity): number {
  if (a.type === "plane" && b.type === "plane") {
    const cosine = vecDot(a.normal, b.normal);
    return Math.abs(cosine) < PARALLEL ? Infinity : Math.abs(Math.sign(cosine) * b.offset - a.offset);
  }
  if (a.type === "cylinder" && b.type === "cylinder") {
    return Math.abs(vecDot(a.axis, b.axis)) < PARALLEL ? Infinity : Math.abs(b.radius - a.radius);
  }
  if (a.type === "other" && b.type === "other" && a.kind === b.kind) return vecDistance(b.centroid, a.centroid);
  return Infinity;
}
