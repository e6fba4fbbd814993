import { sumOf } from "#foundation/basics/math/sum-of.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { BodyComparison } from "#kernel/protocol/measuring.ts";

import { partnerFinder } from "../geometry/by-position.ts";

const MOST_DIFFERENCE_MM3 = 0.001;
const FARTHEST_MM = 0.01;
/** How far the surfaces of a file may be off everywhere, which two volumes then differ by. */
const SURFACE_NOISE_MM = 2e-5;

/** Of a tiny part, the other limits would let a whole detail go. */
const MOST_SHARE = 1e-4;

export const isSameVolume = (a: number, b: number, { faces }: ResultBody): boolean =>
  Math.abs(a - b) <=
  Math.min(MOST_SHARE * Math.abs(a), MOST_DIFFERENCE_MM3 + SURFACE_NOISE_MM * sumOf(faces, ({ area }) => area));

/**
 * Why the bodies are not the same. No one measure is enough: booleans of nearly equal bodies may go wrong without
 * failing, and the vertices of a through hole all lie on the other body's faces. A figure that is no number fails.
 */
export function differenceReason(comparison: BodyComparison, imported: ResultBody): string | null {
  const { volumeA, volumeB, hausdorff } = comparison;
  const [aMinusB, bMinusA] = [Math.abs(comparison.aMinusB), Math.abs(comparison.bMinusA)];
  const isSame =
    Math.max(aMinusB, bMinusA) <= MOST_DIFFERENCE_MM3 &&
    hausdorff <= FARTHEST_MM &&
    isSameVolume(volumeA, volumeB, imported);
  if (isSame) return null;
  const volume = Math.max(aMinusB + bMinusA, Math.abs(volumeA - volumeB));
  return `The rebuilt part differs from the imported one (${formatMm(volume)} mm³ differ, surfaces up to ${formatMm(hausdorff)} mm apart)`;
}

/** From the keys of rebuilt faces to those of the imported faces in their places. */
export function matchFaceKeys(imported: ResultBody, rebuilt: ResultBody): Record<string, string> {
  const partnerOf = partnerFinder(imported.faces, 0.001, 0.001);
  return Object.fromEntries(
    rebuilt.faces.flatMap((face) => {
      const partner = partnerOf(face);
      return partner && partner.key !== face.key ? [[face.key, partner.key]] : [];
    }),
  );
}
