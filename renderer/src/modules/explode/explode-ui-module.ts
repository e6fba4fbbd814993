/*
 * Declares what the exploded view adds to the interface: panels, a mode button, viewport overlays
 * and command icons. The entries are data that name components and their order within a slot; only
 * install has an effect, as it registers the source of the explosion that the scene shows.
 */
import Film from "lucide-react/icons/film";
import Images from "lucide-react/icons/images";
import ListOrdered from "lucide-react/icons/list-ordered";
import ListPlus from "lucide-react/icons/list-plus";
import Play from "lucide-react/icons/play";
import ShieldCheck from "lucide-react/icons/shield-check";
import UnfoldVertical from "lucide-react/icons/unfold-vertical";

import type { UiModule } from "#interface/ui-modules/ui-module.ts";
import { registerSceneTransformSource } from "#view/extensions/body-transforms.ts";

import { ExplodeDialogs } from "./dialogs/explode-dialogs.tsx";
import { ExplodeDock } from "./dock/explode-dock.tsx";
import { ExplodeModeButton } from "./dock/explode-mode-button.tsx";
import { isExplodePanelOpen } from "./explode-panel-slice.ts";
import { ExplodedViewPanel } from "./panel/exploded-view-panel.tsx";
import { shownExplosion } from "./playback/shown-explosion-source.ts";
import { ExplodeStepHandle } from "./step-handle/step-handle-overlay.tsx";
import { trailsOverlay } from "./trails/trails-overlay.ts";

/**
 * Only the side panel has an isOpen, which reads the flag in the document store; the dock and the
 * dialogs are listed without one. The icons are keyed by command id, so a renamed command needs
 * its key changed here too.
 */
export const explodeUiModule: UiModule = {
  id: "explode",
  panels: [
    { id: "explode", slot: "rightStack", order: 30, isOpen: isExplodePanelOpen, component: ExplodedViewPanel },
    { id: "explode.dock", slot: "overlay", order: 31, component: ExplodeDock },
    { id: "explode.dialogs", slot: "overlay", order: 32, component: ExplodeDialogs },
  ],
  modeButtons: [{ id: "explode", order: 115, label: "Explode", component: ExplodeModeButton }],
  viewportOverlays: [trailsOverlay],
  viewportDomOverlays: [{ id: "explode.stepHandle", order: 180, component: ExplodeStepHandle }],
  commandIcons: {
    "explode.views": UnfoldVertical,
    "explode.addStep": ListPlus,
    "explode.auto": UnfoldVertical,
    "explode.generateSteps": ListOrdered,
    "explode.play": Play,
    "explode.check": ShieldCheck,
    "explode.exportVideo": Film,
    "explode.exportStepImages": Images,
  },
  // Separate from the source that the core module registers: that one answers requests for a given
  // view and step, this one serves the scene.
  install: () => registerSceneTransformSource(shownExplosion),
};
