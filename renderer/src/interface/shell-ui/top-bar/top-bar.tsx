/*
 * Lays out the window's top row: brand, sidebar toggle, project name, menus, search and optional
 * undo buttons, or just the compact app menu. The chrome value passed in decides between the two
 * forms and whether the sidebar is blocked. Both forms share the same search opener and the same
 * blocking text, so the controls behave alike in either.
 */
import PanelLeft from "lucide-react/icons/panel-left";
import Search from "lucide-react/icons/search";
import type { ReactNode } from "react";

import { ChromeButton, ChromeSeparator, type ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { UndoRedoButtons } from "../bottom/undo-redo-buttons.tsx";
import { BrandMark } from "../brand-mark.tsx";
import type { Chrome } from "../frame/use-chrome.ts";
import { SIDEBAR_TOGGLE_SHORTCUT, toggleProjectSidebar } from "../sidebar/toggle-sidebar.ts";
import { uiStore } from "../ui-store.ts";

import { CompactAppMenu } from "./compact-app-menu.tsx";
import { MenuBar } from "./menu-bar.tsx";
import { ProjectName } from "./project-name.tsx";

import "./top-bar.css";

/**
 * Both the reason shown to the user and the sign of being blocked: where it is passed on,
 * undefined means free.
 */
const SIDEBAR_BLOCKED = "Finish the running tool or sketch first: the project sidebar shows then.";

/**
 * Reads the store when called, so one function at module level serves both forms of the bar.
 * Search opens with an empty query.
 */
const openSearch = (): void => uiStore.getState().setCommandSearch({ query: "" });

/** The window's first row. On a phone a running tool leaves only one button of it. */
export function TopBar({ chrome }: { readonly chrome: Chrome }): ReactNode {
  const { isBusy, phone, labels, undoInTitle } = chrome;
  // A busy desktop, where phone is null, keeps the full row and merely has its sidebar button
  // disabled; a phone that isn't busy keeps it as well.
  const isCompact = isBusy && phone !== null;
  const layout = labels ? "row" : "icon";
  // Being busy blocks the sidebar in both forms of the bar, whatever the device.
  const sidebarBlocked = isBusy ? SIDEBAR_BLOCKED : undefined;
  return (
    <header data-chrome="top-bar" data-tooltip-side="bottom" data-compact={isCompact || undefined}>
      {isCompact ? (
        <CompactAppMenu layout={layout} sidebarBlocked={sidebarBlocked} onOpenSearch={openSearch} />
      ) : (
        <>
          <span className="kor-brand">
            <BrandMark size={16} />
            <span>Orvane:CAD Korvath</span>
          </span>
          <SidebarToggle layout={layout} blocked={sidebarBlocked} />
          <ChromeSeparator />
          <ProjectName />
          <MenuBar />
          <span className="ov-spacer" />
          <ChromeButton
            icon={<Search size={18} />}
            label="Search"
            aria-label="Open command search"
            tip="Search commands (X, Ctrl+F)"
            layout={layout}
            onClick={openSearch}
          />
          {undoInTitle && <UndoRedoButtons layout={layout} />}
        </>
      )}
    </header>
  );
}

interface SidebarToggleProps {
  readonly layout: ChromeLayout;
  /**
   * When set, it disables the button and replaces its tip.
   */
  readonly blocked: string | undefined;
}

function SidebarToggle({ layout, blocked }: SidebarToggleProps): ReactNode {
  // The stored preference isn't changed while blocked; the button just shows as not pressed, and
  // the earlier choice shows again once the block is gone.
  const isShown = useSelected(preferencesStore, (state) => state.projectSidebar) && blocked === undefined;
  // Worded for what a click will do next; while blocked, the reason takes its place in the tip.
  const purpose = isShown ? "Hide the project sidebar" : "Project sidebar: Modelling, Visualization";
  return (
    <ChromeButton
      icon={<PanelLeft size={18} />}
      label="Workspaces"
      aria-label="Project sidebar"
      tip={blocked ?? `${purpose} (${SIDEBAR_TOGGLE_SHORTCUT})`}
      layout={layout}
      pressed={isShown}
      disabled={blocked !== undefined}
      data-project-sidebar-toggle=""
      onClick={() => toggleProjectSidebar()}
    />
  );
}
