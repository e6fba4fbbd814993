/*
 * Describes to API clients, as JSON schemas, what an instance feature and each of its placements
 * must look like.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  idListSchema,
  listSchema,
  nonEmptyStringSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { variantSchema } from "#foundation/basics/json-schema/variant-schema.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

const vector = defRef("Vec3");

/**
 * Only `translate` is required, but a `rotate` needs both axis and angle. The order matters: 90
 * degrees about z through the world origin, then a translation by (10, 0, 0), takes (1, 0, 0) to
 * (0, 1, 0) and on to (10, 1, 0).
 */
export const INSTANCE_PLACEMENT_DEF: JsonSchema = objectSchema(
  {
    translate: vector,
    rotate: objectSchema({ axis: vector, angle: { type: "number", description: "Degrees." }, origin: vector }, [
      "axis",
      "angle",
    ]),
  },
  ["translate"],
  "One copy: rotate `angle` degrees about `axis` through `origin` (default the world origin), then translate.",
);

/**
 * `bodyIds` stands apart from `componentId` in the component variant; `assembly.instance` fills it
 * in itself. Placements are referred to by definition name, and there must be at least one.
 */
export const INSTANCE_SPEC: ApiFeatureKindSpec = {
  label: "Instance",
  summary:
    "Linked copies of a component or bodies (Phase 2 assemblies): one copy per placement, following every edit of the source. Prefer assembly.instance (it lists the component bodies).",
  params: objectSchema(
    {
      source: {
        oneOf: [
          variantSchema("component", { componentId: nonEmptyStringSchema }, undefined, {
            bodyIds: listSchema(nonEmptyStringSchema),
          }),
          variantSchema("bodies", { bodyIds: idListSchema }),
        ],
      },
      placements: listSchema(defRef("InstancePlacement"), 1),
    },
    ["source", "placements"],
  ),
};
