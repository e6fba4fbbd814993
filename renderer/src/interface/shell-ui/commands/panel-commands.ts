/*
 * Defines the commands that show or hide parts of the window. The parameters panel is kept in the
 * document store and the project sidebar in the preferences, so each command reads and switches
 * its own source. Settings and the shortcut list are only opened here, through the UI store.
 */
import { ENABLED, type Command } from "#store/commands/command.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { SIDEBAR_TOGGLE_SHORTCUT, toggleProjectSidebar } from "../sidebar/toggle-sidebar.ts";
import { uiStore } from "../ui-store.ts";

/**
 * Functions and not constants, as the labels need the value at the time they are read.
 */
const areParametersShown = (): boolean => documentStore.getState().panels.parameters;
const isSidebarShown = (): boolean => preferencesStore.getState().projectSidebar;

/** Commands that open and close parts of the window. */
export const PANEL_COMMANDS: readonly Command[] = [
  {
    id: "view.parameters",
    // A getter keeps the name in step with the panel: it offers to hide only what is open.
    get label() {
      return areParametersShown() ? "Hide parameters" : "Parameters";
    },
    group: "view",
    separatorBefore: true,
    shortcut: "Ctrl+Alt+P",
    panel: "parameters",
    adaptive: false,
    keywords: ["variables", "expressions", "wall", "redov3e"],
    // Always enabled; it counts as recommended while the panel is open.
    availability: ({ panels }) => ({ enabled: true, recommended: panels.parameters }),
    run: (state) => state.togglePanel("parameters"),
  },
  {
    id: "view.projectSidebar",
    // Read on each access, so after a toggle the label names the opposite action.
    get label() {
      return isSidebarShown() ? "Hide project sidebar" : "Project sidebar";
    },
    group: "view",
    shortcut: SIDEBAR_TOGGLE_SHORTCUT,
    adaptive: false,
    keywords: [
      "workspace",
      "workspaces",
      "modelling",
      "modeling",
      "visualization",
      "sidebar",
      "project",
      "switch",
      "redov3e",
    ],
    // Takes no document state, since the sidebar's visibility is a preference.
    availability: () => ({ enabled: true, recommended: isSidebarShown() }),
    run: () => toggleProjectSidebar(),
  },
  {
    id: "view.settings",
    label: "Settings…",
    group: "view",
    shortcut: "Ctrl+,",
    adaptive: false,
    keywords: ["preferences", "options", "units", "theme", "navigation", "hotkeys"],
    availability: () => ENABLED,
    // Sets the dialog open and never toggles it, so running the command again leaves it open.
    run: () => uiStore.getState().setSettingsOpen(true),
  },
  {
    id: "view.shortcuts",
    label: "Keyboard shortcuts",
    group: "view",
    shortcut: "?",
    adaptive: false,
    keywords: ["help", "hotkeys", "cheat sheet", "keys"],
    availability: () => ENABLED,
    run: () => uiStore.getState().setShortcutOverlay(true),
  },
];
