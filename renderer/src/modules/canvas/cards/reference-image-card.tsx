/*
 * Builds the history card of a reference image: where it lies, its size, centre, rotation and
 * opacity, and a button that starts calibration. The rows are data whose patches edit the step, as
 * on the decal card. The button only sets the calibration in the canvas store; the calibration
 * card and the overlay take over from there.
 */
import type { ReactNode } from "react";

import { formatMm } from "#foundation/basics/text/format-mm.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ReferenceImageFeature } from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import { stepCard } from "#interface/history-cards/step-rows.tsx";
import { Button } from "#interface/kit/buttons/button.tsx";
import { historyCardClasses } from "#interface/kit/panels/panel-classes.ts";
import type { HistoryCardProps } from "#interface/ui-modules/history-cards.ts";

import { startCalibration } from "../canvas-store.ts";

import { MissingPicture } from "./missing-picture.tsx";
import { OpacitySlider } from "./opacity-slider.tsx";
import { pixelsText, rotationRow, widthRows } from "./picture-rows.ts";

function planeText({ plane }: ReferenceImageFeature, features: readonly FeatureRecord[]): string {
  switch (plane.kind) {
    case "plane":
      // An offset of 0 is left out, so an image on the ground reads just "XY plane".
      return `${plane.plane} plane${plane.offset === 0 ? "" : `, offset ${formatMm(plane.offset)} mm`}`;
    case "construction": {
      // The step keeps only the id of its plane, so the name is looked up in the current features
      // and follows a renaming. If no such step exists, a general text takes its place.
      const datum = features.find(({ id }) => id === plane.featureId);
      return datum ? `On "${datum.name}"` : "On a construction plane";
    }
    case "face":
      return "On a planar face";
  }
}

const rows = stepCard<ReferenceImageFeature>(["referenceImage"], (image, { features }) => {
  // Like a decal's offset, the centre is patched as a whole pair, with the untouched coordinate
  // carried over.
  const { center } = image;
  return [
    { note: `${planeText(image, features)} · ${pixelsText(image)}` },
    ...widthRows(image),
    { label: "Centre U", unit: "mm", value: center[0], patch: (u) => ({ center: [u, center[1]] }) },
    { label: "Centre V", unit: "mm", value: center[1], patch: (v) => ({ center: [center[0], v] }) },
    rotationRow(image),
  ];
});

export function ReferenceImageCard(props: HistoryCardProps<ReferenceImageFeature>): ReactNode {
  const { feature, state } = props;
  return (
    <>
      <MissingPicture step={feature} />
      {rows.component(props)}
      <OpacitySlider step={feature} state={state} />
      <div className={historyCardClasses.paramFull}>
        <Button size="small" onClick={() => startCalibration(feature.id)}>
          Calibrate…
        </Button>
      </div>
    </>
  );
}
