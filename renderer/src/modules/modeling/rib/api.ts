/*
 * Describes the rib step to the API: its label, a summary of its behaviour and the schema of its
 * parameters.
 */
import {
  flagSchema,
  idListSchema,
  nonEmptyStringSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { formulaParams } from "../api/shared-params.ts";

/**
 * Only the sketch and its lines are listed as required. The thickness may come as a number or as
 * an expression, so the need for one of the two is put in words.
 */
export const ribApi: ApiFeatureKindSpec = {
  label: "Rib",
  summary:
    "A rib/web/gusset from open sketch lines: thickened symmetrically across the sketch plane and filled from each line until it meets the body (`flip` fills the other side); joined into `targetBodyId` (default: the last changed body).",
  params: objectSchema(
    {
      sketchId: nonEmptyStringSchema,
      entityIds: idListSchema,
      ...formulaParams("thickness", positiveNumberSchema),
      flip: flagSchema,
      targetBodyId: nonEmptyStringSchema,
    },
    ["sketchId", "entityIds"],
    "One of `thickness` / `thicknessExpression` is required.",
  ),
};
