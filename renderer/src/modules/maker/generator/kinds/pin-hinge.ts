/*
 * Describes the print-in-place hinge. Its handles set the length, leaf width, clearance and number
 * of knuckles, while the leaf's thickness and the diameters have fields only.
 */
import { numberField, type NumberOf, type PartKind } from "../part-kind.ts";

/**
 * From the hinge's axis to the outer edge of a leaf: 8 / 2 + 15 = 19. The arc lies 4 beyond it.
 */
const reach = (value: NumberOf): number => value("knuckleDiameter") / 2 + value("leafWidth");

export const pinHingePart: PartKind = {
  defaults: {
    length: 40,
    leafWidth: 15,
    leafThickness: 2.4,
    knuckleDiameter: 8,
    pinDiameter: 3.6,
    knuckles: 5,
    clearance: 0.35,
  },
  toolLabel: () => "Print-in-Place Hinge",
  namePrefix: () => "Hinge",
  handles(value) {
    // The chips for length and knuckles stand 6 past either end, at ±26 for a length of 40.
    const [end, side] = [value("length") / 2 + 6, reach(value)];
    const [top, leaf] = [value("knuckleDiameter"), value("leafThickness")];
    return [
      { key: "length", label: "Hinge length", prefix: "L", at: [0, end, top], min: 5 },
      { key: "leafWidth", label: "Leaf width", prefix: "W", at: [side, 0, leaf], along: "u", min: 1 },
      { key: "clearance", label: "Clearance", prefix: "gap", at: [-side - 4, 0, leaf], min: 0.1, max: 1 },
      { key: "knuckles", label: "Knuckles", prefix: "n", at: [0, -end, top], min: 3, max: 15, isCount: true },
    ];
  },
  arcRadius: (value) => reach(value) + 4,
  fields: () => [
    numberField("length", "Length"),
    numberField("leafWidth", "Leaf width"),
    numberField("leafThickness", "Leaf thickness"),
    numberField("knuckleDiameter", "Knuckle Ø"),
    numberField("pinDiameter", "Pin Ø"),
    numberField("knuckles", "Knuckles", ""),
    numberField("clearance", "Clearance"),
  ],
};
