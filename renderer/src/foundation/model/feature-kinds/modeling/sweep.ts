/*
 * Describes a step that moves a profile along a path, with an optional twist, end scale, corner
 * style and start position. Absent options have a meaning of their own, so the definition tells a
 * missing value from a stored one both in its checks and in its format capabilities. The helpers
 * for profiles and paths supply the sketches that the step depends on, and the fields of the body
 * operation are checked last.
 */
import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { checkOperationFields, type BodyOperationFields } from "../body-operation.ts";
import { fieldChecks } from "../field-checks.ts";
import { checkPathRef, pathSketchIds, type PathRef } from "../path-ref.ts";
import { profileSketchIds, profileUses, validateExtrudeProfileRef, type ExtrudeProfile } from "../profile-ref.ts";

/** In degrees, either way. */
export const MAX_SWEEP_TWIST = 3600;
/**
 * Limits for a factor on the profile's size, where 1 leaves it as it is. The validation below asks
 * just for a positive scale and doesn't apply them.
 */
export const MIN_SWEEP_SCALE = 0.01;
export const MAX_SWEEP_SCALE = 100;

export const SWEEP_CORNERS = ["mitre", "round"] as const;
export const SWEEP_PROFILE_POSITIONS = ["intersection", "closestPoint", "closestEndpoint"] as const;
export type SweepProfilePosition = (typeof SWEEP_PROFILE_POSITIONS)[number];

/** Profiles without holes moved along a path. */
export interface SweepFeature extends FeatureRecord, BodyOperationFields {
  readonly kind: "sweep";
  readonly profile: ExtrudeProfile;
  readonly path: PathRef;
  /** Without it the profile turns with the path. */
  readonly orientation?: "parallel";
  /** Degrees from start to end. */
  readonly twist?: number;
  /** The size of the profile at the end. */
  readonly scale?: number;
  readonly corner?: (typeof SWEEP_CORNERS)[number];
  /** Without it the profile stays where it is. */
  readonly profilePosition?: SweepProfilePosition;
}

export const sweepKind: FeatureKindDefinition<SweepFeature> = {
  kind: "sweep",
  module: "modeling",
  label: "Sweep",
  // Profile and path can lie in different sketches, and both count. If they share one, its id
  // comes twice; a path of edges or a free line adds none.
  sketchIdsUsedBy: ({ profile, path }) => [...profileSketchIds(profile), ...pathSketchIds(path)],
  sketchProfilesUsedBy: ({ profile }) => profileUses(profile),
  formatCapabilities: [
    {
      id: "sweep.sketchCurves",
      label: "Sweep along sketch curves",
      // Paths of the other kinds, such as edges or the outline of a region, don't call for this
      // capability.
      usedBy: ({ path }) => path.kind === "sketchCurves",
    },
    {
      id: "sweep.orientation",
      label: "Sweep keeping the profile parallel",
      // Absent orientation means that the profile turns with the path, which needs no capability.
      usedBy: ({ orientation }) => orientation === "parallel",
    },
    { id: "sweep.twist", label: "Twisted sweep", usedBy: ({ twist = 0 }) => twist !== 0 },
    { id: "sweep.scale", label: "Scaled sweep", usedBy: ({ scale = 1 }) => scale !== 1 },
    { id: "sweep.corner", label: "Sweep corner style", usedBy: ({ corner }) => corner !== undefined },
    {
      id: "sweep.profilePosition",
      label: "Sweep profile position",
      // Being there is enough, whatever the value. Twist and scale differ: a stored twist of 0 or
      // scale of 1 counts as not used, just like an absent one.
      usedBy: ({ profilePosition }) => profilePosition !== undefined,
    },
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.value("profile", validateExtrudeProfileRef);
    check.value("path", checkPathRef);
    // There is a single value to store, since turning with the path is expressed by leaving the
    // field out.
    check.optionalOneOf("orientation", ["parallel"], 'expected "parallel" (absent: normal to the path)');
    check.optionalNum("twist");
    check.optionalPositive("scale");
    check.optionalOneOf("corner", SWEEP_CORNERS, 'expected "mitre" or "round"');
    check.optionalOneOf(
      "profilePosition",
      SWEEP_PROFILE_POSITIONS,
      `expected one of ${SWEEP_PROFILE_POSITIONS.join(", ")}`,
    );
    checkOperationFields(check);
  },
};
