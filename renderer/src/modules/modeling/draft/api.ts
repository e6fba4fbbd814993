/*
 * Describes the draft step to callers of the API, with its label, summary and parameter schema.
 */
import { defRef, flagSchema, listSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { MAX_DRAFT_ANGLE } from "#foundation/model/feature-kinds/modeling/draft.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { formulaParams } from "../api/shared-params.ts";

/**
 * The angle is missing from the required list because a formula may stand in for it; the closing
 * sentence states that rule instead. The limit applies to both signs, as in the tool.
 */
export const draftApi: ApiFeatureKindSpec = {
  label: "Draft",
  summary:
    "Tilts planar, cylindrical or conical faces by `angle` degrees about their intersection with the neutral plane (a face: the pull points into the body; a construction plane: along its normal; `flip` reverses). Positive removes material on the pull side.",
  params: objectSchema(
    {
      faces: listSchema(defRef("FaceInput"), 1),
      neutral: defRef("SketchPlane"),
      ...formulaParams("angle", { type: "number", minimum: -MAX_DRAFT_ANGLE, maximum: MAX_DRAFT_ANGLE }),
      flip: flagSchema,
    },
    ["faces", "neutral"],
    "One of `angle` / `angleExpression` is required.",
  ),
};
