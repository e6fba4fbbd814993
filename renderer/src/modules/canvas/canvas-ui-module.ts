/*
 * Connects the canvas to the interface: the calibration card and its overlay, the history cards,
 * the opacity slider in item rows, the viewport handlers and the icons. The card and the overlay
 * never call each other; both follow the calibration in the canvas store. Installing also provides
 * the PDF reader and watches the document, to end a calibration that no longer fits it.
 */
import Picture from "lucide-react/icons/image";
import Ruler from "lucide-react/icons/ruler-dimension-line";
import Sticker from "lucide-react/icons/sticker";

import type { UiModule } from "#interface/ui-modules/ui-module.ts";
import { isToolRunning } from "#store/commands/command-availability.ts";
import { documentStore } from "#store/document/document-store.ts";

import { CalibrationCard } from "./calibration/calibration-card.tsx";
import { CalibrationOverlay } from "./calibration/calibration-overlay.tsx";
import { cancelCalibration, canvasStore } from "./canvas-store.ts";
import { DecalCard } from "./cards/decal-card.tsx";
import { ReferenceImageCard } from "./cards/reference-image-card.tsx";
import { RowOpacity } from "./cards/row-opacity.tsx";
import { setPdfReader } from "./convert/convert-picture.ts";
import { imageForToolClick, selectImageClick } from "./view/image-clicks.ts";
import { imagesOverlay } from "./view/images-overlay.ts";

export const canvasUiModule: UiModule = {
  id: "canvas",
  panels: [
    {
      id: "canvas.calibration",
      slot: "overlay",
      order: 60,
      component: CalibrationCard,
    },
  ],
  historyCards: [
    { kinds: ["referenceImage"], component: ReferenceImageCard },
    { kinds: ["decal"], component: DecalCard },
  ],
  itemRowParts: [{ id: "canvas.opacity", order: 100, place: "below", component: RowOpacity }],
  viewportOverlays: [imagesOverlay],
  viewportClicks: [selectImageClick, imageForToolClick],
  viewportDomOverlays: [{ id: "canvas.calibration", order: 60, component: CalibrationOverlay }],
  featureIcons: { referenceImage: Picture, decal: Sticker },
  commandIcons: {
    "add.image": Picture,
    "add.decal": Sticker,
    "display.decals": Sticker,
    "canvas.calibrate": Ruler,
  },
  install() {
    // The import runs inside the reader, so the PDF code is loaded when the first PDF is read and
    // not at start.
    setPdfReader(async (bytes) => (await import("./convert/pdf/pdf-first-page.ts")).pdfFirstPage(bytes));
    // A tool takes the clicks for itself, and another project may have a step of the same id.
    let wasRunning = false;
    documentStore.subscribe((state, former) => {
      const isRunning = isToolRunning(state);
      // Only the start of a tool counts, not every change while it runs. A new document generation
      // counts in any case.
      const isElsewhere = state.documentGeneration !== former.documentGeneration || (isRunning && !wasRunning);
      // Must come after the comparison above, which needs the value from the previous change.
      wasRunning = isRunning;
      if (isElsewhere && canvasStore.getState().calibration) cancelCalibration();
    });
  },
};
