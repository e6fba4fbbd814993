/*
 * Gathers in one object what a module contributes to the window, such as panels, mode buttons and
 * tool panels. Everything but the id is optional, so a module lists just the kinds it has. The
 * entries describe themselves with data, callbacks and components, and `install` is the step for
 * work that relies on them being registered.
 */
import type { DatumProvider } from "#view/extensions/datum-providers.ts";
import type { ViewportClick } from "#view/extensions/viewport-clicks.ts";
import type { ViewportMode } from "#view/extensions/viewport-modes.ts";
import type { ViewportOverlay } from "#view/extensions/viewport-overlays.ts";
import type { ViewportTool } from "#view/extensions/viewport-tool.ts";

import type { ItemsFolderBadge } from "./folder-badges.ts";
import type { HistoryCardSpec } from "./history-cards.ts";
import type { Icons } from "./icons.ts";
import type { ItemRowPart } from "./item-row-parts.ts";
import type { ModeButton } from "./mode-buttons.ts";
import type { ViewportDomOverlay } from "./page-overlays.ts";
import type { PanelSpec } from "./panels.ts";
import type { ToolPanel } from "./tool-panels.ts";
import type { WorkspaceMode } from "./workspace-modes.ts";

/** What a module adds to the window; the part of it that needs no window is the `CoreModule` with the same id. */
export interface UiModule {
  readonly id: string;
  /**
   * `hasPanel` looks these up by id: a command that names a panel is offered only once that panel
   * is registered.
   */
  readonly panels?: readonly PanelSpec[];
  readonly modeButtons?: readonly ModeButton[];
  readonly workspaceModes?: readonly WorkspaceMode[];
  readonly historyCards?: readonly HistoryCardSpec[];
  /**
   * Their registry is keyed by the tool's `kind`, so a card is found by that and not by the
   * module's id.
   */
  readonly toolPanels?: readonly ToolPanel[];
  readonly viewportOverlays?: readonly ViewportOverlay[];
  readonly viewportTools?: readonly ViewportTool[];
  readonly viewportDomOverlays?: readonly ViewportDomOverlay[];
  readonly viewportModes?: readonly ViewportMode[];
  readonly viewportClicks?: readonly ViewportClick[];
  readonly viewportDatums?: readonly DatumProvider[];
  readonly featureIcons?: Icons;
  readonly commandIcons?: Icons;
  readonly itemsFolderBadges?: readonly ItemsFolderBadge[];
  readonly itemRowParts?: readonly ItemRowPart[];
  /** Runs once its own entries and those of earlier modules are registered. */
  readonly install?: () => void;
}
