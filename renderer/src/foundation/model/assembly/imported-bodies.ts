/*
 * Tells which bodies stem from import steps, first by the step that created them and then by
 * following the copies that later steps make.
 */
import { getFeatureKind } from "../document/feature-kinds.ts";
import type { FeatureRecord } from "../document/project-document.ts";

/** The ids of the bodies that came from files, and of their copies. */
export function importedBodies(
  bodies: readonly { readonly id: string; readonly createdBy: string }[],
  features: readonly FeatureRecord[],
): ReadonlySet<string> {
  const imports = new Set(features.filter(({ kind }) => kind === "importStep").map(({ id }) => id));
  const imported = new Set(bodies.filter(({ createdBy }) => imports.has(createdBy)).map(({ id }) => id));
  // The set grows during the walk, so a copy of a copy is found too if the steps stand in the
  // order in which they were made.
  for (const step of imported.size > 0 ? features : []) {
    const { ids = [], copyIds } = getFeatureKind(step.kind)?.bodyList?.(step) ?? {};
    for (const [place, id] of ids.entries()) {
      if (copyIds && imported.has(id)) for (const copyId of copyIds(id, place)) imported.add(copyId);
    }
  }
  return imported;
}
