/*
 * Assembles the plane tool from its modes, starting with the offset. Each key equals the kind in
 * the definition that its mode returns, and newPlaneDraft goes by the same names to choose the
 * starting angle.
 */
import { datumTool } from "../datum-tool.ts";

import { anglePlane } from "./angle.ts";
import { newPlaneDraft, type PlaneDraft } from "./draft.ts";
import { meshFacetPlane } from "./mesh-facet.ts";
import { midplane } from "./midplane.ts";
import { offsetPlane } from "./offset.ts";
import { tangentPlane } from "./tangent.ts";
import { threePointPlane } from "./three-points.ts";

export const planeTool = datumTool<PlaneDraft>({
  noun: "Plane",
  firstMode: "offset",
  modes: {
    offset: offsetPlane,
    angle: anglePlane,
    threePoints: threePointPlane,
    midplane,
    tangent: tangentPlane,
    meshFacet: meshFacetPlane,
  },
  newDraft: newPlaneDraft,
});
