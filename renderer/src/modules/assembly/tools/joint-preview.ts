/*
 * Works out what the joint tool would make of its picks before anything is committed. For a new
 * joint the picks are tried in a copy of the assembly and give a proposal, which then takes on the
 * tool's direction and kind; for an existing joint only a new axis is resolved. Results are
 * remembered for the last input, so repeated calls with the same tool and scene get the same
 * record. Failures come back as a problem text, not as an exception.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { JointAxis, JointKind, ResolvedAxis } from "#foundation/model/assembly/assembly-document.ts";
import { bodyOwnerRef, buildAssemblyScene, type AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { reversedAxis } from "#foundation/model/assembly/axes/placed-axis.ts";
import { resolveJointAxis } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { addComponent } from "#foundation/model/assembly/edits/components.ts";
import { edgeRefAt, faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

import type { JointTool } from "../joint-tool-store.ts";
import { proposalAxis, type JointPick, type JointProposal, type ProposalProblem } from "../proposals/joint-proposal.ts";
import { proposeJoint } from "../proposals/propose-joint.ts";

/** What Done would make of the picks. */
export interface JointPreview {
  readonly proposal: JointProposal | null;
  readonly problem: string | null;
  readonly axis: ResolvedAxis | null;
  readonly kind: JointKind | null;
}

/**
 * Base for the other results, which replace only the fields they know.
 */
const NO_PREVIEW: JointPreview = { proposal: null, problem: null, axis: null, kind: null };

/** Changes nothing: a body that belongs to no part is a component for this question alone. */
const previewJointProposal = rememberLast((scene: AssemblyScene, moving: JointPick, fixed: JointPick) => {
  const { features, evaluation } = documentStore.getState();
  // A copy, because the loop adds entries that must not reach the items store.
  const parent = { ...itemsStore.getState().parent };
  let { assembly } = scene;
  // The set keeps two picks on one body from adding the same component twice.
  for (const bodyId of new Set([moving.bodyId, fixed.bodyId])) {
    if (bodyOwnerRef(scene, bodyId)) continue;
    const folderId = `preview-${bodyId}`;
    // The temporary component needs both: its entry in the assembly, and the body filed under the
    // same id in the copied parents. buildAssemblyScene gets the two together.
    parent[bodyItemKey(bodyId)] = folderId;
    ({ assembly } = addComponent(assembly, folderId, bodyId));
  }
  const trial = buildAssemblyScene(assembly, features, evaluation, { parent });
  return proposeJoint({ scene: trial, evaluation, features }, moving, fixed);
});

export function withDirection(proposal: JointProposal, { reverse }: Pick<JointTool, "reverse">): JointProposal {
  const { lastAxis } = proposal;
  // Reverses a copy of the proposal, since the original is remembered and would otherwise flip
  // again at each use. A proposal without a last axis stays as it is.
  return reverse && lastAxis ? { ...proposal, lastAxis: reversedAxis(lastAxis) } : proposal;
}

/** A new axis for a joint, in the sense that its last one had. */
export function jointAxisFromPick(
  { kind, bodyId, key }: JointPick,
  last: ResolvedAxis | undefined,
): { readonly axis: JointAxis; readonly lastAxis: ResolvedAxis } | ProposalProblem {
  const { evaluation } = documentStore.getState();
  const face = kind === "face" ? faceRefAt(evaluation, bodyId, key) : null;
  const edge = kind === "edge" ? edgeRefAt(evaluation, bodyId, key) : null;
  // Only the lookup that matches the pick's kind can find something; if it finds nothing, the axis
  // is null.
  const axis: JointAxis | null = face ? { kind: "face", face } : edge && { kind: "edge", edge };
  if (!axis) return { problem: "That face or edge is gone: pick another one" };
  // The key is left out, not set to undefined, when there is no former axis to follow.
  const lastAxis = resolveJointAxis({ axis, ...(last && { lastAxis: last }) }, evaluation);
  return lastAxis ? { axis, lastAxis } : { problem: "Pick a round face, a plane, or a straight or circular edge" };
}

const previewOf = rememberLast((tool: JointTool, scene: AssemblyScene): JointPreview => {
  const { moving, fixed, fixJointId } = tool;
  const joint = scene.assembly.joints.find(({ id }) => id === fixJointId);
  if (joint) {
    // Without a pick this is null, which gives neither an axis nor a problem.
    const found = moving && jointAxisFromPick(moving, joint.lastAxis);
    if (found && "problem" in found) return { ...NO_PREVIEW, kind: joint.kind, problem: found.problem };
    return { ...NO_PREVIEW, kind: joint.kind, axis: found?.lastAxis ?? null };
  }
  if (!moving || !fixed) return NO_PREVIEW;
  // Remembered apart from the tool: a change of kind, limits or direction need not propose anew
  // while the scene and both picks are the same records.
  const answer = previewJointProposal(scene, moving, fixed);
  if ("problem" in answer) return { ...NO_PREVIEW, problem: answer.problem };
  const proposal = withDirection(answer, tool);
  // The user's kind overrides the proposed one here, while `proposal.kind` keeps what was
  // proposed, so the card can compare the two.
  const kind = tool.kind ?? proposal.kind;
  // A fixed joint has no motion, hence no axis to show.
  const axis = kind === "fixed" ? null : proposalAxis(proposal, documentStore.getState().evaluation);
  return { proposal, problem: null, axis, kind };
});

/** The same record until the tool or the model changes. */
export const jointToolPreview = (tool: JointTool): JointPreview => previewOf(tool, currentAssemblyScene());
