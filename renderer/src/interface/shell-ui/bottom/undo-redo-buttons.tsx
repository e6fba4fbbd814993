/*
 * Draws the Undo and Redo buttons, each with a tip that fits the way the program is being used.
 * Both go through one component that picks its texts by direction and reads the refusal, the kind
 * of device and the shortcut from three stores.
 */
import Redo2 from "lucide-react/icons/redo-2";
import Undo2 from "lucide-react/icons/undo-2";
import type { ReactNode } from "react";

import { ChromeButton, type ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import { undoRedoAvailability } from "#store/commands/command-availability.ts";
import { findCommand } from "#store/commands/command-registry.ts";
import { documentStore } from "#store/document/document-store.ts";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

/**
 * The keys double as the names of the document store's methods and as the endings of the command
 * ids, so they can't be renamed on their own.
 */
const DIRECTIONS = {
  undo: { label: "Undo", gesture: "two-finger tap", icon: <Undo2 size={18} /> },
  redo: { label: "Redo", gesture: "three-finger tap", icon: <Redo2 size={18} /> },
} as const;

interface UndoRedoProps {
  readonly layout: ChromeLayout;
}

function HistoryButton({ direction, layout }: UndoRedoProps & { readonly direction: "undo" | "redo" }): ReactNode {
  // Undefined means the step can be taken. Any text disables the button and becomes its tip.
  const refusal = useSelected(documentStore, (state) => undoRedoAvailability(state, direction).reason);
  const tablet = useSelected(inputEnvironmentStore, (state) => state.tablet);
  const shortcut = useSelected(preferencesStore, () => findCommand(`edit.${direction}`)?.shortcut);
  const { label, gesture, icon } = DIRECTIONS[direction];
  // With a shortcut of Ctrl+Z the tip reads "Undo (Ctrl+Z)", on a tablet "Undo (two-finger tap)".
  // Without a registered shortcut it is the plain label.
  const way = tablet ? gesture : shortcut;
  return (
    <ChromeButton
      icon={icon}
      label={label}
      layout={layout}
      disabled={refusal !== undefined}
      tip={refusal ?? (way ? `${label} (${way})` : label)}
      onClick={() => documentStore.getState()[direction]()}
    />
  );
}

export const UndoRedoButtons = ({ layout }: UndoRedoProps): ReactNode => (
  <>
    <HistoryButton direction="undo" layout={layout} />
    <HistoryButton direction="redo" layout={layout} />
  </>
);
