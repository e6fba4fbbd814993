/*
 * Builds the history card of a decal: its size, its offsets on the face, rotation, projection,
 * wrapping and opacity. The rows are described as data, and each one turns an entered value into a
 * patch of the step's parameters. Around them the card adds warnings for a picture or a face that
 * can't be found, and the opacity slider, which saves in its own way.
 */
import type { ReactNode } from "react";

import type { DecalFeature } from "#foundation/model/feature-kinds/canvas/decal.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import { stepCard } from "#interface/history-cards/step-rows.tsx";
import type { HistoryCardProps } from "#interface/ui-modules/history-cards.ts";

import { decalFace } from "../placement/decal-frame.ts";

import { CardWarning, MissingPicture } from "./missing-picture.tsx";
import { OpacitySlider } from "./opacity-slider.tsx";
import { pixelsText, rotationRow, widthRows } from "./picture-rows.ts";

const rows = stepCard<DecalFeature>(["decal"], (decal) => {
  // The offset is one pair, so each offset row patches both numbers and carries the other over. A
  // patch with one number alone would lose its partner.
  const { face, offset, projection, wrap } = decal;
  const { surface } = face.signature;
  // On a cylinder the first offset runs around the axis and the second along it, so the labels
  // change with the projection while the stored pair stays the same.
  const [first, second] = projection === "cylindrical" ? ["Around", "Along axis"] : ["Offset U", "Offset V"];
  return [
    { note: `${pixelsText(decal)} on a ${surface === "plane" ? "planar" : surface} face` },
    ...widthRows(decal),
    { label: first, unit: "mm", value: offset[0], patch: (u) => ({ offset: [u, offset[1]] }) },
    { label: second, unit: "mm", value: offset[1], patch: (v) => ({ offset: [offset[0], v] }) },
    rotationRow(decal),
    stepChoice(decal, {
      label: "Projection",
      purpose: "projection",
      value: projection,
      labels: { planar: "Planar", cylindrical: "Around axis" },
      choose: (chosen) => ({ projection: chosen }),
    }),
    stepChoice(decal, {
      label: "Faces",
      purpose: "wrap",
      value: wrap ? "all" : "one",
      labels: { one: "This face", all: "Wrap over neighbours" },
      // The step stores a boolean, while the choice works with names: "all" becomes true and "one"
      // false.
      choose: (faces) => ({ wrap: faces === "all" }),
    }),
  ];
});

export function DecalCard(props: HistoryCardProps<DecalFeature>): ReactNode {
  const { feature, state } = props;
  return (
    <>
      <MissingPicture step={feature} />
      {!decalFace(feature, state.evaluation) && (
        <CardWarning>Its face is gone; the decal is not shown until its step is fixed or removed.</CardWarning>
      )}
      {rows.component(props)}
      <OpacitySlider step={feature} state={state} />
    </>
  );
}
