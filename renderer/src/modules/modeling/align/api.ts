/*
 * Describes to API callers how an align step is written: a schema for its parameters, and prose
 * that explains how they combine. One reference schema serves both `from` and `to`, so the two
 * ends accept the same variants. Nothing here moves a body; the object is plain data, listed under
 * `align` among the module's feature kinds.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  flagSchema,
  listSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { variantSchema } from "#foundation/basics/json-schema/variant-schema.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

/**
 * `regionKey` is passed apart from `featureId` because a sketch reference may come without it:
 * pickedAlignReference leaves the key out when the pick has none.
 */
const alignReferenceSchema: JsonSchema = {
  oneOf: [
    variantSchema("face", { face: defRef("FaceInput") }),
    variantSchema("axis", { axis: defRef("AxisRef") }),
    variantSchema("plane", { plane: defRef("SketchPlane") }),
    variantSchema(
      "sketch",
      { featureId: nonEmptyStringSchema },
      "A sketch profile (its plane through the profile centre); as `from` the sketch moves.",
      { regionKey: nonEmptyStringSchema },
    ),
  ],
};

/**
 * No field is marked as required, because the needed ones depend on the pair: alignStep writes two
 * planar faces as `face` and `target`, and other pairs as `from` and `to`. The closing description
 * tells callers so. The defaults of `center` and `offset` equal those of a fresh draft, true and
 * 0.
 */
export const alignApi: ApiFeatureKindSpec = {
  label: "Align",
  summary:
    "Moves a body so a reference of it lands on a target. Two planar faces (`face` on the moved body, `target` on another): face to face by default, same direction with flip; `offset` leaves a gap; `center` slides the face centres together. Any other pair as `from`/`to` (which win over face/target): a face (planar = plane, cylindrical/conical = axis, spherical = centre), an `axis` (a straight or circular edge, sketch line, construction or world axis) or a `plane`; an axis onto an axis (coaxial; flip turns it end for end; offset slides along the target axis), a centre onto a centre or an axis, an axis through a centre. A sketch profile `from` moves its sketch (lying on a target plane by default; `bodyId` may then be empty); `bodyIds` and `sketchIds` move along; `shift` slides two aligned planes along the target plane (its frame u, v).",
  params: objectSchema(
    {
      // Empty in a step that moves a sketch.
      bodyId: { type: "string" },
      bodyIds: listSchema(nonEmptyStringSchema),
      sketchIds: listSchema(nonEmptyStringSchema),
      shift: {
        ...listSchema(numberSchema, 2),
        maxItems: 2,
        description: "mm along u and v of the target plane frame (two aligned planes).",
      },
      face: defRef("FaceInput"),
      target: defRef("FaceInput"),
      from: alignReferenceSchema,
      to: alignReferenceSchema,
      flip: flagSchema,
      center: { type: "boolean", default: true },
      offset: { type: "number", default: 0 },
      turn: {
        type: "number",
        minimum: -360,
        maximum: 360,
        default: 0,
        description:
          "Then turns the body (degrees, right-hand) about the target plane normal through the aligned centre, or about the target axis.",
      },
    },
    [],
    "Either `face` or `from` (on the moved body), and either `target` or `to`.",
  ),
};
