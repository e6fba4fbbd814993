/*
 * Describes, as JSON schemas, the parameters that construction plane and construction axis steps
 * take through the API. Small shared schemas are built first, two helpers combine them into
 * variants and whole parameter objects, and the exported record joins those with a label and a
 * summary for each kind of step.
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
 * References by name, so these strings must match the names of the shared definitions.
 */
const plane = defRef("SketchPlane");
const point = defRef("PointRef");
const face = defRef("FaceInput");
/**
 * Triangles are counted from 0. The upper bound depends on the mesh and can't be stated here;
 * `indexIn` in resolve-mesh-datum.ts tests it.
 */
const mesh = objectSchema({ meshId: nonEmptyStringSchema, triangle: { type: "integer", minimum: 0 } }, [
  "meshId",
  "triangle",
]);

/**
 * The caller has to name just the mesh and triangle; point, direction and size are passed apart
 * from them, as values the server fills in. `direction` is the name of a property: "normal" for a
 * facet, "dir" for a cylinder.
 */
const onMesh = (kind: string, direction: string, description: string): JsonSchema =>
  variantSchema(kind, { mesh }, description, {
    point: defRef("Vec3"),
    [direction]: defRef("Vec3"),
    size: numberSchema,
  });

/**
 * `oneOf` demands that exactly one of the definitions matches. Only `definition` is required, so
 * `flip` and whatever comes in `more` may be left out.
 */
const datumParams = (more: Readonly<Record<string, JsonSchema>>, ...definitions: readonly JsonSchema[]): JsonSchema =>
  objectSchema({ definition: { oneOf: definitions }, flip: flagSchema, ...more }, ["definition"]);

const axes = objectSchema({ u: defRef("Vec3"), v: defRef("Vec3") }, ["u", "v"]);
/**
 * Optional as a whole, but once present it needs both the normal and the two axes.
 */
const drawn = objectSchema(
  { normal: defRef("Vec3"), axes },
  ["normal", "axes"],
  "How the plane lay before the last edit, so that what is drawn on it doesn't turn; kept by the server.",
);

/**
 * The keys are the step kinds, the same strings that list-datums.ts looks up. Planes add `drawn`
 * to their parameters; axes pass an empty record and so have just `definition` and `flip`. Each
 * mesh variant is resolved by resolve-mesh-datum.ts under the same `kind`, so a renamed variant
 * has to change there too.
 */
export const constructionKindSpecs: Readonly<Record<string, ApiFeatureKindSpec>> = {
  constructionPlane: {
    label: "Plane",
    summary:
      'Construction plane (no body): offset from a plane/face, at an angle about an axis, through three points, midplane between two parallel planes/faces, tangent to a cylindrical face, or on a flat region of a reference mesh (Block 12). Usable as a sketch plane, mirror/split plane and section plane by `{kind: "construction", featureId}`.',
    params: datumParams(
      { drawn },
      variantSchema("offset", { base: plane, distance: numberSchema }),
      variantSchema(
        "angle",
        { base: plane, axis: defRef("AxisRef"), angle: numberSchema },
        "Through `axis` (parallel to `base`), turned `angle` degrees from `base`.",
      ),
      variantSchema("threePoints", { points: { ...listSchema(point, 3), maxItems: 3 } }),
      variantSchema("midplane", { a: plane, b: plane }),
      variantSchema(
        "tangent",
        { face, angle: numberSchema },
        "`angle` degrees around the cylinder axis, from the axis frame u.",
      ),
      onMesh(
        "meshFacet",
        "normal",
        "On a reference mesh (Block 12): the plane of the flat region around `mesh.triangle`. `point`, `normal` and `size` are filled by the server.",
      ),
    ),
  },
  constructionAxis: {
    label: "Axis",
    summary:
      'Construction axis (no body): along a straight edge (a circular edge: its axis), through two points, the axis of a cylindrical face, the intersection of two planes, or the axis of a faceted cylinder of a reference mesh (Block 12; points may be mesh vertices). Usable as revolve/pattern/rotate axis and mirror line by `{kind: "construction", featureId}`.',
    params: datumParams(
      {},
      variantSchema("edge", { edge: defRef("EdgeInput") }),
      variantSchema("twoPoints", { a: point, b: point }),
      variantSchema("cylinder", { face }),
      variantSchema("planes", { a: plane, b: plane }),
      onMesh(
        "meshCylinder",
        "dir",
        "On a reference mesh (Block 12): the axis of the full faceted cylinder (round hole or shaft) `mesh.triangle` belongs to. `point`, `dir` and `size` are filled by the server.",
      ),
    ),
  },
};
