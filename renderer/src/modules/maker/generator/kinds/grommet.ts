/*
 * Describes the cable grommet, with handles for the cable, the panel hole and the panel. It gives
 * no arc radius, so it gets neither a handle nor a row for the rotation.
 */
import { round3 } from "#foundation/basics/math/round3.ts";
import { optionsOf } from "#interface/kit/choices/options-of.ts";

import { numberField, type PartChoice, type PartKind } from "../part-kind.ts";

const SLIT: PartChoice = {
  key: "slit",
  label: "Slit",
  options: optionsOf({ false: "Closed", true: "Slit" }),
  // Option values are text, and "false" would count as true, so the comparison makes a real
  // boolean.
  choose: (value) => ({ slit: value === "true" }),
};

const USUAL_FLANGE = 15;

export const grommetPart: PartKind = {
  defaults: {
    cableDiameter: 5,
    holeDiameter: 10,
    panelThickness: 2,
    flangeDiameter: USUAL_FLANGE,
    flangeThickness: 1.6,
    reliefLength: 8,
    clearance: 0.2,
    slit: false,
  },
  toolLabel: () => "Cable Grommet",
  namePrefix: () => "Grommet",
  onFace: "new",
  reachesBelow: () => true,
  width: (value) => value("flangeDiameter"),
  choices: () => [SLIT],
  handles(value) {
    // With the defaults, the chips stand 7.5 + 6 = 13.5 beside the axis and 1.6 + 8 + 4 = 13.6
    // above the face.
    const [beside, above] = [value("flangeDiameter") / 2 + 6, value("flangeThickness") + value("reliefLength") + 4];
    return [
      { key: "cableDiameter", label: "Cable diameter", prefix: "cable Ø", at: [0, 0, above], min: 0.5 },
      {
        key: "holeDiameter",
        label: "Panel hole diameter",
        prefix: "hole Ø",
        at: [beside, 0, 0],
        min: 1,
        // The flange stays at least 5 wider than the hole and never below its usual size: a hole
        // of 6 gives 15, one of 12 gives 17. This replaces a flange diameter set before.
        brings: (typed) => ({ flangeDiameter: round3(Math.max(USUAL_FLANGE, typed + 5)) }),
      },
      {
        key: "panelThickness",
        label: "Panel thickness",
        prefix: "panel",
        at: [-beside, 0, -value("panelThickness") / 2],
        min: 0.2,
      },
    ];
  },
  fields: () => [
    numberField("cableDiameter", "Cable Ø"),
    numberField("holeDiameter", "Panel hole Ø"),
    numberField("panelThickness", "Panel thickness"),
    numberField("flangeDiameter", "Flange Ø"),
    numberField("flangeThickness", "Flange thickness"),
    numberField("reliefLength", "Strain relief"),
    numberField("clearance", "Clearance"),
    SLIT,
  ],
};
