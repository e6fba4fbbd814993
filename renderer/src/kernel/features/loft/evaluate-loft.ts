/*
 * Resolves the profiles of a loft, checks them and its options, builds a solid through them and
 * applies it to the model in the chosen operation mode. The wires come in one of two ways: matched
 * sections when the loft is periodic or has guides, connectors or end conditions, and otherwise
 * the profiles' own outlines, adjusted for the library's alignment. Both give the same kind of
 * stack, so that building and keying the solid is shared. The checks come first because they name
 * the profile or option at fault.
 */
import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import {
  MAX_LOFT_MAGNITUDE,
  MIN_LOFT_MAGNITUDE,
  type LoftFeature,
} from "#foundation/model/feature-kinds/modeling/loft.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { keyProfileSolid } from "#kernel/operations/pieces/key-profile-solid.ts";
import { resolveProfiles, type ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

import { applyOperationMode, labelled } from "../apply-operation.ts";

import { alignableWires } from "./alignable-wires.ts";
import { checkOrder } from "./check-order.ts";
import { loftProfiles } from "./loft-profile.ts";
import { loftThrough } from "./loft-through.ts";
import { matchedSections, type LoftStack } from "./matched-sections.ts";

/** Makes a solid through profiles on different planes. */
export function evaluateLoft(feature: LoftFeature, state: EvaluationState, context: KernelContext): void {
  const profiles = singleProfiles(context, state, feature);
  const [first] = profiles;
  if (!first) throw new FeatureError(TOO_FEW);
  checkOptions(feature);
  const piece = failingAs(context, "Loft", () => {
    const outlines = loftProfiles(context.oc, profiles, feature.periodic === true);
    // Done before the two ways part, so that it holds for both of them.
    checkOrder(outlines, feature.periodic === true);
    // Being ruled is not enough for matching: a ruled loft without connectors leaves the alignment
    // to the library.
    const isMatched = feature.periodic === true || isSteered(feature);
    const stack = isMatched
      ? matchedSections(context, state, feature, outlines, first)
      : { wires: alignableWires(context.oc, profiles), segments: first.segments };
    return solidThrough(context, feature, stack, first.profileIndex, isMatched);
  });
  applyOperationMode(context, state, feature, piece, labelled(feature, "Loft"));
}

const TOO_FEW = "Select at least two profiles to loft";

function singleProfiles(
  context: KernelContext,
  state: EvaluationState,
  feature: LoftFeature,
): readonly ResolvedProfile[] {
  if (feature.profiles.length < 2) throw new FeatureError(TOO_FEW);
  const profiles = feature.profiles.map((ref, index) => {
    // Taking two is enough to tell one profile from none or several.
    const [only, second] = resolveProfiles(context, state, ref);
    if (!only || second) throw new FeatureError(`Loft profile ${index + 1} must be a single closed profile`);
    return only;
  });
  for (const [index, { center, normal }] of profiles.entries()) {
    const next = profiles[index + 1];
    // Only neighbours in the order are compared, and only if parallel; the outer absolute value
    // lets opposite normals count as parallel too.
    if (!next || Math.abs(Math.abs(vecDot(normal, next.normal)) - 1) >= 1e-9) continue;
    // The distance between the two planes along the normal. Discs side by side at one height give
    // 0, however far apart they are.
    if (Math.abs(vecDot(vecSub(next.center, center), normal)) < 1e-6) {
      throw new FeatureError(`Loft profiles ${index + 1} and ${index + 2} lie on the same plane`);
    }
  }
  return profiles;
}

/**
 * Empty lists don't count, but an end condition does even if it holds only default values.
 */
const isSteered = ({ guides = [], connectors = [], start, end }: LoftFeature): boolean =>
  guides.length + connectors.length > 0 || start !== undefined || end !== undefined;

function checkOptions(feature: LoftFeature): void {
  const { profiles, ruled, periodic, guides = [], start, end } = feature;
  const hasCondition = start !== undefined || end !== undefined;
  if (periodic) {
    if (profiles.length < 3) throw new FeatureError("A periodic loft needs at least three profiles");
    if (hasCondition) throw new FeatureError("A periodic loft has no ends: remove the start and end conditions");
    if (guides.length > 0) throw new FeatureError("A periodic loft cannot follow guides (they would have to close)");
    // End conditions and guides were refused above, so connectors alone lead here.
    if (isSteered(feature)) throw new FeatureError("A periodic loft takes no guides, connectors or end conditions");
  }
  // Connectors are left out on purpose of the condition: they only say which places are joined,
  // which straight sides can follow as well.
  if (ruled && (hasCondition || guides.length > 0)) {
    throw new FeatureError("Guides and end conditions need smooth sides (Sides: Smooth)");
  }
  for (const which of ["start", "end"] as const) {
    // A missing condition takes defaults that pass both checks, so it needs no case of its own.
    const { continuity = "g1", magnitude = 1 } = feature[which] ?? {};
    if (!["g1", "g2"].includes(continuity)) throw new FeatureError(`Loft: the ${which} condition must be G1 or G2`);
    // Written as a negated range so that NaN fails too, which it would not if each bound were
    // tested for being exceeded.
    if (!(magnitude >= MIN_LOFT_MAGNITUDE && magnitude <= MAX_LOFT_MAGNITUDE)) {
      throw new FeatureError(
        `Loft: the ${which} magnitude must be between ${MIN_LOFT_MAGNITUDE} and ${MAX_LOFT_MAGNITUDE}`,
      );
    }
  }
}

function solidThrough(
  context: KernelContext,
  { id, ruled, periodic }: LoftFeature,
  { wires, segments }: LoftStack,
  profileIndex: number,
  isMatched: boolean,
): NamedShape {
  // The history of the build goes on to the keying together with the segments, which must belong
  // to these same wires.
  const { shape, history } = loftThrough(context, wires, { ruled, periodic, isMatched });
  return keyProfileSolid(context, id, shape, { profileIndex, segments }, history);
}
