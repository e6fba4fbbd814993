import { vecAdd, vecDistance, vecDot, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { edgeRefOf, faceRefOf, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { FaceAppearance } from "#foundation/model/feature-kinds/document/appearance.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

/** A body of the old History, and the same one as the merged History makes it. */
export interface MergedBody {
  readonly old: ResultBody;
  readonly merged: ResultBody;
}

interface Solid extends Pick<ResultBody, "min" | "max" | "volume"> {
  readonly body: ResultBody;
  /** The middle of its surface, which tells mirror images apart. */
  readonly middle: Vec3;
}

function solidOf(body: ResultBody): Solid {
  let area = 0;
  let sum: Vec3 = [0, 0, 0];
  for (const face of body.faces) {
    area += face.area;
    sum = vecAdd(sum, vecScale(face.centroid, face.area));
  }
  const { min, max, volume } = body;
  return { body, min, max, volume, middle: area > 0 ? vecScale(sum, 1 / area) : sum };
}

/** In millimetres. Volume and surface tell bodies apart that fill the same box. */
function difference(a: Solid, b: Solid): number {
  const [sizeA, sizeB] = [vecSub(a.max, a.min), vecSub(b.max, b.min)];
  const centres = vecLength(vecScale(vecSub(vecAdd(a.min, a.max), vecAdd(b.min, b.max)), 0.5));
  const volumes = Math.abs(a.volume - b.volume) / Math.max(1, vecDot(sizeA, sizeA));
  return centres + vecDistance(sizeA, sizeB) + volumes + vecDistance(a.middle, b.middle);
}

/** What the file's rounding may change, in millimetres. Equal bodies keep their order. */
const NOISE = 1e-6;

/** Finds the bodies again by their shapes, as the file that carried them kept no ids. */
export function matchMergedBodies(
  oldBodies: readonly ResultBody[],
  mergedBodies: readonly ResultBody[],
): readonly MergedBody[] {
  const free = new Set(mergedBodies.map(solidOf));
  return oldBodies.flatMap((old) => {
    const solid = solidOf(old);
    let best: Solid | undefined;
    let least = Infinity;
    for (const merged of free) {
      const amount = difference(solid, merged);
      if (amount >= least - NOISE) continue;
      least = amount;
      best = merged;
    }
    if (!best) return [];
    free.delete(best);
    return [{ old, merged: best.body }];
  });
}

const SIZE_TOLERANCE = 1e-4;
const PLACE_TOLERANCE = 1e-3;

const isSameSize = (a: number, b: number): boolean => Math.abs(a - b) < SIZE_TOLERANCE * Math.max(1, a);
const isSamePlace = (a: Vec3, b: Vec3): boolean => vecDistance(a, b) < PLACE_TOLERANCE;

/** The face as the merged History makes it; nothing when the file cut it differently. */
export function matchFace({ merged }: MergedBody, { surface, area, centroid }: ResultFace): FaceRef | undefined {
  const found = merged.faces.find(
    (face) => face.surface === surface && isSameSize(area, face.area) && isSamePlace(centroid, face.centroid),
  );
  return found && faceRefOf(merged.id, found);
}

export function matchEdge({ merged }: MergedBody, { curve, length, midpoint }: ResultEdge): EdgeRef | undefined {
  const found = merged.edges.find(
    (edge) => edge.curve === curve && isSameSize(length, edge.length) && isSamePlace(midpoint, edge.midpoint),
  );
  return found && edgeRefOf(merged.id, found);
}

/** The looks of single faces, for the faces of the merged body. */
export const matchFaceStyles = (body: MergedBody): readonly FaceAppearance[] =>
  Object.entries(body.old.faceStyles ?? {}).flatMap(([key, style]) => {
    const old = findFace(body.old, key);
    const face = old && matchFace(body, old);
    return face ? Object.assign({ face }, style) : [];
  });
