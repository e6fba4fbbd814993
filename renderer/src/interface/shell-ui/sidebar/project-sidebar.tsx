/*
 * Renders the list of workspaces, with Modelling first and the registered modes after it, and
 * switches to the one picked. The caller decides which is active, whether names are shown and
 * whether a pick closes the sidebar; hiding it goes through the stored preference, not through
 * state kept here.
 */
import Box from "lucide-react/icons/box";
import PanelLeftClose from "lucide-react/icons/panel-left-close";
import type { ReactNode } from "react";

import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { listWorkspaceModes, switchWorkspace } from "#interface/ui-modules/workspace-modes.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { SIDEBAR_TOGGLE_SHORTCUT, toggleProjectSidebar } from "./toggle-sidebar.ts";

import "./project-sidebar.css";

interface ProjectSidebarProps {
  /** The workspace; null is Modelling. */
  readonly active: string | null;
  /**
   * Without labels only the icons remain, and the name moves into the tooltip.
   */
  readonly labels: boolean;
  readonly closeOnPick: boolean;
}

export function ProjectSidebar({ active, labels, closeOnPick }: ProjectSidebarProps): ReactNode {
  const projectName = useSelected(documentStore, (state) => state.projectName);
  // In lower case it follows the colon of "Modelling: …" in the tooltip; with labels it stands as
  // a sentence of its own.
  const modelling = labels ? "Sketch, model, check and print" : "sketch, model, check and print";
  // Modelling is put in front by hand, with null as its id, so it passes through the same
  // rendering and the same pick as the modes.
  const workspaces = [
    { id: null, workspace: { label: "Modelling", icon: Box, description: modelling } },
    ...listWorkspaceModes(),
  ];
  // The explicit false hides the sidebar whatever its state; without an argument the call would
  // toggle it.
  const pick = (id: string | null): void => {
    switchWorkspace(id, active);
    if (closeOnPick) toggleProjectSidebar(false);
  };
  // The active entry is found by id, and null equals null for Modelling. The undefined leaves the
  // data attribute out altogether, where false would be written as text and still match a selector
  // for its presence.
  return (
    <nav className="kor-sidebar" aria-label="Project sidebar" data-chrome="project-sidebar" data-tooltip-side="right">
      <div className="kor-sidebar-header">
        {labels && <span className={rightStackClasses.rowName}>{projectName}</span>}
        <IconButton
          icon={PanelLeftClose}
          label="Hide project sidebar"
          tip={`Hide the project sidebar (${SIDEBAR_TOGGLE_SHORTCUT})`}
          onClick={() => toggleProjectSidebar(false)}
        />
      </div>
      {workspaces.map(({ id, workspace: { label, icon: Glyph, description } }) => (
        <Tooltip key={id ?? ""} content={labels ? description : `${label}: ${description}`} contents>
          <button
            type="button"
            className={rightStackClasses.row}
            aria-label={label}
            aria-current={id === active ? "page" : undefined}
            data-selected={id === active || undefined}
            onClick={() => pick(id)}
          >
            <Glyph size={18} />
            {labels && <span className={rightStackClasses.rowName}>{label}</span>}
          </button>
        </Tooltip>
      ))}
    </nav>
  );
}
