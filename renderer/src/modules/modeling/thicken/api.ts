/*
 * Describes the thicken step for the API, as a label, a summary and a schema of its parameters.
 * The schema itself requires only `source`; that a thickness or its expression is needed stands in
 * the closing note.
 */
import { defRef, objectSchema, positiveNumberSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { THICKEN_DIRECTIONS, THICKEN_OPERATIONS } from "#foundation/model/feature-kinds/modeling/thicken.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { formulaParams, OPERATION_PARAMS } from "../api/shared-params.ts";

/**
 * The order inside the schema matters: `operation` comes after the spread of `OPERATION_PARAMS`,
 * so it replaces an entry of that name there and keeps the thicken operations with "new" as
 * default.
 */
export const thickenApi: ApiFeatureKindSpec = {
  label: "Thicken",
  summary:
    "Turns body faces (or sketch profiles) into a solid of `thickness`: outside along the normal, inside, or both; New/Join/Cut like Extrude.",
  params: objectSchema(
    {
      source: defRef("ThickenSource"),
      ...formulaParams("thickness", positiveNumberSchema),
      direction: { enum: THICKEN_DIRECTIONS, default: "outside" },
      ...OPERATION_PARAMS,
      operation: {
        enum: THICKEN_OPERATIONS,
        default: "new",
        description: "New body, or join/cut into `targetBodyId` (default: the most recently changed body).",
      },
    },
    ["source"],
    "One of `thickness` / `thicknessExpression` is required.",
  ),
};
