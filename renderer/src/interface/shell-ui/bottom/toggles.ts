/*
 * Holds the fixed tables of panel and mode toggles and narrows them to what modules have
 * registered. Both filters ask the registries anew on each call, so a result reflects the modules
 * installed at that moment. The buttons and the width measurement use these same lists.
 */
import History from "lucide-react/icons/history";
import ListTree from "lucide-react/icons/list-tree";
import Variable from "lucide-react/icons/variable";

import { hasPanel } from "#interface/ui-modules/panels.ts";
import { findCommand } from "#store/commands/command-registry.ts";
import type { DocumentState } from "#store/document/document-state.ts";

const PANEL_TOGGLES = [
  { id: "items", label: "Items", shortcut: "Ctrl+Alt+S", icon: ListTree },
  { id: "history", label: "History", shortcut: "Ctrl+Alt+H", icon: History },
  { id: "parameters", label: "Parameters", shortcut: "Ctrl+Alt+P", icon: Variable },
] as const;

/**
 * The id is also the id under which the command is looked up, so the two must stay equal.
 */
interface ModeToggle {
  readonly id: string;
  readonly label: string;
  readonly tip: string;
  readonly isOn: (state: DocumentState) => boolean;
}

/**
 * Isolation counts as on for any value but null, so an empty list of isolated bodies still shows
 * as pressed.
 */
const MODE_TOGGLES: readonly ModeToggle[] = [
  { id: "modes.section", label: "Section", tip: "Section View", isOn: ({ viewState }) => viewState.sectionEnabled },
  { id: "modes.isolate", label: "Isolate", tip: "Isolate", isOn: ({ isolatedBodyIds }) => isolatedBodyIds !== null },
  { id: "modes.measure", label: "Measure", tip: "Measure", isOn: ({ viewState }) => viewState.measureEnabled },
];

/** Those whose panel a module has registered under the same id. */
export const panelToggles = () => PANEL_TOGGLES.filter(({ id }) => hasPanel(id));

/** Those whose command a module has registered. */
export const modeToggles = () =>
  MODE_TOGGLES.flatMap((toggle) => {
    const command = findCommand(toggle.id);
    // An empty array makes flatMap drop the toggle, so callers get entries whose command is
    // certain to exist.
    return command ? [{ ...toggle, command }] : [];
  });
