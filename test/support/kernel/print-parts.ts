/** Parts to judge for printing; each makes the body "body:part", standing on the plate. */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import type { WrittenSketch } from "../sketch/written-sketch.ts";

import { stepOf } from "./growing-model.ts";
import { worldAxis } from "./shown-model.ts";
import { circles, extrudeStep, polygon, rectangle, sketchStep } from "./solid-steps.ts";

export const PART = "body:part";

const upright = (outline: WrittenSketch) => sketchStep("outline", outline, { kind: "plane", plane: "XZ", offset: 0 });

/** The outline, in X and Z, drawn out along Y. */
export const prismSteps = (depth: number, ...corners: readonly Vec2[]): readonly FeatureRecord[] => [
  upright(polygon(...corners)),
  extrudeStep("part", "outline", { distance: depth }),
];

/** The outline, in X and Z, turned about Z. */
export const turnedSteps = (outline: WrittenSketch): readonly FeatureRecord[] => [
  upright(outline),
  stepOf("revolve", "part", {
    profile: { kind: "sketch", featureId: "outline" },
    axis: worldAxis("Z"),
    angle: 360,
    operation: "new",
  }),
];

/** Of 4,000 mm³: two undersides of 100 mm² each, 25 mm above the plate. */
export const T_STEPS = prismSteps(10, [-5, 0], [5, 0], [5, 25], [15, 25], [15, 30], [-15, 30], [-15, 25], [-5, 25]);

const holes = Array.from({ length: 400 }, (_, at) => [5 + 10 * (at % 20), 5 + 10 * Math.floor(at / 20), 3] as const);

/** 200 mm square, with 400 holes. */
export const PERFORATED_PLATE_STEPS: readonly FeatureRecord[] = [
  sketchStep("outline", rectangle([0, 0], 200, 200)),
  extrudeStep("part", "outline", { distance: 5 }),
  sketchStep("holes", circles(...holes)),
  extrudeStep("drill", "holes", { distance: 5, operation: "cut", targetBodyId: PART }),
];
