/*
 * Describes the knob, whose handles cover the diameter, height, grips and bore. Two values follow
 * others while drafting: the number of grips follows the style, and the bore's depth follows the
 * height.
 */
import { round3 } from "#foundation/basics/math/round3.ts";
import { optionsOf } from "#interface/kit/choices/options-of.ts";

import { numberField, type PartChoice, type PartKind } from "../part-kind.ts";

const GRIP: PartChoice = {
  key: "style",
  label: "Grip",
  options: optionsOf({ fluted: "Fluted", knurled: "Knurled", lobed: "Lobed" }),
};
const USUAL_BORE_DEPTH = 12;
/**
 * Keyed by the option values of the grip, so a new style needs an entry here too.
 */
const USUAL_COUNTS: Readonly<Record<string, number>> = { fluted: 12, knurled: 30, lobed: 5 };

export const knobPart: PartKind = {
  defaults: {
    style: "fluted",
    diameter: 30,
    height: 15,
    count: 12,
    depth: 1.5,
    bore: 6.2,
    boreDepth: USUAL_BORE_DEPTH,
    chamfer: 1,
  },
  toolLabel: () => "Knob",
  namePrefix: () => "Knob",
  onFace: "new",
  width: (value) => value("diameter"),
  // Choosing a style in the tool resets the number of grips, from 12 to 30 for a knurled one. The
  // fields below use the plain choice, which brings no count.
  choices: () => [{ ...GRIP, choose: (style) => ({ style, count: USUAL_COUNTS[style] }) }],
  handles(value) {
    const [beside, height] = [value("diameter") / 2 + 6, value("height")];
    return [
      { key: "diameter", label: "Diameter", prefix: "Ø", at: [beside, 0, height / 2], min: 2 },
      {
        key: "height",
        label: "Height",
        prefix: "H",
        at: [0, 0, height],
        along: "n",
        min: 1,
        // The bore takes at most 80% of the height, so that it ends inside the knob: a height of
        // 10 gives 8, and from 15 on it stays at 12.
        brings: (typed) => ({ boreDepth: round3(Math.min(USUAL_BORE_DEPTH, 0.8 * typed)) }),
      },
      { key: "count", label: "Grips", prefix: "n", at: [-beside, 0, height / 2], min: 3, max: 120, isCount: true },
      { key: "bore", label: "Bore", prefix: "Ø", at: [0, -beside, height / 2], min: 0 },
    ];
  },
  arcRadius: (value) => value("diameter") / 2 + 3,
  fields: () => [
    GRIP,
    numberField("diameter", "Diameter"),
    numberField("height", "Height"),
    numberField("count", "Grips", ""),
    numberField("depth", "Grip depth"),
    numberField("chamfer", "Top chamfer"),
    numberField("bore", "Bore Ø"),
    numberField("boreDepth", "Bore depth"),
    numberField("boreFlat", "D-flat"),
  ],
};
