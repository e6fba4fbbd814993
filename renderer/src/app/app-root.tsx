/*
 * Lays out the whole window below the title bar and decides which parts exist in the current
 * state. The hooks run first: they bind the keys, take up requests to the window and gather the
 * chrome state, from which the zones, columns and panels below get their props. State that the
 * style sheet may need is written as data attributes on the main element. Some parts are mounted
 * only under a condition, while the home screen, the dialogs and the keypad are always in the tree
 * and get no props from here.
 */
import { useLayoutEffect, type ReactNode } from "react";

import { BottomChrome } from "#interface/shell-ui/bottom/bottom-chrome.tsx";
import { useBottomLayout } from "#interface/shell-ui/bottom/use-bottom-layout.ts";
import { SelectionCommandsMenu } from "#interface/shell-ui/context-menu/selection-commands-menu.tsx";
import { AsideColumn } from "#interface/shell-ui/frame/aside-column.tsx";
import { ModulePanels } from "#interface/shell-ui/frame/module-panels.tsx";
import { useChrome } from "#interface/shell-ui/frame/use-chrome.ts";
import { Zone } from "#interface/shell-ui/frame/zone.tsx";
import { HomeScreen } from "#interface/shell-ui/home/home-screen.tsx";
import { KernelActivityIsland } from "#interface/shell-ui/kernel-activity/kernel-activity-island.tsx";
import { bindGlobalKeys } from "#interface/shell-ui/keyboard/global-keys.ts";
import { NumberKeypad } from "#interface/shell-ui/keypad/number-keypad.tsx";
import { AgentLockBar } from "#interface/shell-ui/notices/agent-lock-bar.tsx";
import { NoticeHost } from "#interface/shell-ui/notices/notice-host.tsx";
import { RecoveryDialog } from "#interface/shell-ui/recovery-dialog.tsx";
import { CommandSearchDialog } from "#interface/shell-ui/search/command-search-dialog.tsx";
import { SettingsDialog } from "#interface/shell-ui/settings/settings-dialog.tsx";
import { ShortcutOverlay } from "#interface/shell-ui/shortcuts/shortcut-overlay.tsx";
import { ProjectSidebar } from "#interface/shell-ui/sidebar/project-sidebar.tsx";
import { ActiveToolCard } from "#interface/shell-ui/tools/active-tool-card.tsx";
import { ToolsColumn } from "#interface/shell-ui/tools/tools-column.tsx";
import { AboutDialog } from "#interface/shell-ui/top-bar/about-dialog.tsx";
import { TopBar } from "#interface/shell-ui/top-bar/top-bar.tsx";
import { uiStore } from "#interface/shell-ui/ui-store.ts";
import { UnsavedChangesDialog } from "#interface/shell-ui/unsaved-changes-dialog.tsx";
import { ViewControls } from "#interface/shell-ui/view-controls/view-controls.tsx";
import { useLeaveReplacedWorkspaceModes } from "#interface/ui-modules/workspace-modes.ts";
import { ModelViewport } from "#interface/viewport/model-viewport.tsx";
import type { ViewMenuRequest } from "#interface/viewport/view-session.ts";
import { regionVisible } from "#store/commands/chrome-regions.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { useFirstPaint } from "./first-paint.ts";
import { useWindowRequests } from "./window-requests.ts";

import "./app-root.css";

/**
 * Takes the position in client coordinates, as the event gives it, and puts it in the UI store. It
 * lives outside the component, so the viewport gets the same function at each render.
 */
const openSelectionMenu = ({ clientX: x, clientY: y }: ViewMenuRequest): void =>
  uiStore.getState().setSelectionMenu({ x, y });

/** Runs once all panels that were left open have scrolled themselves into sight. */
const startAtTop = (dock: HTMLElement | null): void => dock?.scrollTo(0, 0);

/** The window below its title bar. Each part finds its place by its `data-chrome`, in the style sheet beside this. */
export function AppRoot(): ReactNode {
  // A layout effect runs before the browser paints, so the keys work from the first visible frame.
  // The empty list binds them once per mount, and what the call returns serves as the cleanup.
  useLayoutEffect(() => bindGlobalKeys(), []);
  useWindowRequests();
  // Until this is true the viewport's layer is rendered empty, while the panels around it are
  // there already.
  const isShown = useFirstPaint();
  // One object feeds most of the layout. Its `phone` is null when the view controls are to be
  // shown; "portrait" makes the sidebar close after a pick. Its `lease` also keys the agent's lock
  // bar, so a new lease mounts a fresh bar without the state of the former one.
  const chrome = useChrome();
  // `mode` can be missing, hence the optional access below: the sidebar then marks nothing as
  // active and there is no aside column. In the "home" state the dock stays mounted but inert, so
  // its panels can't be focused or clicked under the home screen.
  const { ui, mode, labels } = chrome;
  useLeaveReplacedWorkspaceModes(chrome.toolActive);
  // Ends up as an attribute of the main element; nothing else here depends on it.
  const kernelStatus = useSelected(documentStore, (state) => state.kernelStatus);
  // Has two uses: `layout` goes to the bottom chrome and `attributes` to the main element. They
  // are spread last there, so one with the same name as an attribute before it would win.
  const bottom = useBottomLayout(chrome);
  return (
    <main
      className="kor-app"
      data-chrome-state={ui.state}
      data-kor-labels={labels ? "on" : "off"}
      data-kernel-status={kernelStatus}
      {...bottom.attributes}
    >
      <div data-viewport-layer="">{isShown && <ModelViewport onContextMenu={openSelectionMenu} />}</div>

      <Zone region="app" ui={ui}>
        <TopBar chrome={chrome} />
      </Zone>

      {chrome.phone === null && (
        <Zone region="view" ui={ui}>
          <ViewControls labels={labels} />
        </Zone>
      )}

      <Zone region="project" ui={ui}>
        <ProjectSidebar
          active={mode?.workspace ? mode.id : null}
          labels={labels}
          closeOnPick={chrome.phone === "portrait"}
        />
      </Zone>

      <Zone region="tools" ui={ui}>
        <ToolsColumn chrome={chrome} />
      </Zone>

      {mode?.aside && regionVisible("aside", ui) && (
        <AsideColumn>
          <mode.aside labels={labels} />
        </AsideColumn>
      )}

      {/* It stays under Home, so that its panels keep their state. */}
      {(regionVisible("dock", ui) || ui.state === "home") && (
        <div ref={startAtTop} data-chrome="dock" data-doc-locked={ui.lock ?? undefined} inert={ui.state === "home"}>
          <ModulePanels slot="rightStack" />
        </div>
      )}

      <Zone region="card" ui={ui}>
        <ActiveToolCard />
      </Zone>

      <ModulePanels slot="overlay" />

      <BottomChrome chrome={chrome} layout={bottom.layout} />

      {/* Messages, stacked above the bottom row */}
      <div data-chrome="notices">
        {ui.state === "agent" && chrome.lease && <AgentLockBar key={chrome.lease.id} lease={chrome.lease} />}
        <KernelActivityIsland />
        <ModulePanels slot="notices" />
        <NoticeHost />
      </div>

      <HomeScreen />

      {/* Dialogs, menus and the keypad */}
      <CommandSearchDialog />
      <SelectionCommandsMenu />
      <ShortcutOverlay />
      <SettingsDialog />
      <AboutDialog />
      <UnsavedChangesDialog />
      <RecoveryDialog />
      <NumberKeypad />
    </main>
  );
}
