/*
 * Collects the materials that a project's features refer to, each one once and in the order of
 * first use.
 */
import { bodyMaterialIds } from "#foundation/model/appearance/body-appearance.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { isAppearanceStep } from "#foundation/model/feature-kinds/document/appearance.ts";
import { getMaterial } from "#foundation/model/materials/find-material.ts";
import type { Material } from "#foundation/model/materials/material.ts";

/** Those of bodies, then those of faces, also of suppressed steps. */
export function usedMaterials(features: readonly FeatureRecord[]): readonly Material[] {
  // A step without faces counts as an empty list.
  const onFaces = features.filter(isAppearanceStep).flatMap(({ faces = [] }) => faces.map(({ material }) => material));
  // The set drops repeats but keeps the order; an id that getMaterial does not find is left out.
  return [...new Set([...bodyMaterialIds(features).values(), ...onFaces])].flatMap((id) => getMaterial(id) ?? []);
}
