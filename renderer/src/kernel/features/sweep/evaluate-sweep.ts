/*
 * Evaluates a sweep feature: it checks the options, resolves profiles and path, sweeps each
 * profile on its own, joins the pieces and applies them to the model by the feature's operation
 * mode. The options come first, so a bad twist or scale fails before any geometry is made.
 */
import {
  MAX_SWEEP_SCALE,
  MAX_SWEEP_TWIST,
  MIN_SWEEP_SCALE,
  type SweepFeature,
} from "#foundation/model/feature-kinds/modeling/sweep.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { joinPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { resolveProfiles } from "#kernel/sketches/resolve-profiles.ts";

import { applyOperationMode, labelled } from "../apply-operation.ts";
import { pathFrom } from "../path/edge-path.ts";
import { resolvePath } from "../path/resolve-path.ts";

import { profileOnPath } from "./position.ts";
import { sweepProfile } from "./sweep-profile.ts";

/** Moves profiles along a path. */
export function evaluateSweep(feature: SweepFeature, state: EvaluationState, context: KernelContext): void {
  const { oc } = context;
  checkOptions(feature);
  const profiles = resolveProfiles(context, state, feature.profile);
  const [first] = profiles;
  const pieces = failingAs(context, "Sweep", () => {
    const drawn = resolvePath(context, state, feature.path);
    // Sketch curves have no sense that the user could know of.
    const startsAtProfile = first && feature.path.kind === "sketchCurves" && !feature.profilePosition;
    // The first profile alone decides which end the path starts from, and the others follow the
    // same direction even if they lie nearer the other end.
    const path = startsAtProfile ? pathFrom(oc, drawn, first.center) : drawn;
    return profiles.map((profile) => sweepProfile(context, state, feature, profileOnPath(oc, profile, path, feature)));
  });
  const piece = joinPieces(context, state, feature.id, pieces);
  applyOperationMode(context, state, feature, piece, labelled(feature, "Sweep"));
}

/**
 * A missing twist or scale counts as 0 or 1, which changes nothing.
 */
function checkOptions({ twist = 0, scale = 1, orientation }: SweepFeature): void {
  // Written as a negation so that NaN, for which every comparison is false, is refused too. The
  // same goes for the scale.
  if (!(Math.abs(twist) <= MAX_SWEEP_TWIST)) {
    throw new FeatureError(`The sweep twist must be between -${MAX_SWEEP_TWIST}° and ${MAX_SWEEP_TWIST}°`);
  }
  if (!(scale >= MIN_SWEEP_SCALE && scale <= MAX_SWEEP_SCALE)) {
    throw new FeatureError(`The sweep end scale must be between ${MIN_SWEEP_SCALE} and ${MAX_SWEEP_SCALE}`);
  }
  // A twist within rounding of zero passes as none.
  if (orientation === "parallel" && Math.abs(twist) > 1e-9) {
    throw new FeatureError("A twist needs the profile normal to the path (Orientation: Normal to path)");
  }
}
