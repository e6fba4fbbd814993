import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isRecord, isVec3 } from "#foundation/basics/values/value-tests.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import { checkOperationFields, type BodyOperationFields } from "../body-operation.ts";
import { fieldChecks } from "../field-checks.ts";
import { checkPathRef, pathSketchIds, type PathRef } from "../path-ref.ts";
import { profileSketchIds, profileUses, validateExtrudeProfileRef, type ExtrudeProfile } from "../profile-ref.ts";

export const MIN_LOFT_MAGNITUDE = 0.1;
export const MAX_LOFT_MAGNITUDE = 3;

/** How the sides leave the first or last profile: square to a sketch, or along the faces round a body's face. */
export interface LoftEndCondition {
  /** With "g2" they don't bend there either. */
  readonly continuity: "g1" | "g2";
  /** How long they keep that direction; 1 when absent. */
  readonly magnitude?: number;
}

/** A solid through single profiles on different planes, in their order. */
export interface LoftFeature extends FeatureRecord, BodyOperationFields {
  readonly kind: "loft";
  readonly profiles: readonly ExtrudeProfile[];
  /** Straight sides from profile to profile. */
  readonly ruled: boolean;
  /** Curves that touch every outline, and that the sides follow. */
  readonly guides?: readonly PathRef[];
  /** Closes from the last profile back to the first. */
  readonly periodic?: boolean;
  readonly start?: LoftEndCondition;
  readonly end?: LoftEndCondition;
  /** Each has one point on every outline; the sides join them. */
  readonly connectors?: readonly (readonly Vec3[])[];
}

export const loftKind: FeatureKindDefinition<LoftFeature> = {
  kind: "loft",
  module: "modeling",
  label: "Loft",
  sketchIdsUsedBy: ({ profiles, guides = [] }) => [
    ...profiles.flatMap(profileSketchIds),
    ...guides.flatMap(pathSketchIds),
  ],
  sketchProfilesUsedBy: ({ profiles }) => profiles.flatMap(profileUses),
  formatCapabilities: [
    { id: "loft.guides", label: "Loft along guide curves", usedBy: ({ guides = [] }) => guides.length > 0 },
    { id: "loft.periodic", label: "Periodic (closed) loft", usedBy: ({ periodic }) => periodic === true },
    {
      id: "loft.endConditions",
      label: "Loft start/end tangent conditions",
      usedBy: ({ start, end }) => start !== undefined || end !== undefined,
    },
    {
      id: "loft.connectors",
      label: "Loft connectors (mapping points)",
      usedBy: ({ connectors = [] }) => connectors.length > 0,
    },
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.list("profiles", validateExtrudeProfileRef);
    check.bool("ruled");
    checkOperationFields(check);
    if (check.has("guides")) check.list("guides", checkPathRef);
    check.optionalBool("periodic");
    check.optionalValue("start", checkEndCondition);
    check.optionalValue("end", checkEndCondition);
    const { connectors } = feature;
    if (
      connectors !== undefined &&
      !(Array.isArray(connectors) && connectors.length > 0 && connectors.every(isChain))
    ) {
      check.refuse("connectors", "expected a non-empty array of point lists (one per profile)");
    }
  },
};

const isChain = (points: unknown): boolean => Array.isArray(points) && points.length >= 2 && points.every(isVec3);

function checkEndCondition(value: unknown, path: string, context: ValidationContext): void {
  if (!isRecord(value) || (value.continuity !== "g1" && value.continuity !== "g2")) {
    context.fail(path, 'expected { continuity: "g1" | "g2", magnitude? }');
  }
  fieldChecks(value, path, context).optionalPositive("magnitude");
}
