/*
 * Describes the snap-fit arm with its hook. The arm rises along the normal, and its handles follow
 * length, thickness, hook height and width; the two angles have fields only.
 */
import { numberField, type PartKind } from "../part-kind.ts";

import { MATERIAL_CHOICE } from "./material-choice.ts";

export const snapFitPart: PartKind = {
  defaults: {
    length: 15,
    thickness: 2,
    width: 6,
    undercut: 1,
    insertionAngle: 30,
    retentionAngle: 90,
    material: "petg",
  },
  toolLabel: () => "Snap-Fit",
  namePrefix: () => "Snap-Fit",
  onFace: "join",
  choices: () => [MATERIAL_CHOICE],
  handles(value) {
    const [length, thickness] = [value("length"), value("thickness")];
    // The arrow starts at the arm's end, in the middle of its thickness: [1, 0, 15] with the
    // defaults. The hook's chip moves out with thickness and undercut, to 2 + 1 + 5 = 8.
    return [
      { key: "length", label: "Arm length", prefix: "L", at: [thickness / 2, 0, length], along: "n", min: 2 },
      { key: "thickness", label: "Arm thickness", prefix: "h", at: [-6, 0, length / 2], min: 0.4 },
      {
        key: "undercut",
        label: "Hook height",
        prefix: "y",
        at: [thickness + value("undercut") + 5, 0, length],
        min: 0.1,
      },
      { key: "width", label: "Arm width", prefix: "b", at: [0, value("width") / 2 + 5, length / 2], min: 0.5 },
    ];
  },
  arcRadius: (value) => value("thickness") + 6,
  fields: () => [
    MATERIAL_CHOICE,
    numberField("length", "Arm length"),
    numberField("thickness", "Thickness"),
    numberField("width", "Width"),
    numberField("undercut", "Hook height"),
    numberField("insertionAngle", "Lead-in", "°"),
    numberField("retentionAngle", "Retention", "°"),
  ],
};
