/*
 * Keeps which panels are folded as a list of ids in the preferences, and renders the title button
 * that switches one. A click goes through `setPanelCollapsed` to the store, from which
 * `usePanelCollapsed` gives the new state to the button and to whatever else reads that id.
 */
import ChevronDown from "lucide-react/icons/chevron-down";
import ChevronRight from "lucide-react/icons/chevron-right";
import type { ReactNode } from "react";

import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { Button } from "../buttons/button.tsx";
import { Tooltip } from "../layers/tooltip.tsx";

export const usePanelCollapsed = (id: string): boolean =>
  useSelected(preferencesStore, ({ collapsedPanels }) => collapsedPanels.includes(id));

export function setPanelCollapsed(id: string, collapsed: boolean): void {
  const preferences = preferencesStore.getState();
  const { collapsedPanels } = preferences;
  // Leaves the store alone if nothing would change, which also keeps an id from being listed
  // twice: folding "a" when the list already has it returns here.
  if (collapsedPanels.includes(id) === collapsed) return;
  preferences.setPreference(
    "collapsedPanels",
    collapsed ? [...collapsedPanels, id] : collapsedPanels.filter((other) => other !== id),
  );
}

/** The title of a panel, which folds it to its header. */
export function PanelFoldButton({ id, title }: { readonly id: string; readonly title: string }): ReactNode {
  const isFolded = usePanelCollapsed(id);
  return (
    <Tooltip content={isFolded ? `Unfold ${title}` : `Fold ${title} to its header`} contents>
      <Button
        variant="quiet"
        className="kor-panel-fold"
        aria-label={`${isFolded ? "Unfold" : "Fold"} ${title}`}
        aria-expanded={!isFolded}
        data-lock-free=""
        icon={isFolded ? <ChevronRight size={14} /> : <ChevronDown size={14} />}
        onClick={() => setPanelCollapsed(id, !isFolded)}
      >
        <span className="ov-truncate">{title}</span>
      </Button>
    </Tooltip>
  );
}
