import type { GearNumbers } from "../../maker/gear-geometry.ts";

import { makerKind } from "./maker-kind.ts";
import { checkGenerator, type GeneratorFeature } from "./placement.ts";

/** An involute spur gear, with a tooth on the u axis of its frame. */
export interface GearFeature extends GeneratorFeature, GearNumbers {
  readonly kind: "gear";
  readonly faceWidth: number;
  /** A diameter; 0 for none. */
  readonly bore: number;
  /** A hub on the top face. */
  readonly hubDiameter?: number;
  readonly hubLength?: number;
}

export const gearKind = makerKind<GearFeature>({
  kind: "gear",
  label: "Gear",
  expressionFields: ["module", "faceWidth", "bore"],
  validate(feature, path, context) {
    const check = checkGenerator(feature, path, context);
    for (const name of ["module", "teeth", "pressureAngle", "profileShift", "faceWidth", "backlash", "bore"])
      check.num(name);
    check.optionalNum("hubDiameter");
    check.optionalNum("hubLength");
  },
});

export const KNOB_STYLES = ["fluted", "knurled", "lobed"] as const;

export interface KnobFeature extends GeneratorFeature {
  readonly kind: "knob";
  readonly style: (typeof KNOB_STYLES)[number];
  readonly diameter: number;
  readonly height: number;
  /** Of the grips. */
  readonly count: number;
  readonly depth: number;
  /** The diameter of a blind bore in the bottom; 0 for none. */
  readonly bore: number;
  readonly boreDepth: number;
  /** From the axis to the flat of a D-shaped bore; 0 for a round one. */
  readonly boreFlat?: number;
  /** At the top. */
  readonly chamfer?: number;
}

export const knobKind = makerKind<KnobFeature>({
  kind: "knob",
  label: "Knob",
  expressionFields: ["diameter", "height", "bore"],
  validate(feature, path, context) {
    const check = checkGenerator(feature, path, context);
    check.oneOf("style", KNOB_STYLES);
    for (const name of ["diameter", "height", "count", "depth", "bore", "boreDepth"]) check.num(name);
    check.optionalNum("boreFlat");
    check.optionalNum("chamfer");
  },
});
