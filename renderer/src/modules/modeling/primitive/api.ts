/*
 * Describes the primitive step to the API: its shape, place, sizes and the shared operation
 * parameters.
 */
import {
  defRef,
  flagSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { PRIMITIVE_SHAPES } from "#foundation/model/feature-kinds/modeling/primitive.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { OPERATION_PARAMS } from "../api/shared-params.ts";

/**
 * The schema itself requires only `shape`, because the sizes needed differ from shape to shape;
 * the closing note tells callers that these are required too. `radius2` is the one size that may
 * be 0, which makes a cone pointed; the others must be positive. The schema has a single `radius2`
 * for cone and torus, so its minimum doesn't tell the two apart.
 */
export const primitiveApi: ApiFeatureKindSpec = {
  label: "Primitive",
  summary:
    "Adds a box, cylinder, sphere, cone or torus standing on a plane (world plane, planar face, construction plane), its base centred at `center` (projected onto the plane); New/Join/Cut/Intersect like Extrude. Sizes: box width (plane u) / depth (v) / height; cylinder radius / height; cone radius (base) / radius2 (top, 0 = pointed) / height; sphere radius; torus radius (ring) / radius2 (tube).",
  params: objectSchema(
    {
      shape: { enum: PRIMITIVE_SHAPES },
      plane: defRef("SketchPlane"),
      center: defRef("Vec3"),
      width: positiveNumberSchema,
      depth: positiveNumberSchema,
      height: positiveNumberSchema,
      radius: positiveNumberSchema,
      radius2: { type: "number", minimum: 0 },
      flip: {
        ...flagSchema,
        description: "Grow to the other side of the plane: into a face (a pocket or hole with operation cut).",
      },
      ...OPERATION_PARAMS,
    },
    ["shape"],
    "The plane defaults to XY at 0, the centre to the origin; the sizes the shape needs are required.",
  ),
};
