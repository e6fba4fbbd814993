import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { fieldChecks } from "../field-checks.ts";
import { profileSketchIds, validateExtrudeProfileRef, type ExtrudeProfile } from "../profile-ref.ts";

/** Profiles raised on a face or engraved in it: projected onto a plane, or wrapped round a cylinder or a cone. */
export interface EmbossFeature extends FeatureRecord {
  readonly kind: "emboss";
  readonly profile: ExtrudeProfile;
  readonly face: FaceRef;
  /** A negative one engraves. */
  readonly depth: number;
  /** In degrees about the axis of a round face, or about the normal of a planar one. */
  readonly rotation?: number;
  /** Along a round face. */
  readonly shift?: number;
}

export const embossKind: FeatureKindDefinition<EmbossFeature> = {
  kind: "emboss",
  module: "modeling",
  label: "Emboss",
  sketchIdsUsedBy: ({ profile }) => profileSketchIds(profile),
  booleanResult: () => true,
  formatCapabilities: [
    { id: "emboss.rotation", label: "Emboss rotation", usedBy: ({ rotation = 0 }) => rotation !== 0 },
    { id: "emboss.shift", label: "Emboss shift along the face", usedBy: ({ shift = 0 }) => shift !== 0 },
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.value("profile", validateExtrudeProfileRef);
    check.face("face");
    check.num("depth");
    check.optionalNum("rotation");
    check.optionalNum("shift");
  },
};
