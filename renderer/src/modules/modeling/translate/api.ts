/*
 * Describes the translate step for the API: what it moves, the two points that give the move, and
 * whether copies are made.
 */
import {
  defRef,
  flagSchema,
  listSchema,
  nonEmptyStringSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

/**
 * The schema requires only `from` and `to`. Since either list alone is enough, neither is marked
 * as required, and the need for one body or sketch is told in the closing note.
 */
export const translateApi: ApiFeatureKindSpec = {
  label: "Translate",
  summary:
    "Moves bodies and whole sketches (`sketchIds`) point to point: by `to − from` (picked start and end points, world); `copy` keeps the originals and adds moved copies (a copied sketch is `<step>:sketch:<n>`); without `copy` a sketch moves in place (later steps use it where it was moved, e.g. off its face before a cut).",
  params: objectSchema(
    {
      bodyIds: listSchema(nonEmptyStringSchema),
      sketchIds: listSchema(nonEmptyStringSchema),
      from: defRef("Vec3"),
      to: defRef("Vec3"),
      copy: flagSchema,
    },
    ["from", "to"],
    "At least one body or sketch; `bodyIds` defaults to none.",
  ),
};
