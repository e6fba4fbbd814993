/*
 * Describes the contents of a sketch on two levels. SketchShape is a short form for input, given
 * by coordinates and sizes, which is turned into entities, constraints and dimensions; the other
 * definitions describe those parts themselves. Points hold the coordinates, and curves,
 * constraints and dimensions refer to them by id, so curves that name the same point stay joined.
 * The kinds of constraints and dimensions come from the sketch model, so the schema accepts a new
 * kind at once, but the texts about `refs` have to be extended by hand.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  idListSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { variantSchema } from "#foundation/basics/json-schema/variant-schema.ts";
import { CONSTRAINT_KINDS, DIMENSION_KINDS } from "#foundation/model/sketch/sketch.ts";

/**
 * A schema cannot look up an id, so it checks only for a non-empty string. That the point exists,
 * and is not the origin when a curve names it, has to be checked elsewhere.
 */
const pointId: JsonSchema = { type: "string", minLength: 1, description: "The id of a point of this sketch." };

/**
 * Any role name is let through, as the roles depend on the shape and its placement. They are not
 * always the field names: a circle is sent with `radius`, but its role is `diameter`, so a formula
 * for a radius of 5 must give 10.
 */
const shapeExpressions: JsonSchema = {
  type: "object",
  additionalProperties: nonEmptyStringSchema,
  description:
    'Formulas by role of the dimension, over document parameters and other dimensions: {"width": "length", "height": "width - 2 * wall"}.',
};

/**
 * Gives every kind of entity a required `id` and an optional `construction` flag, so a new kind
 * cannot forget them. The flag is added after the kind's own optional fields and would replace one
 * of the same name.
 */
const entity = (
  kind: string,
  required: Readonly<Record<string, JsonSchema>>,
  description?: string,
  optional: Readonly<Record<string, JsonSchema>> = {},
): JsonSchema =>
  variantSchema(kind, { id: nonEmptyStringSchema, ...required }, description, {
    ...optional,
    construction: { type: "boolean" },
  });

/**
 * Shared by the ellipse and its arc. The lengths of the semi-axes are not stored but follow from
 * the points: with the centre at (0, 0), `major` at (5, 0) and `minor` at (0, 3) they are 5 and 3.
 */
const ellipsePoints = { center: pointId, major: pointId, minor: pointId };

/** Whoever looks up only the method that adds a relation needs these too. */
export const constraintRefsSchema: JsonSchema = {
  ...idListSchema,
  description:
    'By kind: coincident two points; horizontal, vertical one line or two points; parallel, perpendicular two lines; tangent two curves, one of them round, or a spline and a curve that share an end; equal two lines or two round curves; fixed one point or curve; midpoint a point and a line; symmetric two points and a line or point; concentric two round curves; pointOnObject a point and a line, circle, arc or ellipse; translate four points p, q, a, b with q - p = b - a; rotate three points p, q, c: q is p turned about c by `value` degrees. "origin" is a point of every sketch.',
};
/**
 * For an angle the order of a line's own points counts, not just the line: swapping the ends of
 * one line turns 30 degrees into 150.
 */
export const dimensionRefsSchema: JsonSchema = {
  ...idListSchema,
  description:
    'By kind: distance one line, two points, a point and a line, or two parallel lines; horizontalDistance, verticalDistance one line or two points; radius, diameter one circle or arc; angle two lines, between the directions from their first points to their second ones. "origin" is a point of every sketch.',
};

/**
 * A dimension's `name` must be an identifier because formulas refer to it: "1d" is refused, while
 * "d1 / 2 + 3" gives 8 when d1 is 10. Its `value` may be 0 but not negative. Spline `handles` are
 * exactly two entries, one for each end, with `null` for an end that has none, as in `["p3",
 * null]`. A constraint's `value` is optional since most kinds do without it; `rotate` reads its
 * degrees there. `outline` of a text is required but may be empty, like `text` itself.
 */
export const SKETCH_DEFS: Readonly<Record<string, JsonSchema>> = {
  Vec2: {
    type: "array",
    items: numberSchema,
    minItems: 2,
    maxItems: 2,
    description: "[u, v] in mm, in the frame of the sketch.",
  },
  SketchShape: {
    description:
      "A shape that becomes entities, constraints and dimensions, dimensioned from the sketch origin as if drawn by hand.",
    oneOf: [
      variantSchema(
        "rectangle",
        { width: numberSchema, height: numberSchema },
        "Upright, either with a corner at (`x`, `y`) (roles x, y, width, height) or around `center` (roles width, height, and cx, cy away from the origin). A centred one never flips when a size changes.",
        { x: numberSchema, y: numberSchema, center: defRef("Vec2"), expressions: shapeExpressions },
      ),
      variantSchema(
        "circle",
        { cx: numberSchema, cy: numberSchema, radius: positiveNumberSchema },
        "Roles cx, cy, diameter.",
        { expressions: shapeExpressions },
      ),
    ],
  },
  SketchEntity: {
    description:
      'Geometry in (u, v), as it was last solved. Curves name their points by id; "origin" is the fixed origin, which only constraints and dimensions may name. Construction geometry bounds no profile.',
    oneOf: [
      entity("point", { x: numberSchema, y: numberSchema }),
      entity("line", { a: pointId, b: pointId }),
      entity("circle", { center: pointId, radius: positiveNumberSchema }),
      entity("arc", { center: pointId, start: pointId, end: pointId }, "Counter-clockwise from `start` to `end`."),
      entity(
        "ellipse",
        ellipsePoints,
        "`major` and `minor` are the ends of the semi-axes; the minor one is never the longer.",
      ),
      entity(
        "ellipticArc",
        { ...ellipsePoints, start: pointId, end: pointId },
        "Counter-clockwise from `start` to `end` on the ellipse.",
      ),
      entity(
        "spline",
        { mode: { enum: ["fit", "control"] }, points: { type: "array", items: pointId, minItems: 2 } },
        'Cubic. "fit" passes through its points, with `handles` as the ends of its end tangents; "control" takes them as the control polygon of a clamped B-spline. The same point first and last closes it.',
        {
          degree: { type: "integer", minimum: 1 },
          knots: { type: "array", items: numberSchema, description: "Only after a split." },
          handles: { type: "array", items: { type: ["string", "null"] }, minItems: 2, maxItems: 2 },
        },
      ),
      entity(
        "text",
        {
          anchor: pointId,
          text: { type: "string" },
          height: positiveNumberSchema,
          angle: numberSchema,
          font: nonEmptyStringSchema,
          outline: { type: "string" },
        },
        'Made by sketch.addText. `anchor` begins the baseline, `height` is the cap height in mm, `outline` holds the glyphs as SVG path data of cap height 1, so the document needs no font. Glyphs are profiles with the keys "<textId>.<n>".',
      ),
    ],
  },
  SketchConstraintKind: { enum: CONSTRAINT_KINDS },
  SketchDimensionKind: { enum: DIMENSION_KINDS },
  SketchConstraint: objectSchema(
    {
      id: nonEmptyStringSchema,
      kind: defRef("SketchConstraintKind"),
      refs: constraintRefsSchema,
      value: numberSchema,
    },
    ["id", "kind", "refs"],
  ),
  SketchDimension: objectSchema(
    {
      id: nonEmptyStringSchema,
      name: { type: "string", pattern: "^[A-Za-z_][A-Za-z0-9_]*$" },
      kind: defRef("SketchDimensionKind"),
      refs: dimensionRefsSchema,
      value: { type: "number", minimum: 0 },
      expression: {
        type: "string",
        description:
          'Such as "d1 / 2 + 3", over other driving dimensions of the sketch and document parameters; a changed parameter solves the sketch again.',
      },
      offset: { type: "number", description: "How far the label stands from the geometry." },
      along: { type: "number", description: "Where the label stands along it." },
      driven: { type: "boolean", description: "true: a reference dimension, which only measures." },
    },
    ["id", "name", "kind", "refs", "value"],
    "In mm, angles in degrees.",
  ),
};
