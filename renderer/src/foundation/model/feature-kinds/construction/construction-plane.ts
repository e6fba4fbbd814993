/*
 * Defines the step for a construction plane and checks its stored form. The kind of the definition
 * decides which references and numbers are checked, and the mesh forms share their checks and
 * format capability with construction axes. Besides the definition, a step can carry the way the
 * plane lay earlier, which withDrawnPlane records from the evaluated frame before an edit.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { validateAxisRef, type AxisRef } from "../../references/axis-refs.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { validatePlaneRef, type PlaneRef } from "../../references/plane-refs.ts";
import { fieldChecks, type FieldChecks } from "../field-checks.ts";

import { isMeshVertex, validateDatumPoint, type PointRef } from "./datum-point.ts";
import { checkMeshDatum, MESH_DATUM_CAPABILITY, type MeshDatum } from "./mesh-datum.ts";

/** Angles are in degrees. */
export type PlaneDefinition =
  | { readonly kind: "offset"; readonly base: PlaneRef; readonly distance: number }
  /** Through the axis, which lies parallel to the base. */
  | { readonly kind: "angle"; readonly base: PlaneRef; readonly axis: AxisRef; readonly angle: number }
  | { readonly kind: "threePoints"; readonly points: readonly PointRef[] }
  | { readonly kind: "midplane"; readonly a: PlaneRef; readonly b: PlaneRef }
  /** Touches a cylinder; the angle counts from u of its axis's frame. */
  | { readonly kind: "tangent"; readonly face: FaceRef; readonly angle: number }
  | (MeshDatum & { readonly kind: "meshFacet"; readonly normal: Vec3 });

export interface ConstructionPlaneFeature extends FeatureRecord {
  readonly kind: "constructionPlane";
  readonly definition: PlaneDefinition;
  readonly flip?: boolean;
  /** How the plane lay before the last edit: while it tilts, what was drawn on it keeps these axes. */
  readonly drawn?: { readonly normal: Vec3; readonly axes: { readonly u: Vec3; readonly v: Vec3 } };
}

export const constructionPlaneKind: FeatureKindDefinition<ConstructionPlaneFeature> = {
  kind: "constructionPlane",
  module: "construction",
  label: "Plane",
  formatCapabilities: [
    {
      ...MESH_DATUM_CAPABILITY,
      // Three points need the capability as soon as one of them is a mesh vertex; a facet always
      // does.
      usedBy: ({ definition }) =>
        definition.kind === "meshFacet" || (definition.kind === "threePoints" && definition.points.some(isMeshVertex)),
    },
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    checkDefinition(check.object("definition"));
    check.optionalBool("flip");
    // Steps without a recorded position are valid and end here, so a check for another field has
    // to go above this line. Once drawn is there, its normal and both axes are required.
    if (!check.has("drawn")) return;
    const drawn = check.object("drawn");
    drawn.vec3("normal");
    const axes = drawn.object("axes");
    axes.vec3("u");
    axes.vec3("v");
  },
};

function checkDefinition(check: FieldChecks): void {
  const kind = check.oneOf(
    "kind",
    ["offset", "angle", "threePoints", "midplane", "tangent", "meshFacet"],
    'expected "offset", "angle", "threePoints", "midplane", "tangent" or "meshFacet"',
  );
  switch (kind) {
    case "offset":
      check.value("base", validatePlaneRef);
      return check.num("distance");
    // Only the form is checked; whether the axis is parallel to the base depends on geometry that
    // validation doesn't have.
    case "angle":
      check.value("base", validatePlaneRef);
      check.value("axis", validateAxisRef);
      return check.num("angle");
    case "threePoints":
      // The type allows a list of any length, so the count is checked here: two or four points are
      // refused. The line after it then checks each point by itself.
      check.that("points", (points) => Array.isArray(points) && points.length === 3, "expected three points");
      return check.list("points", validateDatumPoint);
    case "midplane":
      check.value("a", validatePlaneRef);
      return check.value("b", validatePlaneRef);
    case "tangent":
      // The angle is required even when it is 0, as there is no default for it.
      check.face("face");
      return check.num("angle");
    case "meshFacet":
      return checkMeshDatum(check, "normal");
  }
}
