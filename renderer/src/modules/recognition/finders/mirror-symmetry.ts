/*
 * Reports the planes through the middle of the body's box that mirror its faces onto each other.
 * Each candidate direction fixes one plane, and isSymmetric accepts it only if every face has a
 * partner at its mirrored place. The result is information for the user and is not rebuilt.
 */
import { vecDot, vecMidpoint, vecScale, vecSub, WORLD_DIRECTIONS, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import { axisIndex, directionText, isParallel } from "../geometry/axes.ts";
import { partnerFinder } from "../geometry/by-position.ts";
import type { RecognitionIndex } from "../geometry/recognition-index.ts";

import { measured, type Found } from "./recognized-feature.ts";

/**
 * Indexed by the axis that the plane is square to, so 0 for x gives YZ.
 */
export const PLANE_ACROSS = ["YZ", "XZ", "XY"] as const;

function isSymmetric({ faces, diag }: RecognitionIndex, normal: Vec3, offset: number): boolean {
  // Grows with the body but has a floor: a diagonal of 100 gives 0.001, one of 5 gives 0.0001.
  const tolerance = Math.max(1e-5 * diag, 1e-4);
  const partnerOf = partnerFinder(faces, 10 * tolerance, tolerance);
  // Compares surface kind, area and mirrored centroid. With normal (1,0,0) and offset 5, a
  // centroid at x = 8 needs a partner at x = 2.
  return faces.every(({ surface, area, centroid }) =>
    partnerOf({ surface, area, centroid: vecSub(centroid, vecScale(normal, 2 * (vecDot(centroid, normal) - offset))) }),
  );
}

/** Tries planes through the middle of the body's box: across the world's axes, and across the given directions. */
export function findMirrorSymmetry(index: RecognitionIndex, extraNormals: readonly Vec3[]): Found[] {
  const middle = vecMidpoint(index.index.min, index.index.max);
  return groupAlike([...WORLD_DIRECTIONS, ...extraNormals], isParallel).flatMap(([normal]): Found[] => {
    const offset = vecDot(middle, normal);
    if (!isSymmetric(index, normal, offset)) return [];
    const axis = axisIndex(normal);
    return [
      {
        kind: "mirror",
        label: `Mirror symmetric${axis === undefined ? "" : ` about the ${PLANE_ACROSS[axis]} plane at ${formatMm(offset)}`}`,
        faces: [],
        params: [{ name: "Plane normal", value: directionText(normal) }, measured("Plane offset", offset)],
        rebuild: false,
        handle: false,
        note: "Symmetry is reported; the rebuilt History models both halves.",
        data: { kind: "pattern" },
      },
    ];
  });
}
