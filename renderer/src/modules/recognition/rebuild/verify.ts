import { formatMm } from "#foundation/basics/text/format-mm.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { BodyComparison } from "#kernel/protocol/measuring.ts";

import { partnerFinder } from "../geometry/by-position.ts";
import { sumOf } from "../geometry/numbers.ts";

const MOST_DIFFERENCE_MM3 = 0.001;
const FARTHEST_MM = 0.01;
/** How far the surfaces of a file may be off everywhere, which two volumes then differ by. */
const SURFACE_NOISE_MM = 2e-5;

const isSameVolume = (a: number, b: number, { faces }: ResultBody): boolean =>
  Math.abs(a - b) <= MOST_DIFFERENCE_MM3 + SURFACE_NOISE_MM * sumOf(faces, ({ area }) => area);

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

/** Faces that a file splits are one in the rebuild, so a later step may quietly take another face than before. */
export function laterStepReason(
  before: EvaluationResult,
  after: EvaluationResult,
  features: readonly FeatureRecord[],
): string | null {
  const failed = Object.keys(after.errors).find((id) => !(id in before.errors));
  if (failed !== undefined) {
    return `"${features.find(({ id }) => id === failed)?.name ?? failed}" fails with the rebuilt body: ${after.errors[failed]}`;
  }
  const isKept = (body: ResultBody): boolean =>
    isSameVolume(body.volume, findBody(after, body.id)?.volume ?? NaN, body);
  const isSame = before.bodies.length === after.bodies.length && before.bodies.every(isKept);
  return isSame ? null : "A later step gives another result with the rebuilt body";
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
