import { registerViewportTool } from "#view/extensions/viewport-tools.ts";

import { registerViewportDomOverlay } from "../viewport/page-overlays.ts";

import { registerHistoryCard } from "./history-cards.ts";
import { registerCommandIcons, registerFeatureIcons } from "./icons.ts";
import type { UiModule } from "./ui-module.ts";

const installed = new Set<string>();

/** Fills the window's registries before anything is drawn; a module that is there already is left alone. */
export function installUiModules(modules: readonly UiModule[]): void {
  for (const module of modules) {
    if (installed.has(module.id)) continue;
    installed.add(module.id);
    install(module);
  }
}

function install(module: UiModule): void {
  for (const card of module.historyCards ?? []) registerHistoryCard(card);
  for (const tool of module.viewportTools ?? []) registerViewportTool(tool);
  for (const overlay of module.viewportDomOverlays ?? []) registerViewportDomOverlay(overlay);
  registerFeatureIcons(module.featureIcons ?? {});
  registerCommandIcons(module.commandIcons ?? {});
}
