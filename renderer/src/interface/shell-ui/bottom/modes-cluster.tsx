/*
 * Draws the row of mode buttons at the bottom and tells whether there is any to draw. The built-in
 * toggles come first, with their look taken from the command state on each render, and the buttons
 * that modules list follow. Both parts draw on the same two lists that hasModes counts, so the
 * answer and the drawn buttons agree for the same UI state.
 */
import { createElement, type ReactNode } from "react";

import { ChromeButton, type ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import { commandIcon } from "#interface/ui-modules/built-in-icons.ts";
import { listModeButtons } from "#interface/ui-modules/mode-buttons.ts";
import { regionVisible } from "#store/commands/chrome-regions.ts";
import type { UiState } from "#store/commands/ui-state.ts";
import { documentStore } from "#store/document/document-store.ts";

import { useCommandState } from "../frame/use-command-state.ts";

import { modeToggles } from "./toggles.ts";

/**
 * A button without a states list shows in every state, since undefined falls back to true; an
 * empty list hides it in all of them.
 */
const moduleButtons = ({ state }: UiState) => listModeButtons().filter(({ states }) => states?.includes(state) ?? true);

export const hasModes = (ui: UiState): boolean =>
  regionVisible("modes", ui) && modeToggles().length + moduleButtons(ui).length > 0;

/** Section, Isolate and Measure, then the modes of modules. */
export function ModesCluster({ ui, layout }: { readonly ui: UiState; readonly layout: ChromeLayout }): ReactNode {
  const state = useCommandState();
  return (
    <>
      {modeToggles().map(({ id, label, tip, isOn, command }) => {
        // When the command refuses, its reason takes the place of the usual tip. A click runs the
        // command on the store's state at that moment, not on the one rendered here.
        const { enabled, reason } = command.availability(state);
        return (
          <ChromeButton
            key={id}
            icon={createElement(commandIcon(command), { size: 18 })}
            label={label}
            layout={layout}
            pressed={isOn(state)}
            disabled={!enabled}
            tip={reason ?? tip}
            onClick={() => command.run(documentStore.getState())}
          />
        );
      })}
      {moduleButtons(ui).map(({ id, component: ModuleButton }) => (
        <ModuleButton key={id} layout={layout} />
      ))}
    </>
  );
}
