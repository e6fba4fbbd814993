/*
 * An extrude turns a sketch profile or a face into material, and this definition tells the rest of
 * the program how to read such a step. From the profile it derives the sketches used and whether
 * the result counts as a boolean one; from the list of target bodies it derives a readable and
 * rewritable body list. Validation takes the profile first, then distance and operation, and last
 * the optional refinements, throwing at the first problem.
 */
import { isFiniteNumber, isRecord } from "#foundation/basics/values/value-tests.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import { MAX_TAPER_DEG, type FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { checkOperation, type BodyOperation } from "../body-operation.ts";
import { fieldChecks, isStringList } from "../field-checks.ts";
import { profileSketchIds, profileUses, validateExtrudeProfileRef, type ExtrudeProfile } from "../profile-ref.ts";

/**
 * Only `toObject` carries data, a face or a body to reach. The step's `distance` stays required
 * with each kind of extent.
 */
export type ExtrudeExtent =
  | { readonly kind: "distance" }
  | { readonly kind: "throughAll" }
  | {
      readonly kind: "toObject";
      readonly target:
        | { readonly kind: "face"; readonly face: FaceRef }
        | { readonly kind: "body"; readonly bodyId: string };
    };

/** Profiles pushed along the normal of their plane. */
export interface ExtrudeFeature extends FeatureRecord {
  readonly kind: "extrude";
  readonly profile: ExtrudeProfile;
  /** Negative against the normal. */
  readonly distance: number;
  readonly distanceExpression?: string;
  readonly symmetric: boolean;
  readonly operation: BodyOperation;
  /** The body that a join, cut or intersect acts on. */
  readonly targetBodyId?: string;
  /** Several bodies to cut through. */
  readonly targetBodyIds?: readonly string[];
  readonly extent?: ExtrudeExtent;
  /** How far the second side goes. */
  readonly distance2?: number;
  readonly startOffset?: number;
  /** In degrees. */
  readonly taper?: number;
  readonly resultBodyName?: string;
}

export const extrudeKind: FeatureKindDefinition<ExtrudeFeature> = {
  kind: "extrude",
  module: "document",
  label: "Extrude",
  expressionFields: ["distance"],
  signedExpressionFields: ["distance"],
  sketchIdsUsedBy: ({ profile }) => profileSketchIds(profile),
  sketchProfilesUsedBy: ({ profile }) => profileUses(profile),
  booleanResult: ({ profile }) => profile.kind === "face",
  // Steps without a list of targets have no body list, even if they name a single `targetBodyId`.
  // Otherwise the rest of the step is kept and the list put back whole: replacing `a, b` with `b`
  // gives the same step with `targetBodyIds` of `b`.
  bodyList: ({ targetBodyIds, ...step }) =>
    targetBodyIds && { ids: targetBodyIds, withIds: (ids) => ({ ...step, targetBodyIds: ids }) },
  formatCapabilities: [
    { id: "extrude.taper", label: "Extrude taper", usedBy: ({ taper = 0 }) => taper !== 0 },
    {
      id: "extrude.targetBodyIds",
      label: "Extrude cut through several bodies",
      // The default covers steps without the field, so only a list with at least one body calls
      // for this capability.
      usedBy: ({ targetBodyIds = [] }) => targetBodyIds.length > 0,
    },
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    validateExtrudeProfileRef(feature.profile, `${path}.profile`, context);
    check.num("distance");
    check.optionalStr("distanceExpression");
    check.bool("symmetric");
    checkOperation(check);
    check.optionalStr("targetBodyId");
    const { targetBodyIds, taper } = feature;
    // Absent and empty differ: leaving the list out is fine, but `[]` is refused, as is a list
    // with a non-string in it.
    if (targetBodyIds !== undefined && !(isStringList(targetBodyIds) && targetBodyIds.length > 0)) {
      context.fail(`${path}.targetBodyIds`, "expected a non-empty array of body ids");
    }
    if (feature.extent !== undefined) validateExtent(feature.extent, `${path}.extent`, context);
    check.optionalSize("distance2");
    check.optionalNum("startOffset");
    // Both limits are included and the sign is free: with a limit of 80, a taper of 80 passes and
    // -80.5 is refused. The finiteness test comes first, so `Math.abs` only sees real numbers.
    if (taper !== undefined && !(isFiniteNumber(taper) && Math.abs(taper) <= MAX_TAPER_DEG)) {
      context.fail(`${path}.taper`, `expected a number of degrees between -${MAX_TAPER_DEG} and ${MAX_TAPER_DEG}`);
    }
    check.optionalStr("resultBodyName");
  },
};

/**
 * The extent arrives as unknown data, so each level must prove to be a record before its fields
 * are read. The paths grow with the nesting, as in `extent.target.kind`.
 */
function validateExtent(extent: unknown, path: string, context: ValidationContext): void {
  if (!isRecord(extent)) context.fail(path, "expected an object");
  const message = 'expected "distance", "throughAll" or "toObject"';
  fieldChecks(extent, path, context).oneOf("kind", ["distance", "throughAll", "toObject"], message);
  // The other two kinds end here; a stray `target` on them is not looked at.
  if (extent.kind !== "toObject") return;

  const { target } = extent;
  if (!isRecord(target)) context.fail(`${path}.target`, "expected an object");
  if (target.kind === "face") context.faceRef(target.face, `${path}.target.face`);
  else if (target.kind === "body") fieldChecks(target, `${path}.target`, context).str("bodyId");
  else context.fail(`${path}.target.kind`, 'expected "face" or "body"');
}
