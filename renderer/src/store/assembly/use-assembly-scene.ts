import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { currentAssemblyScene } from "./current-scene.ts";

/** Renders a component again with every new scene; a pose makes none. */
export function useAssemblyScene(): AssemblyScene {
  useSelected(itemsStore, () => currentAssemblyScene());
  return useSelected(documentStore, () => currentAssemblyScene());
}
