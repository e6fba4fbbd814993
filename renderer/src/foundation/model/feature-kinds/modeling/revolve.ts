import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { validateAxisRef, type AxisRef } from "../../references/axis-refs.ts";
import { isSideNames, type SideNames } from "../../references/side-names.ts";
import { checkOperationFields, type BodyOperationFields } from "../body-operation.ts";
import { fieldChecks } from "../field-checks.ts";
import { profileSketchIds, profileUses, validateExtrudeProfileRef, type ExtrudeProfile } from "../profile-ref.ts";

export const MAX_HELIX_TURNS = 200;

export interface Helix {
  /** The rise of one turn; negative against the direction of the axis. */
  readonly pitch: number;
  readonly turns: number;
  readonly leftHanded?: boolean;
}

/** Profiles turned about an axis. */
export interface RevolveFeature extends FeatureRecord, BodyOperationFields {
  readonly kind: "revolve";
  readonly profile: ExtrudeProfile;
  readonly axis: AxisRef;
  /** In degrees; a helix takes its place. */
  readonly angle: number;
  readonly helix?: Helix;
  /** Absent until an edit; each flat side is called after the first curve with its middle in its plane until then. */
  readonly sideNames?: SideNames;
}

export const revolveKind: FeatureKindDefinition<RevolveFeature> = {
  kind: "revolve",
  module: "modeling",
  label: "Revolve",
  sketchIdsUsedBy: ({ profile, axis }) => [
    ...profileSketchIds(profile),
    ...(axis.kind === "sketchLine" ? [axis.featureId] : []),
  ],
  sketchProfilesUsedBy: ({ profile }) => profileUses(profile),
  formatCapabilities: [{ id: "revolve.helix", label: "Helical revolve", usedBy: ({ helix }) => helix !== undefined }],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.value("profile", validateExtrudeProfileRef);
    check.value("axis", validateAxisRef);
    check.num("angle");
    checkOperationFields(check);
    check.that("sideNames", isSideNames, "expected curves by the sides that are called after them");
    if (!check.has("helix")) return;
    const helix = check.object("helix");
    helix.num("pitch");
    helix.num("turns");
    helix.optionalBool("leftHanded");
  },
};
