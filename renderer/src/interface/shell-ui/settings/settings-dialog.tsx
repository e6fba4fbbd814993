/*
 * Puts the settings sections into one modal dialog, which is open while `settingsOpen` in the UI
 * store is true. Each section reads and writes the preferences store by itself, so the dialog
 * passes them no values and collects none. Its own part is the frame: opening and closing, where
 * the focus starts, and the reset. The sections for keyboard, checks and selection are small
 * enough to be written here.
 */
import { useRef, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { FormSection } from "#interface/kit/fields/form.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { ShortcutEditor } from "../shortcuts/shortcut-editor.tsx";
import { uiStore } from "../ui-store.ts";

import { AppearanceSettings, GridSettings, RenderingSettings } from "./appearance-settings.tsx";
import { NavigationSettings } from "./navigation-settings.tsx";
import { ChoiceRow, setPreference, SettingsRow, SwitchRow, usePreference } from "./settings-row.tsx";
import { TouchSettings } from "./touch-settings.tsx";

import "./settings-dialog.css";

/**
 * Clears the flag and nothing else, as there are no pending changes to save or drop. The Done
 * button and the modal's `onClose` both come here.
 */
const close = (): void => uiStore.getState().setSettingsOpen(false);

/** The preferences of this device. Every change holds at once, so there is nothing to apply or cancel. */
export function SettingsDialog(): ReactNode {
  // The component stays mounted by its parent and hands this flag to `ModalDialog`, instead of
  // rendering nothing when closed.
  const isOpen = useSelected(uiStore, (state) => state.settingsOpen);
  // On the footer's first button, a stray Enter would reset everything.
  const done = useRef<HTMLButtonElement>(null);
  // The reset acts on the store at once, without a question, and leaves the dialog open, so the
  // rows show the defaults right away. It comes first in the footer, which is why `done` is passed
  // as the initial focus.
  return (
    <ModalDialog
      wide
      open={isOpen}
      title="Settings"
      className="kor-settings"
      initialFocusRef={done}
      onClose={close}
      actions={
        <>
          <Button variant="quiet" onClick={() => preferencesStore.getState().resetPreferences()}>
            Reset to defaults
          </Button>
          <Button ref={done} variant="primary" onClick={close}>
            Done
          </Button>
        </>
      }
    >
      <AppearanceSettings />
      <GridSettings />
      <RenderingSettings />
      <NavigationSettings />
      <TouchSettings />
      <FormSection title="Keyboard">
        <SwitchRow
          preference="singleKeyHotkeys"
          label="Single-key hotkeys"
          hint="E extrudes, F fillets, … ; X or Ctrl+F searches"
          offHint="Typing a letter starts the command search"
        />
        <ShortcutEditor />
      </FormSection>
      <CheckSettings />
      <FormSection title="Selection">
        <SwitchRow
          preference="selectionExtension"
          label="Selection extension"
          hint="Every click adds to the selection; Esc or empty space clears it"
          offHint="Shift+click adds to the selection"
        />
      </FormSection>
    </ModalDialog>
  );
}

/**
 * Finding types are hidden elsewhere, with “Don’t show this type”; here they can just be counted
 * and all brought back. Storing an empty list makes the count 0, which in turn disables the button
 * and changes the hint.
 */
function CheckSettings(): ReactNode {
  const hidden = usePreference("hiddenPrintFindings").length;
  // Gives "1 type" or "3 types". For 0 the hint has a sentence of its own and this text goes
  // unused.
  const types = hidden === 1 ? "1 type" : `${hidden} types`;
  return (
    <FormSection title="Checks and analysis">
      <ChoiceRow
        preference="checkStatus"
        label="Check status in the workspace"
        hint="A small badge on the Checks toggle when the document has checks; agents always get full results"
        choices={[
          { value: "badge", label: "Badge" },
          { value: "off", label: "Off" },
        ]}
      />
      <SettingsRow
        label="Hidden Printability findings"
        hint={hidden === 0 ? "No finding type is hidden" : `${types} hidden with “Don’t show this type”`}
      >
        <Button size="small" disabled={hidden === 0} onClick={() => setPreference("hiddenPrintFindings", [])}>
          Show all again
        </Button>
      </SettingsRow>
    </FormSection>
  );
}
