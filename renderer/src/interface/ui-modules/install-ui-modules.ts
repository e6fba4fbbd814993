/*
 * Spreads the contents of UI modules over the registries that the interface and the viewport read
 * from. Each module passes once through `install`, which hands every list it declares to the
 * matching register function and then runs the module's own hook. Modules are taken in the order
 * given, which matters for icons, where a later one replaces an earlier one of the same key.
 */
import { registerDatumProvider } from "#view/extensions/datum-providers.ts";
import { registerViewportClick } from "#view/extensions/viewport-clicks.ts";
import { registerViewportMode } from "#view/extensions/viewport-modes.ts";
import { registerViewportOverlay } from "#view/extensions/viewport-overlays.ts";
import { registerViewportTool } from "#view/extensions/viewport-tools.ts";

import { registerFolderBadge } from "./folder-badges.ts";
import { registerHistoryCard } from "./history-cards.ts";
import { registerCommandIcons, registerFeatureIcons } from "./icons.ts";
import { registerItemRowPart } from "./item-row-parts.ts";
import { registerModeButton } from "./mode-buttons.ts";
import { registerViewportDomOverlay } from "./page-overlays.ts";
import { registerPanel } from "./panels.ts";
import { registerToolPanel } from "./tool-panels.ts";
import type { UiModule } from "./ui-module.ts";
import { registerWorkspaceMode } from "./workspace-modes.ts";

/**
 * Keeps ids and not objects, so two different modules with the same id count as one and the second
 * is ignored.
 */
const installed = new Set<string>();

/** Fills the window's registries before anything is drawn; a module that is there already is left alone. */
export function installUiModules(modules: readonly UiModule[]): void {
  for (const module of modules) {
    if (installed.has(module.id)) continue;
    // Recorded before the work starts, so a hook that calls `installUiModules` with its own module
    // again doesn't recurse.
    installed.add(module.id);
    install(module);
  }
}

/**
 * Every part of a module is optional, and a missing one counts as empty. An error from a register
 * function, such as that for a second History card of one kind, isn't caught here and ends the
 * whole call.
 */
function install(module: UiModule): void {
  for (const panel of module.panels ?? []) registerPanel(panel);
  for (const button of module.modeButtons ?? []) registerModeButton(button);
  for (const mode of module.workspaceModes ?? []) registerWorkspaceMode(mode);
  for (const card of module.historyCards ?? []) registerHistoryCard(card);
  for (const panel of module.toolPanels ?? []) registerToolPanel(panel);
  for (const overlay of module.viewportOverlays ?? []) registerViewportOverlay(overlay);
  for (const tool of module.viewportTools ?? []) registerViewportTool(tool);
  for (const overlay of module.viewportDomOverlays ?? []) registerViewportDomOverlay(overlay);
  for (const mode of module.viewportModes ?? []) registerViewportMode(mode);
  for (const click of module.viewportClicks ?? []) registerViewportClick(click);
  for (const provider of module.viewportDatums ?? []) registerDatumProvider(provider);
  registerFeatureIcons(module.featureIcons ?? {});
  registerCommandIcons(module.commandIcons ?? {});
  for (const badge of module.itemsFolderBadges ?? []) registerFolderBadge(badge);
  for (const part of module.itemRowParts ?? []) registerItemRowPart(part);
  // Runs last, so the hook can rely on the module's own entries being registered.
  module.install?.();
}
