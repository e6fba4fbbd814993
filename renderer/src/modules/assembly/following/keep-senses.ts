import { vecAdd, vecDot, vecNegate, vecSub } from "#foundation/basics/math/vec3.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { RigidTransform } from "#foundation/geometry/placement.ts";
import type { AssemblyJoint, JointAxis, ResolvedAxis } from "#foundation/model/assembly/assembly-document.ts";
import { reversedAxis } from "#foundation/model/assembly/axes/placed-axis.ts";
import { resolveAxisRef, resolveJointAxis } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { bodyMotion, liesAsBefore, type BodyMotion } from "#foundation/model/evaluation/body-motion.ts";
import { bodyPlacement, motionBetween } from "#foundation/model/evaluation/body-placement.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { turnOfRebuilt } from "#foundation/model/evaluation/turn-of-rebuilt.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";

import { bodyOfAxis } from "../body-of-axis.ts";

import { axisAlongBlend, axisOnSameLine, renumberedAxis } from "./renumbered-axis.ts";
import { withTurnReversed } from "./reversed-turn.ts";

interface AxisOnBody {
  readonly joint: AssemblyJoint;
  readonly body: ResultBody;
  readonly live: ResolvedAxis;
  readonly bodies: readonly ResultBody[];
  readonly placement: RigidTransform;
  readonly rollbackBefore: string | null;
}

/** How the joint's parts were moved: by the body with the axis, unless that can't tell. */
function motionOf({ joint, body, bodies, ...last }: AxisOnBody, state: DocumentState): BodyMotion | null {
  const { evaluation, features, rollbackBefore } = state;
  const now = findBody(evaluation, body.id);
  if (!now || now === body) return null;
  if (rollbackBefore !== last.rollbackBefore) {
    // Too much may differ between two places in the History for the bodies to tell.
    const placement = bodyPlacement(body.id, features, evaluation);
    if (!sameContent(placement, last.placement)) return motionBetween(last.placement, placement);
  }
  if (!liesAsBefore(body, now)) return bodyMotion(body, now);
  const { ownerOf } = currentAssemblyScene(state).membership;
  const parts = new Set([joint.parent, joint.child].map(componentRefKey));
  for (const other of bodies) {
    const after = parts.has(ownerOf.get(other.id) ?? "") ? findBody(evaluation, other.id) : undefined;
    if (after && after !== other && !liesAsBefore(other, after)) return bodyMotion(other, after);
  }
  return null;
}

/** On the face or edge on which it lay, or on one like it once that is gone. */
function followedAxis(
  axis: JointAxis,
  before: AxisOnBody,
  body: ResultBody,
  motion: BodyMotion | null,
  state: DocumentState,
): JointAxis {
  const { evaluation, rollbackBefore } = state;
  const followed = renumberedAxis(axis, { before: before.body, after: body, motion });
  // Further back in the History it may only not be there yet.
  if (rollbackBefore !== null || resolveAxisRef(followed, evaluation)) return followed;
  const onSameLine = axisOnSameLine(axis, body, before.live);
  const alongBlend = before.joint.kind === "slider" ? axisAlongBlend(axis, body, before.live) : undefined;
  return onSameLine ?? alongBlend ?? axisOnOtherPart(axis, before, state) ?? followed;
}

/** Two plates that are hinged at an edge both have it, also once that of one is rounded. */
function axisOnOtherPart(axis: JointAxis, { joint, live }: AxisOnBody, state: DocumentState): JointAxis | undefined {
  if (axis.kind !== "edge" || axis.edge.signature.curve !== "line") return undefined;
  const { ownerOf } = currentAssemblyScene(state).membership;
  const parts = new Set([joint.parent, joint.child].map(componentRefKey));
  for (const other of state.evaluation.bodies) {
    const found = parts.has(ownerOf.get(other.id) ?? "") && axisOnSameLine(axis, other, live);
    if (found) return found;
  }
  return undefined;
}

/** The present axis the other way round, where its body has been turned so and has other faces too now. */
function turnedAxis({ body, live: last }: AxisOnBody, now: ResultBody, live: ResolvedAxis): ResolvedAxis | null {
  const turn = body === now || liesAsBefore(body, now) ? null : turnOfRebuilt(body, now);
  const isReversed = turn !== null && vecDot(turn(last.direction), live.direction) < -0.5;
  return isReversed ? reversedAxis(live) : null;
}

const travels = ({ kind }: AssemblyJoint): boolean => kind === "slider" || kind === "cylindrical";

function carriedAxis({ joint, live }: AxisOnBody, { carry, isMirrored }: BodyMotion): ResolvedAxis {
  const origin = carry(live.origin);
  const direction = vecSub(carry(vecAdd(live.origin, live.direction)), origin);
  // In a mirror, what turned clockwise turns anticlockwise.
  return { origin, direction: isMirrored && !travels(joint) ? vecNegate(direction) : direction };
}

/**
 * An axis keeps the sense that it had in space, so a box turned upside down would open through its floor. When the body
 * with the axis is turned or mirrored, the sense goes along, within the same step of undo. So does the axis itself,
 * where several faces share the name of the one that it lies on.
 */
export function keepSensesWithBodies(): void {
  // Undo brings back an axis as it was named where the History was rolled back to then.
  let known = new WeakMap<JointAxis, AxisOnBody>();
  documentStore.subscribe((state, former) => {
    const { features, evaluation, evaluationPending, assemblyDocument, documentGeneration, rollbackBefore } = state;
    if (documentGeneration !== former.documentGeneration) known = new WeakMap();
    const { assembly } = assemblyDocument;
    if (evaluation === former.evaluation) {
      // An applied pose moves its axes before the bodies.
      const isAhead = evaluationPending || features !== former.features;
      if (isAhead || assembly === former.assemblyDocument.assembly) return;
    }
    const turningBack: string[] = [];
    const joints = mapChanged(assembly.joints, (found) => {
      const { axis, lastAxis } = found;
      const body = findBody(evaluation, (axis && bodyOfAxis(axis)) ?? "");
      const last = axis && known.get(axis);
      const before = last?.joint.id === found.id ? last : undefined;
      const motion = before ? motionOf(before, state) : null;
      const followed = axis && before && body && followedAxis(axis, before, body, motion, state);
      const joint = followed && followed !== axis ? { ...found, axis: followed } : found;
      const live = body && resolveJointAxis(joint, evaluation);
      if (!live) return joint;
      const isSame = before?.joint.lastAxis === lastAxis;
      const carry = (from: AxisOnBody) => (motion ? carriedAxis(from, motion) : turnedAxis(from, body, live));
      const carried = before && isSame ? carry(before) : null;
      // One that turns and travels can't keep both by its axis.
      const turnsBack = carried !== null && motion?.isMirrored === true && joint.kind === "cylindrical";
      if (turnsBack) turningBack.push(joint.id);
      const isReversed = carried && (turnsBack || vecDot(carried.direction, live.direction) < 0);
      const next = isReversed ? { ...joint, lastAxis: carried } : joint;
      if (next.axis) {
        const carrier = findBody(evaluation, bodyOfAxis(next.axis) ?? "") ?? body;
        const placement = bodyPlacement(carrier.id, features, evaluation);
        const { bodies } = evaluation;
        known.set(next.axis, {
          joint: next,
          body: carrier,
          live: isReversed ? carried : live,
          bodies,
          placement,
          rollbackBefore,
        });
      }
      return next;
    });
    if (joints !== assembly.joints) {
      const carried = { ...assemblyDocument, assembly: { ...assembly, joints } };
      documentStore.setState({ assemblyDocument: turningBack.reduce(withTurnReversed, carried) });
    }
  });
}
