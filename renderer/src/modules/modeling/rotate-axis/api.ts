/*
 * Describes the rotate step to the API, with the kinds of things it can turn, the axis, the angle
 * and the copy flag.
 */
import {
  defRef,
  flagSchema,
  idListSchema,
  listSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

/**
 * One schema for the four plain id lists. Faces, edges and sketch regions need more than an id and
 * have their own.
 */
const ids = listSchema(nonEmptyStringSchema);

/**
 * Body ids, axis and angle are required, even if only sketches or images are to turn; the other
 * targets may be left out. Which targets can't be combined with `copy`, and the limits on faces
 * and edges, are told in the summary, as the parameter list itself doesn't express them.
 */
export const rotateAxisApi: ApiFeatureKindSpec = {
  label: "Rotate",
  summary:
    'Rotates bodies, sketches (`sketchIds`) and construction planes/axes (`datumIds`) by `angle` degrees about an axis (a straight or circular edge, a sketch line, a construction or world axis) — "Rotate Around Axis"; `copy` keeps the originals and adds rotated copies (a copied sketch is `<step>:sketch:<n>`, a copied datum `<step>:datum:<n>`); without `copy` sketches and datums move in place. In place only (not with `copy`): `faces` turn with their neighbours following (a planar face takes the turned plane, at most 80° of tilt; a round face turns its hole, boss or countersink), straight `edges` turn about an axis parallel to them (their faces tilt), `sketchRegions` turn single profiles in their sketch plane (the axis square to it), `imageIds` turn reference images.',
  params: objectSchema(
    {
      bodyIds: ids,
      sketchIds: ids,
      datumIds: ids,
      imageIds: ids,
      faces: listSchema(defRef("FaceInput")),
      edges: listSchema(defRef("EdgeInput")),
      sketchRegions: listSchema(
        objectSchema({ featureId: nonEmptyStringSchema, regions: idListSchema }, ["featureId", "regions"]),
      ),
      axis: defRef("AxisRef"),
      angle: numberSchema,
      copy: flagSchema,
    },
    ["bodyIds", "axis", "angle"],
  ),
};
