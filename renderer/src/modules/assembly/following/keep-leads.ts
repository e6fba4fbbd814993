import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { Assembly, AssemblyCoupling, AssemblyJoint, Range } from "#foundation/model/assembly/assembly-document.ts";
import { findFaceAlike } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { cylinderCrest } from "#foundation/model/crests/cylinder-crest.ts";
import { threadEntry } from "#foundation/model/crests/thread-entry.ts";
import { measureThreadLead } from "#foundation/model/crests/thread-lead.ts";
import { bodyMotion } from "#foundation/model/evaluation/body-motion.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { isScrewOn } from "#foundation/model/feature-kinds/maker/threads.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";

import { screwLimits } from "../proposals/screw-joint.ts";

import { reversedRange } from "./reversed-turn.ts";

/** What the thread under a screw joint asks of it. */
interface ThreadMotion {
  readonly lead: number;
  readonly hand: "right" | "left";
  /** Only for a part that is screwed on; about an axis that points the way in. */
  readonly range?: Range;
  /** With the thread. */
  readonly body: ResultBody;
}

function threadMotion(
  { axis, screwOnId }: AssemblyJoint,
  { evaluation, features }: DocumentState,
): ThreadMotion | null {
  const body = axis?.kind === "face" ? findBody(evaluation, axis.face.bodyId) : undefined;
  const face = body && axis?.kind === "face" ? findFaceAlike(body, axis.face) : undefined;
  const crest = body && face ? cylinderCrest(body, face) : null;
  const thread = crest && measureThreadLead(crest);
  if (!body || !thread) return null;
  const { lead, hand } = thread;
  const step = features.find(({ id }) => id === screwOnId);
  if (!step || !isScrewOn(step)) return { lead, hand, body };
  return { lead, hand, body, range: screwLimits(threadEntry(crest, step.otherEnd).length, step.advance, thread) };
}

const isSameRange = (a: Range, b: Range): boolean => a[0] === b[0] && a[1] === b[1];

/** The range that follows from the new thread; null where the limits were not the former thread's. */
function followingRange({ limits }: AssemblyJoint, from: ThreadMotion, to: ThreadMotion): Range | null {
  if (!limits?.value || !from.range || !to.range || to.range[0] >= to.range[1]) return null;
  const pointsOut = !isSameRange(limits.value, from.range);
  if (pointsOut && !isSameRange(limits.value, reversedRange(from.range))) return null;
  // A mirrored joint counts as before, which turns its axis round.
  const isMirrored = to.hand !== from.hand && bodyMotion(from.body, to.body)?.isMirrored === true;
  return pointsOut === isMirrored ? to.range : reversedRange(to.range);
}

/** Only what still is as the former thread had it: the rest was set by hand. */
function follow(joint: AssemblyJoint, from: ThreadMotion, to: ThreadMotion): AssemblyJoint {
  const { lead, hand = "right" } = joint;
  if (lead !== from.lead || hand !== from.hand) return joint;
  const value = followingRange(joint, from, to);
  // An edit by the user would be refused while the joints form a cycle; this isn't about them.
  return withFields(joint, {
    lead: to.lead,
    ...(to.hand !== hand && { hand: to.hand === "left" ? to.hand : undefined }),
    ...(value && { limits: { value } }),
  });
}

/** How much further a screw turns on its new thread for the same way. A mirrored one goes its way mirrored. */
function turnsForSameWay(from: ThreadMotion, to: ThreadMotion): number {
  const isReversed = to.hand !== from.hand && bodyMotion(from.body, to.body)?.isMirrored !== true;
  return (isReversed ? -from.lead : from.lead) / to.lead;
}

/** What a coupling slides along with a screw keeps going with it, as the jaw of a vice does with its spindle. */
function withSameWays(
  coupling: AssemblyCoupling,
  { joints }: Assembly,
  turns: ReadonlyMap<string, number>,
): AssemblyCoupling {
  const { gears } = coupling;
  const slides = joints.filter(({ kind }) => kind === "slider").map(({ id }) => Math.abs(gears[id] ?? 0));
  const changed = joints.flatMap(({ id, lead = 0 }) => {
    const [ratio = 0, more = 1] = [gears[id], turns.get(id)];
    const way = Math.abs(ratio * lead) / 360;
    const isShared = way > 0 && slides.some((slide) => Math.abs(slide - way) < 1e-3 * way);
    return isShared && more !== 1 ? [[id, ratio * more] as const] : [];
  });
  return changed.length > 0 ? { ...coupling, gears: { ...gears, ...Object.fromEntries(changed) } } : coupling;
}

/** When a thread changes, so do the screw joints on it, within the same step of undo. */
export function keepLeadsWithThreads(): void {
  let known = new Map<string, ThreadMotion>();
  documentStore.subscribe((state, former) => {
    const { evaluation, assemblyDocument } = state;
    if (state.documentGeneration !== former.documentGeneration) known = new Map();
    if (evaluation === former.evaluation && assemblyDocument.assembly === former.assemblyDocument.assembly) return;
    const { assembly } = assemblyDocument;
    const turns = new Map<string, number>();
    const joints = mapChanged(assembly.joints, (joint) => {
      const motion = joint.kind === "screw" ? threadMotion(joint, state) : null;
      if (!motion) return joint;
      const before = known.get(joint.id);
      known.set(joint.id, motion);
      const followed = before ? follow(joint, before, motion) : joint;
      if (before && followed !== joint) turns.set(joint.id, turnsForSameWay(before, motion));
      return followed;
    });
    if (joints !== assembly.joints) {
      const couplings = mapChanged(assembly.couplings, (coupling) => withSameWays(coupling, assembly, turns));
      const followed = { ...assembly, joints, couplings };
      documentStore.setState({ assemblyDocument: { ...assemblyDocument, assembly: followed } });
    }
  });
}
