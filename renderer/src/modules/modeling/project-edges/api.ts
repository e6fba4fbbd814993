/*
 * Describes the edge projection step to users of the API: the text that explains it and the schema
 * its parameters must match. The source is either a sketch or a list of edges, told apart by its
 * variant, and both source and faces are required. Within a sketch `curves` is optional; leaving
 * it out projects the whole sketch except its construction geometry.
 */
import {
  defRef,
  idListSchema,
  listSchema,
  nonEmptyStringSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { variantSchema } from "#foundation/basics/json-schema/variant-schema.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

export const projectEdgesApi: ApiFeatureKindSpec = {
  label: "Project",
  summary:
    "Redov3E Project, type Edges: the curves of a sketch (all but construction geometry, or `curves` by entity id) or body edges are thrown in a straight line (along the sketch normal; edges: along the first face normal) onto `faces` of one body, splitting those faces — planar or curved — into separately selectable pieces. The body volume is unchanged; on a curved face only the side facing the source is split. The split follows later edits of the sketch.",
  params: objectSchema(
    {
      source: {
        oneOf: [
          variantSchema("sketch", { featureId: nonEmptyStringSchema }, undefined, { curves: idListSchema }),
          variantSchema("edges", { edges: listSchema(defRef("EdgeInput"), 1) }),
        ],
      },
      faces: listSchema(defRef("FaceInput"), 1),
    },
    ["source", "faces"],
  ),
};
