/*
 * Describes the living hinge, two plates joined by a thin strip. The handles set the strip's
 * thickness and length and the overall width; the plates' own sizes are changed in the fields.
 */
import { numberField, type NumberOf, type PartKind } from "../part-kind.ts";

import { MATERIAL_CHOICE } from "./material-choice.ts";

/**
 * From the middle of the hinge to the outer end of a plate, 1.5 + 20 + 3 - 0.45 = 24.05 with the
 * defaults. The width arrow and the arc depend on it.
 */
const reach = (value: NumberOf): number =>
  value("hingeLength") / 2 + value("plateLength") + value("plateThickness") - value("hingeThickness");

export const livingHingePart: PartKind = {
  defaults: { plateLength: 20, width: 30, plateThickness: 3, hingeThickness: 0.45, hingeLength: 3, material: "pp" },
  toolLabel: () => "Living Hinge",
  namePrefix: () => "Living Hinge",
  onFace: "join",
  choices: () => [MATERIAL_CHOICE],
  handles(value) {
    const [side, top] = [value("width") / 2, value("plateThickness")];
    return [
      { key: "hingeThickness", label: "Hinge thickness", prefix: "t", at: [0, side + 5, top], min: 0.1 },
      { key: "hingeLength", label: "Hinge length", prefix: "L", at: [0, -side - 5, top], min: 0.5 },
      { key: "width", label: "Width", prefix: "W", at: [reach(value), side, top / 2], along: "v", min: 1 },
    ];
  },
  arcRadius: (value) => reach(value) + 4,
  fields: () => [
    MATERIAL_CHOICE,
    numberField("hingeThickness", "Hinge thickness"),
    numberField("hingeLength", "Hinge length"),
    numberField("width", "Width"),
    numberField("plateLength", "Plate length"),
    numberField("plateThickness", "Plate thickness"),
  ],
};
