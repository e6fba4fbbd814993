/*
 * Describes the parameters of the sketch step. Entities, constraints, dimensions and shapes refer
 * to shared definitions, while records that other methods or the server maintain are given as
 * loose lists of objects.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { defRef, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

/**
 * The items are checked only for being objects; their inner form stands in the description alone.
 * A misspelt field inside such a record therefore passes this schema.
 */
const recordList = (description: string): JsonSchema => ({ type: "array", items: { type: "object" }, description });

/**
 * Only `plane` is required, so a sketch may start empty and be filled by later edits. `profiles`
 * is a shorthand that is turned into the three lists above, so a caller who reads the sketch back
 * should look for the shapes there.
 */
export const SKETCH_KIND: ApiFeatureKindSpec = {
  label: "Sketch",
  summary:
    "A constrained 2D sketch on a plane or a planar face. Its entities follow its constraints and driving dimensions on every write; the closed regions (sketches.list) are the profiles of later steps.",
  params: objectSchema(
    {
      plane: defRef("SketchPlane"),
      entities: { type: "array", items: defRef("SketchEntity") },
      constraints: { type: "array", items: defRef("SketchConstraint") },
      dimensions: { type: "array", items: defRef("SketchDimension") },
      projections: recordList(
        'Projected body geometry {id, source: {kind: "edge"|"face", ref}, entities}: made by sketch.project, and follows its source.',
      ),
      regionMemory: recordList(
        "Fingerprints of the regions, by which later steps find a redrawn profile again; kept by the server.",
      ),
      resized: recordList(
        "Where new sizes have moved points and circles since the sketch was last drawn; kept by the server.",
      ),
      patterns: recordList(
        'Editable patterns {id, kind: "linear"|"circular", sources, count, count2?, lines?, center?, angle?, created}: made by sketch.pattern, changed by sketch.editPattern.',
      ),
      profiles: {
        type: "array",
        items: defRef("SketchShape"),
        description: "Input only: each shape becomes entities, constraints and dimensions.",
      },
    },
    ["plane"],
  ),
};
