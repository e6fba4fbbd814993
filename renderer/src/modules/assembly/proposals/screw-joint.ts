/*
 * Builds screw joints from measured thread geometry. The motion and its wording serve two picked
 * threads as well as a screw-on step of the model. For such a step, the bodies lead to their
 * owning components, a crest on the target gives the axis, and its entry and lead give the limits.
 * Those count from where the step left the part, so angle zero is the screwed-on position.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import type { Range } from "#foundation/model/assembly/assembly-document.ts";
import { bodyOwnerRef } from "#foundation/model/assembly/assembly-scene.ts";
import {
  bestThreadCrest,
  crestFaceRef,
  cylinderCrest,
  type ThreadCrest,
} from "#foundation/model/crests/cylinder-crest.ts";
import { threadEntry, type ThreadEntry } from "#foundation/model/crests/thread-entry.ts";
import { measureThreadLead, type ThreadLead } from "#foundation/model/crests/thread-lead.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ScrewOnFeature } from "#foundation/model/feature-kinds/maker/threads.ts";

import {
  NOT_COMPONENTS,
  type JointProposal,
  type ProposalContext,
  type ProposalProblem,
  type ProposedMotion,
} from "./joint-proposal.ts";

/** Its axis points the way in. */
export const screwMotion = (
  crest: ThreadCrest,
  { into }: ThreadEntry,
  { lead, hand }: ThreadLead,
): Omit<ProposedMotion, "reason"> => ({
  kind: "screw",
  alternatives: ["revolute", "cylindrical"],
  axis: { kind: "face", face: crestFaceRef(crest) },
  lastAxis: { origin: crest.origin, direction: into },
  lead,
  ...(hand === "left" && { hand }),
});

/**
 * Converting back to a number drops trailing zeros: a lead of 1.25 reads "lead 1.25 mm", not
 * "1.2500".
 */
export const threadText = ({ lead, hand }: ThreadLead): string => `lead ${Number(lead.toFixed(4))} mm, ${hand}-hand`;

/** In degrees: back out to the entry, and on until two turns of the thread are left. */
export function screwLimits(length: number, advance: number, { lead, hand }: Omit<ThreadLead, "measured">): Range {
  const engaged = clamp(advance, 0, length);
  const degrees = (travel: number): number => round3((travel * 360) / lead);
  // For length 12, advance 4 and lead 1.5, 12 - 3 - 4 = 5 is left. Right-hand limits are then -960
  // to 1200 degrees. An advance of 10 leaves nothing, not a negative travel.
  const left = Math.max(0, length - 2 * lead - engaged);
  // A left-hand thread goes in with negative angles, so the two ends swap places and signs, and
  // the lower limit stays first.
  return hand === "right" ? [degrees(-engaged), degrees(left)] : [degrees(-left), degrees(engaged)];
}

export function screwOnJointProposal(
  { scene, evaluation }: ProposalContext,
  step: ScrewOnFeature,
): JointProposal | ProposalProblem {
  const [moved, target] = [findBody(evaluation, step.face.bodyId), findBody(evaluation, step.target.bodyId)];
  if (!moved || !target) return { problem: `"${step.name}" has no evaluated bodies` };
  const [child, parent] = [bodyOwnerRef(scene, moved.id), bodyOwnerRef(scene, target.id)];
  if (!child || !parent) return NOT_COMPONENTS;

  const face = findFace(target, step.target.key);
  // The target face of the step need not be a cylinder; then the best thread of the whole body
  // stands in.
  const crest = (face && cylinderCrest(target, face)) ?? bestThreadCrest(target);
  const movedCrest = bestThreadCrest(moved);
  if (!crest || !movedCrest) return { problem: "No modelled thread found on both parts" };
  const thread = measureThreadLead(crest) ?? measureThreadLead(movedCrest);
  if (!thread) return { problem: "The thread could not be measured (no helical flanks)" };

  // The axis direction and the length for the limits must come from this same entry, or the limits
  // would not fit the way in.
  const entry = threadEntry(crest, step.otherEnd);
  const value = screwLimits(entry.length, step.advance, thread);
  return {
    parent,
    child,
    ...screwMotion(crest, entry, thread),
    ...(value[0] < value[1] && { limits: { value } }),
    screwOnId: step.id,
    reason: `From "${step.name}": ${threadText(thread)}, zero where it is screwed on`,
  };
}
