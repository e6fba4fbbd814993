/*
 * Assembles the axis tool from its five modes, with the edge mode as the first.
 */
import { datumTool } from "../datum-tool.ts";

import { cylinderAxis } from "./cylinder.ts";
import { newAxisDraft, type AxisDraft } from "./draft.ts";
import { edgeAxis } from "./edge.ts";
import { meshCylinderAxis } from "./mesh-cylinder.ts";
import { intersectionAxis } from "./planes.ts";
import { twoPointAxis } from "./two-points.ts";

/**
 * The keys are the draft's mode names, by which the commands in commands.ts start the tool.
 */
export const axisTool = datumTool<AxisDraft>({
  noun: "Axis",
  firstMode: "edge",
  modes: {
    edge: edgeAxis,
    twoPoints: twoPointAxis,
    cylinder: cylinderAxis,
    planes: intersectionAxis,
    meshCylinder: meshCylinderAxis,
  },
  newDraft: newAxisDraft,
});
