/*
 * Describes how a client points to a face or an edge: by its stable key, or by a selector that
 * says what it is like. Other definitions name FaceInput and EdgeInput, which accept either form.
 * A reference by key can also carry a signature, a record of how the face or edge looked, of which
 * a few fields are required and the rest are mostly kept by the server. Edge inputs are exported
 * apart from the rest so that they can be registered with an order value of their own.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { EDGE_CURVE_KINDS, SURFACE_KINDS } from "#foundation/model/references/face-and-edge-refs.ts";

/**
 * For fields that are required yet may have nothing to tell: a face without a normal has to say
 * `null`, as leaving the field out fails validation.
 */
const vec3OrNull: JsonSchema = { oneOf: [defRef("Vec3"), { type: "null" }] };

/**
 * Keys alone can be shared, so both signatures keep this list to tell such faces or edges apart.
 */
const NEIGHBOURS: JsonSchema = {
  type: "array",
  items: nonEmptyStringSchema,
  description: "What lies beside it, where others share its key; kept by the server.",
};

/**
 * Spread into both signatures, so faces and edges that come from copies are described alike. None
 * of the three is in a `required` list, so a reference that has nothing to do with copies can go
 * without them.
 */
const OF_COPIES: Readonly<Record<string, JsonSchema>> = {
  copies: {
    type: "array",
    items: nonEmptyStringSchema,
    description: "The copied bodies that it came with, where others share its key; kept by the server.",
  },
  awaited: { type: "string", description: "Set while a pattern has too few copies to have it; kept by the server." },
  copied: { type: "boolean", description: "It came with a further copy of a pattern; kept by the server." },
};

/**
 * With `pieces: 3`, the step holds three references, one to each piece.
 */
const PIECES: JsonSchema = {
  type: "number",
  description: "It was in so many, and the step has a reference to each; kept by the server.",
};

/**
 * Holds for both kinds of reference because `signature` is not among their required fields; `{
 * bodyId, key }` is enough.
 */
const SIGNATURE_NOTE = "`signature` is optional on input: the server fills it from the current evaluation.";

/**
 * Exactly two numbers; `reach` has one such pair along `u` and one along `v`. The schema does not
 * compare the two.
 */
const SPAN: JsonSchema = { type: "array", items: numberSchema, minItems: 2, maxItems: 2 };

/**
 * Objects here refuse unknown fields, so a face input with both `key` and `select` fits neither
 * form. The order of selector terms matters, as each works on what the one before left: "%PLANE
 * and >Z" finds the farthest planar face, while ">Z and %PLANE" takes the farthest face first and
 * finds nothing if that one is curved.
 */
export const FACE_REFERENCE_DEFS: Readonly<Record<string, JsonSchema>> = {
  Vec3: { type: "array", items: numberSchema, minItems: 3, maxItems: 3, description: "[x, y, z] in mm." },
  FaceSignature: objectSchema(
    {
      surface: { enum: SURFACE_KINDS },
      normal: vec3OrNull,
      centroid: defRef("Vec3"),
      area: numberSchema,
      adjacentFaces: numberSchema,
      neighbours: NEIGHBOURS,
      flush: {
        type: "array",
        items: { type: "string" },
        description: "Its names from other steps, with whose faces it is flush; kept by the server.",
      },
      clicked: {
        ...defRef("Vec3"),
        description: "Where it was clicked while it was flush; tells which face is meant once they part.",
      },
      pieces: PIECES,
      ...OF_COPIES,
      axes: objectSchema(
        { u: defRef("Vec3"), v: defRef("Vec3") },
        ["u", "v"],
        "Of what was drawn on it, where it has tilted since; kept by the server.",
      ),
      motion: objectSchema(
        { m: { type: "array", items: numberSchema, minItems: 9, maxItems: 9 }, t: defRef("Vec3") },
        ["m", "t"],
        "How steps had moved its whole body by then; kept by the server.",
      ),
      frame: objectSchema(
        { origin: defRef("Vec3"), u: defRef("Vec3"), v: defRef("Vec3") },
        ["origin", "u", "v"],
        "Of what was drawn on it, once that has gone along with the body or the face; kept by the server.",
      ),
      reach: objectSchema({ u: SPAN, v: SPAN }, ["u", "v"], "Of a face that was drawn on; kept by the server."),
    },
    ["surface", "normal", "centroid", "area", "adjacentFaces"],
    "What a face looked like when it was referred to.",
  ),
  EdgeSignature: objectSchema(
    {
      curve: { enum: EDGE_CURVE_KINDS },
      midpoint: defRef("Vec3"),
      length: numberSchema,
      direction: vec3OrNull,
      neighbours: NEIGHBOURS,
      ahead: {
        type: "string",
        description: "Tells it from another edge with the same neighbours; kept by the server.",
      },
      pieces: PIECES,
      parted: { type: "string", description: "Its key once its flush faces part; kept by the server." },
      ...OF_COPIES,
    },
    ["curve", "midpoint", "length", "direction"],
    "What an edge looked like when it was referred to.",
  ),
  FaceRef: objectSchema(
    { bodyId: nonEmptyStringSchema, key: nonEmptyStringSchema, signature: defRef("FaceSignature") },
    ["bodyId", "key"],
    `A face by its stable key (faces.list). ${SIGNATURE_NOTE}`,
  ),
  EdgeRef: objectSchema(
    { bodyId: nonEmptyStringSchema, key: nonEmptyStringSchema, signature: defRef("EdgeSignature") },
    ["bodyId", "key"],
    `An edge by its stable key "<faceKeyA>|<faceKeyB>" (edges.list). ${SIGNATURE_NOTE}`,
  ),
  Selector: objectSchema(
    { bodyId: nonEmptyStringSchema, select: nonEmptyStringSchema },
    ["bodyId", "select"],
    'Faces or edges of one body by what they are: "+Z"/"-X" planar faces facing, or lines along, an axis; "|Z" parallel, "#Z" perpendicular to it; ">Z"/"<Z" the farthest along it, by centroid or midpoint; "%PLANE", "%CYLINDER", "%LINE", "%CIRCLE". Terms joined by " and " narrow one another from left to right.',
  ),
  FaceInput: { oneOf: [defRef("FaceRef"), defRef("Selector")] },
};

/**
 * Selector is registered with the face references and must be there too. It does not say whether
 * faces or edges are meant; the field that it is used in decides.
 */
export const EDGE_INPUT_DEFS: Readonly<Record<string, JsonSchema>> = {
  EdgeInput: { oneOf: [defRef("EdgeRef"), defRef("Selector")] },
};
