import {
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { edgeKeyReadings } from "#foundation/model/references/topology-keys.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";
import type { FaceIdentity, FaceRecord } from "#kernel/topology/face-record.ts";

import { facesMeantBy } from "./faces-by-key.ts";

const PARALLEL = 1e-6;

type Plane = Extract<FaceIdentity, { type: "plane" }>;

/**
 * The line in which the two flat faces of a straight edge would meet: what is left of the edge once its corner is round
 * or bevelled. It runs as the edge did.
 */
export function sharpCorner(
  faces: readonly FaceRecord[],
  { key, signature: { midpoint, direction } }: EdgeRef,
): { readonly point: Vec3; readonly dir: Vec3 } | undefined {
  if (!direction) return undefined;
  for (const names of edgeKeyReadings(key)) {
    const [first, second] = names.map((name) => planeOf(faces, name));
    const across = first && second && vecCross(first.normal, second.normal);
    if (!across || vecLength(across) < PARALLEL) continue;
    const along = vecDot(first.normal, second.normal);
    const [toFirst, toSecond] = [first, second].map(({ normal, offset }) => offset - vecDot(normal, midpoint));
    const share = 1 - along ** 2;
    const point = [
      vecScale(first.normal, ((toFirst ?? 0) - along * (toSecond ?? 0)) / share),
      vecScale(second.normal, ((toSecond ?? 0) - along * (toFirst ?? 0)) / share),
    ].reduce(vecAdd, midpoint);
    return { point, dir: vecScale(vecNormalize(across), vecDot(across, direction) < 0 ? -1 : 1) };
  }
  return undefined;
}

/** Of the face with this key, or of all its pieces. */
function planeOf(faces: readonly FaceRecord[], key: string): Plane | undefined {
  const [first, ...others] = facesMeantBy(faces, key).flatMap((index) => faces[index]?.id ?? []);
  return first?.type === "plane" && others.every((other) => sameFaceIdentity(other, first)) ? first : undefined;
}
