/*
 * Describes what sketching adds to the interface: an overlay and a mode for the viewport, a stack
 * of cards, a workspace mode with its two columns, and a card for the History. Whether the
 * workspace mode is active follows from the session, which the hook below watches. System fonts
 * are connected only on `install`.
 */
import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { giveWay } from "./commands/give-way.ts";
import { setSystemFontProvider } from "./fonts/installed-fonts.ts";
import { localFontProvider, type LocalFontQuery } from "./fonts/local-font-provider.ts";
import { SketchOverlayHost } from "./overlay/sketch-overlay-host.tsx";
import { sketchViewportMode } from "./overlay/sketch-viewport-mode.ts";
import { SketchConstraintsColumn } from "./panels/constraints-column.tsx";
import { SketchHistoryCard } from "./panels/history-card.tsx";
import { SketchCardStack } from "./panels/sketch-card.tsx";
import { SketchToolsColumn } from "./panels/tools-column.tsx";
import { useSession } from "./panels/use-session.ts";

declare global {
  interface Window {
    readonly queryLocalFonts?: LocalFontQuery;
  }
}

/**
 * The selector ignores what it is given, so the answer tells only whether there is a session.
 */
const useIsSketching = (): boolean => useSession(() => true) ?? false;

/** Sketch mode, and sketches in the History. */
export const sketchingUiModule: UiModule = {
  id: "sketching",
  viewportDomOverlays: [{ id: "sketch", order: 10, component: SketchOverlayHost }],
  viewportModes: [sketchViewportMode],
  panels: [{ id: "sketch", slot: "overlay", order: 10, component: SketchCardStack }],
  workspaceModes: [
    {
      id: "sketch",
      useActive: useIsSketching,
      toolColumn: SketchToolsColumn,
      aside: SketchConstraintsColumn,
      leave: () => void giveWay(),
    },
  ],
  historyCards: [{ kinds: ["sketch"], component: SketchHistoryCard }],
  install() {
    // Not every browser has this function, and a native one throws when it is called without its
    // window as `this`.
    if (window.queryLocalFonts) setSystemFontProvider(localFontProvider(window.queryLocalFonts.bind(window)));
  },
};
