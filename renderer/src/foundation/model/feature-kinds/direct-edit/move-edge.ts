/*
 * Defines the step that moves an edge by a vector and checks its stored form.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { EdgeRef } from "../../references/face-and-edge-refs.ts";
import { fieldChecks } from "../field-checks.ts";

/** Moves an edge; the faces at it follow. */
export interface MoveEdgeFeature extends FeatureRecord {
  readonly kind: "moveEdge";
  readonly edge: EdgeRef;
  readonly vector: Vec3;
}

export const moveEdgeKind: FeatureKindDefinition<MoveEdgeFeature> = {
  kind: "moveEdge",
  module: "direct-edit",
  label: "Move Edge",
  // Both fields are required. Without the edge there is nothing to move, and a vector must be
  // stored even if it is [0, 0, 0].
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.edge("edge");
    check.vec3("vector");
  },
};
