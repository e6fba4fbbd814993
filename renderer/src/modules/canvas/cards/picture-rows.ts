/*
 * Supplies the texts and rows that the cards of images and decals have in common.
 */
import { formatLength } from "#foundation/basics/text/display-units.ts";
import { imageHeightOf, type PlacedPicture } from "#foundation/model/feature-kinds/canvas/placed-picture.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

export const pixelsText = ({ fileName, pixelWidth, pixelHeight }: PlacedPicture): string =>
  `${fileName} (${pixelWidth} × ${pixelHeight} px)`;

/**
 * Only the width can be entered. The height is a note computed from it and the pixel ratio: 4000 ×
 * 3000 pixels at a width of 100 mm give 75 mm.
 */
export const widthRows = (step: PlacedPicture): readonly StepRow[] => [
  {
    label: "Width",
    unit: "mm",
    value: step.width,
    patch: (width) => ({ width }),
    // Zero and negative widths are refused with this message.
    refuse: (width) => (width > 0 ? undefined : "Enter a width above 0."),
  },
  { note: `Height ${formatLength(imageHeightOf(step), preferencesStore.getState().units)} (follows the picture)` },
];

export const rotationRow = ({ rotation }: PlacedPicture): StepRow => ({
  label: "Rotation",
  unit: "°",
  value: rotation,
  patch: (turned) => ({ rotation: turned }),
});
