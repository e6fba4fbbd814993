/*
 * Measures the gap or overlap of each requested pair, in the order asked. A pair goes from cheap
 * to costly: a remembered lower bound, then a bound from the meshes, and only then the exact
 * measurement. With no `meshBound` in the request, the exact one is taken at once. What a bound
 * settled carries `bound: true`, and `goesOnFree` reads that mark when it decides whether the
 * first body can go on along `way`.
 */
import { NO_PLACEMENT, rigidTransformOf } from "#foundation/geometry/placement.ts";
import { isIdentityPose, isRigidPose } from "#foundation/geometry/rigid-pose.ts";
import { withArena } from "#kernel/library/arena.ts";
import type { BodyPair, ClearancePair, ClearanceRequest, ClearanceResult } from "#kernel/protocol/measuring.ts";
import type { QueriedModel } from "#kernel/session/model-operations.ts";

import { clearanceMeshOf } from "./body-mesh.ts";
import { exactClearance, type Clearance } from "./exact-clearance.ts";
import { isWayFree } from "./free-way.ts";
import { meshBoundCheck, relativePose, type MeshBoundOutcome } from "./mesh-bound/mesh-bound-check.ts";
import { recallLowerBound, rememberLowerBound } from "./mesh-bound/remembered-bounds.ts";
import { nearestOfBodies } from "./nearest-of-bodies.ts";
import { posedShape, type PosedBody } from "./posed-body.ts";
import { queriedBody } from "./queried-body.ts";

export function measureClearance(model: QueriedModel, request: ClearanceRequest): ClearanceResult {
  const { budgetMs = Infinity, poses = {} } = request;
  const posed = (bodyId: string): PosedBody => {
    const body = queriedBody(model, bodyId);
    const matrix = poses[bodyId];
    // Checked for the mesh bound too: its answers hold only for rigid poses.
    if (matrix && !isRigidPose(matrix)) throw new Error("A body pose must be a rigid transform");
    return { body, pose: !matrix || isIdentityPose(matrix) ? NO_PLACEMENT : rigidTransformOf(matrix) };
  };
  const pairs: ClearancePair[] = [];
  const skipped: BodyPair[] = [];
  for (const { a, b } of request.pairs) {
    const start = performance.now();
    // The first pair is measured however late it is, so a request gets at least one answer. Time
    // counts from `askedAt`, not from the start of the loop: with a budget of 50 and 60 ms already
    // gone, the first pair is measured and the others are skipped.
    if (pairs.length > 0 && start - model.askedAt > budgetMs) {
      skipped.push({ a, b });
      continue;
    }
    const clearance = withArena(() => {
      const [bodyA, bodyB] = [posed(a), posed(b)];
      const found = measurePair(model, bodyA, bodyB, request);
      return goesOnFree(model, bodyA, bodyB, found, request) ? { ...found, isWayFree: true as const } : found;
    });
    pairs.push({ a, b, ...clearance, ms: performance.now() - start });
  }
  return { pairs, skipped, ms: performance.now() - model.askedAt };
}

function goesOnFree(
  model: QueriedModel,
  a: PosedBody,
  b: PosedBody,
  { relation, overlapVolume, bound }: Clearance,
  { way, meshBound }: ClearanceRequest,
): boolean {
  // Of an overlap a bound says only how much it is at least.
  if (!way || overlapVolume === null || (relation === "overlap" && bound)) return false;
  // What the way may still add: with a `maxVolume` of 5 and 2 shared now, 3 are left. Without a
  // mesh bound the limit is zero, so a volume shared already makes the rest negative and the
  // answer false.
  const rest = (meshBound?.maxVolume ?? 0) - overlapVolume;
  return rest >= 0 && isWayFree(model, a, b, way, rest);
}

function measurePair(
  model: QueriedModel,
  a: PosedBody,
  b: PosedBody,
  { meshBound, overlap = true }: ClearanceRequest,
): Clearance {
  const { oc } = model.context;
  // Shapes are posed only when this is called, so a pair that a bound settles costs no posing.
  const exact = (crossing: boolean) =>
    exactClearance(oc, posedShape(oc, a.body.shape, a.pose), posedShape(oc, b.body.shape, b.pose), {
      overlap,
      crossing,
      nearest: () => nearestOfBodies(model, a, b),
    });
  if (!meshBound) return exact(false);

  const aInB = relativePose(a.pose, b.pose);
  const recalled = recallLowerBound(a.body.shape, b.body.shape, aInB);
  if (recalled) return boundedClearance({ kind: "clear", ...recalled });
  const [meshA, meshB] = [clearanceMeshOf(model, a.body), clearanceMeshOf(model, b.body)];
  const outcome =
    meshA?.isWhole && meshB?.isWhole ? meshBoundCheck(meshA.mesh, a.pose, meshB.mesh, b.pose, meshBound) : null;
  // Crossing meshes don't settle the pair, but they let `exactClearance` try the common volume
  // before the distance.
  const crossing = outcome?.kind === "unknown" && outcome.reason === "meshes cross";
  const clearance = outcome && outcome.kind !== "unknown" ? boundedClearance(outcome) : exact(crossing);
  const { relation, distance: lower, pointA, pointB } = clearance;
  // Where the meshes cross and the exact result is no overlap, the two disagree: the result is
  // marked as a bound and never remembered.
  if (crossing) return relation === "overlap" ? clearance : { ...clearance, bound: true };
  // An exact distance is a lower bound too, so it is kept like one from the meshes. When recalled,
  // it comes back with `bound: true`.
  if (relation === "clear") rememberLowerBound(a.body.shape, b.body.shape, aInB, { lower, pointA, pointB });
  return clearance;
}

function boundedClearance(outcome: Exclude<MeshBoundOutcome, { kind: "unknown" }>): Clearance {
  if (outcome.kind === "clear") {
    const { lower, pointA, pointB } = outcome;
    return { distance: lower, pointA, pointB, relation: "clear", overlapVolume: 0, bound: true };
  }
  const { point } = outcome;
  const meeting = { distance: 0, pointA: point, pointB: point, bound: true } as const;
  // A touch gives the most that the bodies may share, an overlap the least. That is why
  // `goesOnFree` can subtract the first but has to refuse the second.
  return outcome.kind === "touch"
    ? { ...meeting, relation: "contact", overlapVolume: outcome.volumeBound }
    : { ...meeting, relation: "overlap", overlapVolume: outcome.volumeLower, overlapCenter: point };
}
