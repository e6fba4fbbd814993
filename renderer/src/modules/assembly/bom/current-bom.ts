/*
 * Makes the parts list for the present state of a document. The bodies get their names and
 * provenance first, and steps behind the rollback bar are left out, so they give no material and
 * no screw.
 */
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import { withProvenance } from "#foundation/model/provenance/body-credits.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { itemsStore } from "#store/items-store.ts";

import { buildBom, type BomRow } from "./bom-rows.ts";

export function currentBom(state: DocumentState): readonly BomRow[] {
  const bodies = withProvenance(withItemNames(state.evaluation.bodies, itemsStore.getState()), state);
  return buildBom(currentAssemblyScene(state), bodies, activeFeatures(state.features, state.rollbackBefore));
}
