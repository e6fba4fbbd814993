import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";

import { documentStore } from "../document/document-store.ts";
import { itemsStore } from "../items-store.ts";
import { useSelected } from "../use-selected.ts";

import { currentAssemblyScene } from "./current-scene.ts";

/** Renders a component again with every new scene; a pose makes none. */
export function useAssemblyScene(): AssemblyScene {
  useSelected(itemsStore, () => currentAssemblyScene());
  return useSelected(documentStore, () => currentAssemblyScene());
}
