import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { fieldChecks } from "../field-checks.ts";

/** Extends or trims faces of one body until they lie on the surface of another face. */
export interface ReplaceFaceFeature extends FeatureRecord {
  readonly kind: "replaceFace";
  readonly faces: readonly FaceRef[];
  readonly target: FaceRef;
  /** Takes the far side of a curved target. */
  readonly flip?: boolean;
  /** Any face goes onto any surface, and the neighbours follow; without it only planes onto planes and cylinders. */
  readonly follow?: boolean;
}

export const replaceFaceKind: FeatureKindDefinition<ReplaceFaceFeature> = {
  kind: "replaceFace",
  module: "direct-edit",
  label: "Replace Face",
  formatCapabilities: [
    { id: "replaceFace.flip", label: "Replace Face with flipped alignment", usedBy: ({ flip }) => flip === true },
    {
      id: "replaceFace.follow",
      label: "Replace Face with neighbours following and any surfaces",
      usedBy: ({ follow }) => follow === true,
    },
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.faceList("faces");
    check.face("target");
    check.optionalBool("flip");
    check.optionalBool("follow");
  },
};
