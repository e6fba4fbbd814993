import type { ViewportTool } from "#view/extensions/viewport-tool.ts";

import type { ViewportDomOverlay } from "../viewport/page-overlays.ts";

import type { HistoryCardSpec } from "./history-cards.ts";
import type { Icons } from "./icons.ts";

/** What a module adds to the window; the part of it that needs no window is the `CoreModule` with the same id. */
export interface UiModule {
  readonly id: string;
  readonly historyCards?: readonly HistoryCardSpec[];
  readonly viewportTools?: readonly ViewportTool[];
  readonly viewportDomOverlays?: readonly ViewportDomOverlay[];
  readonly featureIcons?: Icons;
  readonly commandIcons?: Icons;
}
