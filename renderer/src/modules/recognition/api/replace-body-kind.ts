/*
 * Describes the parameters of the Replace Body step for the agent API.
 */
import { nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

/**
 * Both body ids are required, while faceKeys may be left out. Its property names are the new keys
 * and its values the keys they take, so only the values are held to be non-empty.
 */
export const REPLACE_BODY_SPEC: ApiFeatureKindSpec = {
  label: "Replace Body",
  summary:
    "Gives the geometry of `withBodyId` (consumed) to `bodyId`, which keeps its id, name and colour; `faceKeys` maps the new faces’ keys to the keys they take (so references to the old faces still resolve). Made by interop.recognize after a verified rebuild.",
  params: objectSchema(
    {
      bodyId: nonEmptyStringSchema,
      withBodyId: nonEmptyStringSchema,
      faceKeys: { type: "object", additionalProperties: nonEmptyStringSchema },
    },
    ["bodyId", "withBodyId"],
  ),
};
