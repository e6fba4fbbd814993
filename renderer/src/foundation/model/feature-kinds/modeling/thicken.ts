/*
 * Describes a step that gives faces or profiles a thickness and makes a solid of them. The kind of
 * the source decides which of its fields is checked and whether the step depends on a sketch.
 * Direction and operation are held to the lists declared here, from which their types are derived
 * too.
 */
import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import type { BodyOperationFields } from "../body-operation.ts";
import { fieldChecks } from "../field-checks.ts";
import { profileSketchIds, validateExtrudeProfileRef, type ExtrudeProfile } from "../profile-ref.ts";

export const THICKEN_DIRECTIONS = ["outside", "inside", "both"] as const;
export const THICKEN_OPERATIONS = ["new", "join", "cut"] as const;

export type ThickenSource =
  | { readonly kind: "faces"; readonly faces: readonly FaceRef[] }
  | { readonly kind: "profile"; readonly profile: ExtrudeProfile };

/** Faces of a body, or profiles, turned into a solid of a thickness. */
export interface ThickenFeature extends FeatureRecord, BodyOperationFields {
  readonly kind: "thicken";
  readonly source: ThickenSource;
  readonly thickness: number;
  readonly thicknessExpression?: string;
  /** Outside is where the normal points. */
  readonly direction: (typeof THICKEN_DIRECTIONS)[number];
  readonly operation: (typeof THICKEN_OPERATIONS)[number];
}

export const thickenKind: FeatureKindDefinition<ThickenFeature> = {
  kind: "thicken",
  module: "modeling",
  label: "Thicken",
  expressionFields: ["thickness"],
  // Faces as a source bring no sketch. A profile brings one only if it is of a sketch, as it can
  // be a planar face too.
  sketchIdsUsedBy: ({ source }) => (source.kind === "profile" ? profileSketchIds(source.profile) : []),
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    const source = check.object("source");
    // Any kind but these two fails in oneOf, so the else branch is left with profiles alone.
    if (source.oneOf("kind", ["faces", "profile"], 'expected "faces" or "profile"') === "faces")
      source.faceList("faces");
    else source.value("profile", validateExtrudeProfileRef);
    check.num("thickness");
    check.optionalStr("thicknessExpression");
    check.oneOf("direction", THICKEN_DIRECTIONS);
    // The fields of the body operation are checked one by one, without checkOperationFields, and
    // the operation has to be new, join or cut. A field added to BodyOperationFields is checked
    // here only if it gets a line of its own.
    check.oneOf("operation", THICKEN_OPERATIONS);
    check.optionalStr("targetBodyId");
    check.optionalStr("resultBodyName");
  },
};
