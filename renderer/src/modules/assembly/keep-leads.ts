import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { AssemblyJoint, JointLimits } from "#foundation/model/assembly/assembly-document.ts";
import { findFaceAlike } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { cylinderCrest } from "#foundation/model/crests/cylinder-crest.ts";
import { threadEntry } from "#foundation/model/crests/thread-entry.ts";
import { measureThreadLead } from "#foundation/model/crests/thread-lead.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";

import { isScrewOn, screwLimits } from "./proposals/screw-joint.ts";

/** What the thread under a screw joint asks of it. */
interface ThreadMotion {
  readonly lead: number;
  readonly hand: "right" | "left";
  /** Only for a part that is screwed on. */
  readonly limits?: JointLimits;
}

function threadMotion(
  { axis, screwOnId }: AssemblyJoint,
  { evaluation, features }: DocumentState,
): ThreadMotion | null {
  const body = axis?.kind === "face" ? findBody(evaluation, axis.face.bodyId) : undefined;
  const face = body && axis?.kind === "face" ? findFaceAlike(body, axis.face) : undefined;
  const crest = body && face ? cylinderCrest(body, face) : null;
  const thread = crest && measureThreadLead(crest);
  if (!thread) return null;
  const { lead, hand } = thread;
  const step = features.find(({ id }) => id === screwOnId);
  if (!step || !isScrewOn(step)) return { lead, hand };
  return { lead, hand, limits: { value: screwLimits(threadEntry(crest, step.otherEnd).length, step.advance, thread) } };
}

const sameRange = (a: JointLimits | undefined, b: JointLimits | undefined): boolean =>
  a?.value?.[0] === b?.value?.[0] && a?.value?.[1] === b?.value?.[1];

/** Only what still is as the former thread had it: the rest was set by hand. */
function follow(joint: AssemblyJoint, from: ThreadMotion, to: ThreadMotion): AssemblyJoint {
  const { lead, hand = "right", limits } = joint;
  if (lead !== from.lead || hand !== from.hand) return joint;
  const [low = 0, high = 0] = to.limits?.value ?? [];
  const movesLimits = low < high && sameRange(limits, from.limits);
  // An edit by the user would be refused while the joints form a cycle; this isn't about them.
  return withFields(joint, {
    lead: to.lead,
    ...(to.hand !== hand && { hand: to.hand === "left" ? to.hand : undefined }),
    ...(movesLimits && { limits: to.limits }),
  });
}

/** When a thread changes, so do the screw joints on it, within the same step of undo. */
export function keepLeadsWithThreads(): void {
  let known = new Map<string, ThreadMotion>();
  documentStore.subscribe((state, former) => {
    const { evaluation, assemblyDocument } = state;
    if (state.documentGeneration !== former.documentGeneration) known = new Map();
    if (evaluation === former.evaluation && assemblyDocument.assembly === former.assemblyDocument.assembly) return;
    const { assembly } = assemblyDocument;
    const joints = mapChanged(assembly.joints, (joint) => {
      const motion = joint.kind === "screw" ? threadMotion(joint, state) : null;
      if (!motion) return joint;
      const before = known.get(joint.id);
      known.set(joint.id, motion);
      return before ? follow(joint, before, motion) : joint;
    });
    if (joints !== assembly.joints) {
      documentStore.setState({ assemblyDocument: { ...assemblyDocument, assembly: { ...assembly, joints } } });
    }
  });
}
