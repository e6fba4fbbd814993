/*
 * Declares what the assembly adds to the user interface: the joints panel, the tool cards,
 * viewport clicks and glyphs, folder badges and icons. Apart from `install`, it is plain data that
 * the interface reads.
 */
import type { UiModule } from "#interface/ui-modules/ui-module.ts";
import { registerSceneTransformSource } from "#view/extensions/body-transforms.ts";

import { componentFolderBadge } from "./component-folder-badge.ts";
import { jointGlyphsOverlay } from "./glyphs/joint-glyphs-overlay.ts";
import { ASSEMBLY_ICONS } from "./icons.ts";
import { isJointsPanelOpen } from "./joints-panel-slice.ts";
import { JointsPanel } from "./panel/joints-panel.tsx";
import { shownPose } from "./shown-pose.ts";
import { AssemblyToolCards } from "./tools/assembly-tool-cards.tsx";
import { jointToolClick } from "./tools/joint-picks.ts";

export const assemblyUiModule: UiModule = {
  id: "assembly",
  panels: [
    { id: "joints", slot: "rightStack", order: 20, isOpen: isJointsPanelOpen, component: JointsPanel },
    { id: "assembly.cards", slot: "overlay", order: 20, component: AssemblyToolCards },
  ],
  viewportClicks: [jointToolClick],
  viewportOverlays: [jointGlyphsOverlay],
  itemsFolderBadges: [
    {
      id: "assembly.components",
      order: 10,
      // Gets the document's state at each call, so the badge is worked out from the assembly
      // passed in and not from a stored copy.
      badge: (folderId, { assemblyDocument }) => componentFolderBadge(folderId, assemblyDocument.assembly),
    },
  ],
  featureIcons: { componentInstance: ASSEMBLY_ICONS["assembly.instance"] },
  commandIcons: ASSEMBLY_ICONS,
  // Lets the view draw bodies in the shown pose by reading their transforms from `shownPose`.
  install: () => registerSceneTransformSource(shownPose),
};
