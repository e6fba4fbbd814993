/*
 * Describes the parameters of a mirror step to callers of the API.
 */
import {
  defRef,
  listSchema,
  nonEmptyStringSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

/**
 * No field is required, because bodies, sketches or faces will each do alone. The schema doesn't
 * express that one of them must be given, nor the default plane, so the closing note says both in
 * words.
 */
export const mirrorApi: ApiFeatureKindSpec = {
  label: "Mirror",
  summary:
    'Mirrors bodies, sketches and planar faces across a plane (world plane, planar face, construction plane) or, with `axis`, about a line (a half turn); with keepOriginal (default) the mirror images of bodies are new bodies. Mirrored sketches/faces become sketches "<featureId>:sketch:<i>" (sketchIds first, then faces) whose profiles extrude/revolve reference.',
  params: objectSchema(
    {
      bodyIds: listSchema(nonEmptyStringSchema),
      plane: defRef("SketchPlane"),
      keepOriginal: { type: "boolean", default: true },
      sketchIds: listSchema(nonEmptyStringSchema),
      faces: listSchema(defRef("FaceInput")),
      axis: defRef("AxisRef"),
    },
    [],
    "At least one of bodyIds / sketchIds / faces must be non-empty. `plane` defaults to the YZ plane (and is ignored with `axis`).",
  ),
};
