/*
 * Defines the step for a construction axis and checks its stored form. The definition is a union
 * told apart by its kind: the validator opens it as a nested object, reads the kind, and then
 * checks the fields which that kind needs. Axes that rest on a mesh also report a format
 * capability.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { EdgeRef, FaceRef } from "../../references/face-and-edge-refs.ts";
import { validatePlaneRef, type PlaneRef } from "../../references/plane-refs.ts";
import { fieldChecks, type FieldChecks } from "../field-checks.ts";

import { isMeshVertex, validateDatumPoint, type PointRef } from "./datum-point.ts";
import { checkMeshDatum, MESH_DATUM_CAPABILITY, type MeshDatum } from "./mesh-datum.ts";

/**
 * A new kind also needs an entry in the list and a case in the switch of checkDefinition, and one
 * that uses a mesh belongs in usedBy too.
 */
export type AxisDefinition =
  /** Along a straight edge, or through the middle of a circular one. */
  | { readonly kind: "edge"; readonly edge: EdgeRef }
  | { readonly kind: "twoPoints"; readonly a: PointRef; readonly b: PointRef }
  | { readonly kind: "cylinder"; readonly face: FaceRef }
  | { readonly kind: "planes"; readonly a: PlaneRef; readonly b: PlaneRef }
  | (MeshDatum & { readonly kind: "meshCylinder"; readonly dir: Vec3 });

export interface ConstructionAxisFeature extends FeatureRecord {
  readonly kind: "constructionAxis";
  readonly definition: AxisDefinition;
  readonly flip?: boolean;
}

export const constructionAxisKind: FeatureKindDefinition<ConstructionAxisFeature> = {
  kind: "constructionAxis",
  module: "construction",
  label: "Axis",
  formatCapabilities: [
    {
      ...MESH_DATUM_CAPABILITY,
      // One mesh vertex is enough: an axis from a "point" to a "meshVertex" counts as using a
      // mesh, one between two edge ends doesn't.
      usedBy: ({ definition }) =>
        definition.kind === "meshCylinder" ||
        (definition.kind === "twoPoints" && [definition.a, definition.b].some(isMeshVertex)),
    },
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    checkDefinition(check.object("definition"));
    check.optionalBool("flip");
  },
};

function checkDefinition(check: FieldChecks): void {
  // The kind comes first because it decides which fields are looked at; those of other kinds are
  // left unchecked.
  const kind = check.oneOf(
    "kind",
    ["edge", "twoPoints", "cylinder", "planes", "meshCylinder"],
    'expected "edge", "twoPoints", "cylinder", "planes" or "meshCylinder"',
  );
  switch (kind) {
    case "edge":
      return check.edge("edge");
    case "twoPoints":
      check.value("a", validateDatumPoint);
      return check.value("b", validateDatumPoint);
    case "cylinder":
      return check.face("face");
    case "planes":
      check.value("a", validatePlaneRef);
      return check.value("b", validatePlaneRef);
    case "meshCylinder":
      // The direction is stored as "dir" here and as "normal" for planes, so the shared check is
      // told the name.
      return checkMeshDatum(check, "dir");
  }
}
