/*
 * Draws the controls at the bottom of the window: undo, redo and panel buttons in one cluster, the
 * status, and either the view options of a phone or the modes. The chrome value decides which of
 * them appear, and the layout is handed on to the buttons. The left cluster reads open panels and
 * failing steps from the document store itself, and its buttons write back through togglePanel.
 */
import type { ReactNode } from "react";

import {
  ChromeButton,
  ChromeGroup,
  ChromeSeparator,
  type ChromeLayout,
} from "#interface/kit/buttons/chrome-button.tsx";
import { regionLocked, regionVisible } from "#store/commands/chrome-regions.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import type { Chrome } from "../frame/use-chrome.ts";
import { StatusRow } from "../status/status-row.tsx";
import { PhoneViewOptions } from "../view-controls/phone-view-options.tsx";

import { hasModes, ModesCluster } from "./modes-cluster.tsx";
import { panelToggles } from "./toggles.ts";
import { UndoRedoButtons } from "./undo-redo-buttons.tsx";

interface BottomChromeProps {
  readonly chrome: Chrome;
  readonly layout: ChromeLayout;
}

/** A cluster in each bottom corner, and the status between them. */
export function BottomChrome({ chrome, layout }: BottomChromeProps): ReactNode {
  const { ui, phone } = chrome;
  // The key on PhoneViewOptions mounts it anew whenever ui.state changes, so no local state of it
  // is carried over.
  return (
    <>
      <BottomLeftCluster chrome={chrome} layout={layout} />
      <StatusRow ui={ui} />
      {phone !== null && regionVisible("view", ui) && <PhoneViewOptions key={ui.state} ui={ui} />}
      {phone === null && hasModes(ui) && (
        <ChromeGroup aria-label="Modes" data-chrome="bottom-right" data-tooltip-side="top">
          <ModesCluster ui={ui} layout={layout} />
        </ChromeGroup>
      )}
    </>
  );
}

function BottomLeftCluster({ chrome: { ui, undoInTitle }, layout }: BottomChromeProps): ReactNode {
  // Says for each panel id whether its button is pressed.
  const open = useSelected(documentStore, (state) => state.panels);
  // A step that fails may take the whole model with it, and only the History tells why.
  const hasFailures = useSelected(documentStore, ({ evaluation }) => Object.keys(evaluation.errors).length > 0);
  // With undoInTitle the undo buttons are left out here, even where the history region is visible.
  const history = !undoInTitle && regionVisible("history", ui);
  const panels = regionVisible("panels", ui);
  // Without this an empty group would be drawn.
  if (!history && !panels) return null;
  // A locked history stays in view but is inert, so it takes neither clicks nor focus; the panel
  // buttons beside it go on working.
  const isLocked = regionLocked("history", ui);
  return (
    <ChromeGroup data-chrome="bottom-left" data-tooltip-side="top">
      {history && (
        <div
          role="group"
          aria-label="Undo and redo"
          inert={isLocked}
          data-locked-zone={isLocked ? "history" : undefined}
        >
          <UndoRedoButtons layout={layout} />
        </div>
      )}
      {history && panels && <ChromeSeparator />}
      {panels && (
        <div role="group" aria-label="Panels">
          {panelToggles().map(({ id, label, shortcut, icon: Icon }) => (
            <ChromeButton
              key={id}
              icon={<Icon size={18} />}
              label={label}
              aria-label={`Toggle ${id} panel`}
              tip={`${label} (${shortcut})`}
              layout={layout}
              pressed={open[id]}
              {...(id === "history" && hasFailures && { dot: "error", "aria-description": "A step fails" })}
              onClick={() => documentStore.getState().togglePanel(id)}
            />
          ))}
        </div>
      )}
    </ChromeGroup>
  );
}
