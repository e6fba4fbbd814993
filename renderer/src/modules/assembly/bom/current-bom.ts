import { withItemNames } from "#foundation/model/items/items-meta.ts";
import { withProvenance } from "#foundation/model/provenance/body-credits.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

import { buildBom, type BomRow } from "./bom-rows.ts";

export function currentBom(state = documentStore.getState()): readonly BomRow[] {
  const bodies = withProvenance(withItemNames(state.evaluation.bodies, itemsStore.getState()), state);
  return buildBom(currentAssemblyScene(state), bodies, state.features);
}
