/*
 * Keeps joints' world axes in step with their parts by listening to the document store. For each
 * axis object it remembers where the first body of the parent and of the child stood. At the next
 * settled state it works out how each has moved since, and when both made the same rigid motion,
 * that motion is applied to the axis and the joint is written back to the store. The memory goes
 * by object identity, so an axis that was replaced elsewhere starts afresh.
 */
import { vecCross, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import {
  inversePlacement,
  placementProduct,
  transformDirectionBy,
  transformPointBy,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import type { AssemblyJoint, JointAxis } from "#foundation/model/assembly/assembly-document.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { bodyPlacement } from "#foundation/model/evaluation/body-placement.ts";
import { edgeRefOf, findBody } from "#foundation/model/evaluation/find-topology.ts";
import { axisVector, WORLD_AXES } from "#foundation/model/references/axis-refs.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";

const SAME_DIRECTION = 1e-6;
/**
 * The cross product of unit vectors is as long as the sine of their angle, so opposite directions
 * count as parallel too: a Z axis turned upside down is still found as Z.
 */
const areParallel = (a: Vec3, b: Vec3): boolean => vecLength(vecCross(a, b)) < SAME_DIRECTION;

/** Of the first body of both parts, as the steps of the History have moved it. */
type Placements = readonly [parent: RigidTransform, child: RigidTransform];

/**
 * Null when either part has no body in the scene; the joint is then passed over and what is
 * remembered of its axis stays.
 */
function placementsOf({ parent, child }: AssemblyJoint, state: DocumentState): Placements | null {
  const { bodies } = currentAssemblyScene(state).membership;
  const [fixed, moving] = [parent, child].map((part) => bodies.get(componentRefKey(part))?.[0]);
  if (fixed === undefined || moving === undefined) return null;
  const { features, evaluation } = state;
  return [bodyPlacement(fixed, features, evaluation), bodyPlacement(moving, features, evaluation)];
}

/**
 * Undoes the first placement, then applies the second: from 10 along X to 15 along X is a shift of
 * 5.
 */
const motionBetween = (from: RigidTransform, to: RigidTransform): RigidTransform =>
  placementProduct(to, inversePlacement(from));

/**
 * Number by number, with one tolerance for the rotation and the translation, since two products of
 * matrices seldom agree to the last bit.
 */
const areAlike = (a: RigidTransform, b: RigidTransform): boolean =>
  [...a.m, ...a.t].every((part, at) => Math.abs(part - ([...b.m, ...b.t][at] ?? 0)) < 1e-6);

/** Along X, Y or Z, or for a slider along an edge of the part on which it moves. */
function axisAlong(joint: AssemblyJoint, origin: Vec3, direction: Vec3, state: DocumentState): JointAxis | null {
  const axis = WORLD_AXES.find((name) => areParallel(axisVector(name), direction));
  if (axis) return { kind: "world", axis, origin };
  // An edge is matched by its direction alone, not by its place. That is enough for a slide, but a
  // turn also depends on where its axis lies.
  if (joint.kind !== "slider") return null;
  const ids = currentAssemblyScene(state).membership.bodies.get(componentRefKey(joint.parent)) ?? [];
  for (const bodyId of ids) {
    const edges = findBody(state.evaluation, bodyId)?.edges ?? [];
    const edge = edges.find(
      (each) => each.curve === "line" && each.direction && areParallel(each.direction, direction),
    );
    if (edge) return { kind: "edge", edge: edgeRefOf(bodyId, edge) };
  }
  return null;
}

/** An axis along X, Y or Z belongs to no body. When both parts of its joint are moved or turned together, it goes along. */
export function keepWorldAxesWithParts(): void {
  let known = new WeakMap<JointAxis, Placements>();
  documentStore.subscribe((state, former) => {
    const { features, evaluation, evaluationPending, assemblyDocument, documentGeneration, rollbackBefore } = state;
    // Comes before the early return, so that placements of another document are forgotten even
    // while its evaluation is pending.
    if (documentGeneration !== former.documentGeneration) known = new WeakMap();
    const { assembly } = assemblyDocument;
    // An applied pose moves its axes before the bodies, and a History that is rolled back lacks their last moves.
    const isAhead = evaluationPending || features !== former.features || rollbackBefore !== null;
    // Nothing is recorded on a skipped state. The next settled one is compared with the last
    // settled one, so the whole motion between them is found.
    if (isAhead || (evaluation === former.evaluation && assembly === former.assemblyDocument.assembly)) return;
    const joints = mapChanged(assembly.joints, (joint) => {
      const { axis } = joint;
      const placements = axis?.kind === "world" ? placementsOf(joint, state) : null;
      if (axis?.kind !== "world" || !placements) return joint;
      const last = known.get(axis);
      // The first sight of an axis only records where its parts are; there is no motion to measure
      // yet.
      if (!last) known.set(axis, placements);
      if (!last || sameContent(last, placements)) return joint;
      const motion = motionBetween(last[0], placements[0]);
      // The parts moved relative to each other, so there is no common motion to follow. The axis
      // stays, and later motions count from here.
      if (!areAlike(motion, motionBetween(last[1], placements[1]))) {
        known.set(axis, placements);
        return joint;
      }
      const origin = transformPointBy(motion, axis.origin ?? [0, 0, 0]);
      // The last direction is preferred because the name of a world axis has no sign: after half a
      // turn about X, Z points down but is still called Z.
      const direction = transformDirectionBy(motion, joint.lastAxis?.direction ?? axisVector(axis.axis));
      const carried = axisAlong(joint, origin, direction, state);
      // The old placements are kept on purpose, so that motions add up. A revolute Z axis turned
      // by 45 degrees about X stays as it is; after 45 more the sum is 90, and it becomes Y.
      if (!carried) return joint;
      // Must precede the write below, which calls this subscriber again: that pass finds the new
      // axis with the present placements and changes nothing.
      known.set(carried, placements);
      return { ...joint, axis: carried, lastAxis: { origin, direction } };
    });
    if (joints !== assembly.joints) {
      documentStore.setState({ assemblyDocument: { ...assemblyDocument, assembly: { ...assembly, joints } } });
    }
  });
}
