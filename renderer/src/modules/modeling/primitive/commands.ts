/*
 * Makes an add command for each primitive shape, which opens the feature tool with a new draft.
 */
import {
  PRIMITIVE_SHAPE_LABELS,
  PRIMITIVE_SHAPES,
  type PrimitiveShape,
} from "#foundation/model/feature-kinds/modeling/primitive.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";

import { createPrimitiveDraft } from "./draft.ts";

/**
 * The record type demands an entry for each shape, so a new shape doesn't compile until it has
 * one.
 */
const KEYWORDS: Readonly<Record<PrimitiveShape, readonly string[]>> = {
  box: ["cube", "block", "cuboid"],
  cylinder: ["rod", "pin", "peg", "disc"],
  sphere: ["ball"],
  cone: ["frustum", "taper"],
  torus: ["ring", "donut", "o-ring"],
};

/** They fit any selection, so none suggests them. */
export const PRIMITIVE_COMMANDS: readonly Command[] = PRIMITIVE_SHAPES.map((shape) => ({
  id: `add.${shape}`,
  label: PRIMITIVE_SHAPE_LABELS[shape],
  group: "add",
  keywords: [...KEYWORDS[shape], "primitive", "add"],
  adaptive: false,
  availability: (state) => kernelUnavailable(state) ?? ENABLED,
  // The draft is made when the command runs, so the selection at that moment decides its place.
  run: (state) => state.beginFeatureTool(createPrimitiveDraft(shape, state)),
}));
