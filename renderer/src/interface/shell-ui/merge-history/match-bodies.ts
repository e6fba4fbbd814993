import { vecAdd, vecDistance, vecDot, vecLength, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { faceSignature, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { FaceAppearance } from "#foundation/model/feature-kinds/document/appearance.ts";

/** A body of the old History, and the same one as the merged History makes it. */
export interface MergedBody {
  readonly old: ResultBody;
  readonly merged: ResultBody;
}

type Solid = Pick<ResultBody, "min" | "max" | "volume">;

/** In millimetres. The volume tells bodies apart that fill the same box. */
function difference(a: Solid, b: Solid): number {
  const [sizeA, sizeB] = [vecSub(a.max, a.min), vecSub(b.max, b.min)];
  const centres = vecLength(vecScale(vecSub(vecAdd(a.min, a.max), vecAdd(b.min, b.max)), 0.5));
  const volumes = Math.abs(a.volume - b.volume) / Math.max(1, vecDot(sizeA, sizeA));
  return centres + vecDistance(sizeA, sizeB) + volumes;
}

/** Finds the bodies again by their shapes, as the file that carried them kept no ids. */
export function matchMergedBodies(
  oldBodies: readonly ResultBody[],
  mergedBodies: readonly ResultBody[],
): readonly MergedBody[] {
  const free = new Set(mergedBodies);
  return oldBodies.flatMap((old) => {
    let best: MergedBody | undefined;
    let least = Infinity;
    for (const merged of free) {
      const amount = difference(old, merged);
      if (amount >= least) continue;
      least = amount;
      best = { old, merged };
    }
    if (!best) return [];
    free.delete(best.merged);
    return [best];
  });
}

const AREA_TOLERANCE = 1e-4;
const CENTROID_TOLERANCE = 1e-3;

const isSameFace = (a: ResultFace, b: ResultFace): boolean =>
  a.surface === b.surface &&
  Math.abs(a.area - b.area) < AREA_TOLERANCE * Math.max(1, a.area) &&
  vecDistance(a.centroid, b.centroid) < CENTROID_TOLERANCE;

/** The looks of single faces, for the faces of the merged body; the file may have cut some differently. */
export const matchFaceStyles = ({ old, merged }: MergedBody): readonly FaceAppearance[] =>
  Object.entries(old.faceStyles ?? {}).flatMap(([key, style]) => {
    const oldFace = findFace(old, key);
    const face = oldFace && merged.faces.find((candidate) => isSameFace(oldFace, candidate));
    if (!face) return [];
    return Object.assign({ face: { bodyId: merged.id, key: face.key, signature: faceSignature(face) } }, style);
  });
