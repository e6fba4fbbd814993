/*
 * Describes the Move/Rotate step to API callers: its label, a summary of what it does and the
 * schema of its parameters. Only `bodyId` is required.
 */
import {
  defRef,
  flagSchema,
  listSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

/**
 * The order in the summary matters: with the pivot at the origin, rz 90 and dx 5 take the point
 * (10, 0, 0) first to (0, 10, 0) and then to (5, 10, 0).
 */
export const transformApi: ApiFeatureKindSpec = {
  label: "Move/Rotate",
  summary:
    "Rigid transform of a body (and `bodyIds`, moved the same way): rotate rx, ry, rz degrees about world X, then Y, then Z through `pivot`, then translate (dx, dy, dz); `copy` makes new bodies (`body:<step>` for `bodyId`, `body:<step>:<i>` for `bodyIds[i]`).",
  params: objectSchema(
    {
      bodyId: nonEmptyStringSchema,
      bodyIds: listSchema(nonEmptyStringSchema),
      dx: numberSchema,
      dy: numberSchema,
      dz: numberSchema,
      rx: numberSchema,
      ry: numberSchema,
      rz: numberSchema,
      pivot: defRef("Vec3"),
      copy: flagSchema,
    },
    ["bodyId"],
    "Missing components default to 0, the pivot to the world origin.",
  ),
};
