import { useMemo } from "react";

import type { SelectionKind } from "#foundation/model/selection/selection-item.ts";
import { useActiveWorkspaceMode, type WorkspaceMode } from "#interface/ui-modules/workspace-modes.ts";
import { classifyUiState, type UiState } from "#store/commands/ui-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { EditLease } from "#store/edit-lease.ts";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { referenceRepairStore } from "../repair/repair-store.ts";
import { uiStore } from "../ui-store.ts";

import { usePhoneLayout, type PhoneLayout } from "./media-query.ts";
import { useVisibleAgentLease } from "./visible-lease.ts";

/** What decides which parts of the window show, and in which form. */
export interface Chrome {
  readonly ui: UiState;
  readonly mode: WorkspaceMode | undefined;
  readonly toolActive: boolean;
  readonly lease: EditLease | null;
  readonly phone: PhoneLayout;
  /** The user wants labels beside icons, or can't hover to get them. */
  readonly labelsOn: boolean;
  /** And there is room for them. */
  readonly labels: boolean;
  readonly undoInTitle: boolean;
  /** A tool or a sketch has the window: the project sidebar is refused, and a phone's top bar is compact. */
  readonly isBusy: boolean;
}

/** For the root layout, which hands it down. A move of the pointer doesn't change it. */
export function useChrome(): Chrome {
  const homeOpen = useSelected(uiStore, (state) => state.homeOpen);
  const hasTool = useSelected(documentStore, (state) => state.activeTool !== null);
  const isRepairing = useSelected(referenceRepairStore, (state) => state.session !== null);
  const toolActive = hasTool || isRepairing;
  const selection = useSelected(documentStore, (state) => state.selection);
  const projectSidebar = useSelected(preferencesStore, (state) => state.projectSidebar);
  const labelsMode = useSelected(preferencesStore, (state) => state.labels);
  const undoPlacement = useSelected(preferencesStore, (state) => state.undoRedoPlacement);
  const tablet = useSelected(inputEnvironmentStore, (state) => state.tablet);
  const mode = useActiveWorkspaceMode();
  const lease = useVisibleAgentLease();
  const phone = usePhoneLayout();
  return useMemo(() => {
    const modeIsWorkspace = mode?.workspace !== undefined;
    const ui = classifyUiState({
      homeOpen,
      mode: mode?.id ?? null,
      modeHides: mode?.hides ?? [],
      modeIsWorkspace,
      toolActive,
      selectionCount: selection.length,
      selectionKinds: selection.map(({ kind }): SelectionKind => kind),
      projectSidebar,
      agentLock: lease?.holder ?? null,
    });
    const labelsOn = labelsMode === "always" || (labelsMode === "hover" && tablet);
    return {
      ui,
      mode,
      toolActive,
      lease,
      phone,
      labelsOn,
      labels: labelsOn && phone !== "portrait",
      undoInTitle: undoPlacement === "titleBar" && !tablet && phone === null,
      isBusy: ui.state === "tool" || (ui.state === "mode" && !modeIsWorkspace),
    };
  }, [homeOpen, toolActive, selection, projectSidebar, labelsMode, undoPlacement, tablet, mode, lease, phone]);
}
