import type { NearestPoints } from "#foundation/geometry/triangles/tree/triangle-distance.ts";
import { withArena } from "#kernel/library/arena.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { QueriedModel } from "#kernel/session/model-operations.ts";

import { clearanceMeshOf, meshedFacesOf } from "./body-mesh.ts";
import { mayLieInside } from "./mesh-bound/containment.ts";
import { meshBoundCheck, relativePose } from "./mesh-bound/mesh-bound-check.ts";
import { meshPair } from "./mesh-bound/mesh-pair.ts";
import { nearestFacets } from "./mesh-bound/nearest-facets.ts";
import { missedAmongMany, nearestApart, type MeshedShapes } from "./missed-nearest.ts";
import { nearestBetween, type Nearest } from "./nearest-between.ts";
import { posedShape, type PosedBody } from "./posed-body.ts";

/** What bodies must surely share, in cubic millimetres, for their meshes to tell that they overlap. */
const SURE_OVERLAP = 1e-3;
/** Of free-form faces, where a body without any counts as one: from so many on the library is slow. */
const INTRICATE_PAIRS = 16;

/**
 * The nearest points of bodies with many free-form faces, such as threads, where the library would compare each face of
 * one with each of the other. Null for other bodies, and where one may lie inside the other.
 */
export function intricateNearest(model: QueriedModel, a: PosedBody, b: PosedBody): Nearest | null {
  const [meshA, meshB] = [clearanceMeshOf(model, a.body), clearanceMeshOf(model, b.body)];
  if (!meshA?.isWhole || !meshB?.isWhole) return null;
  if (Math.max(1, meshA.freeFaces) * Math.max(1, meshB.freeFaces) < INTRICATE_PAIRS) return null;
  const [facesA, facesB] = [meshedFacesOf(model, a.body, a.pose), meshedFacesOf(model, b.body, b.pose)];
  if (!facesA || !facesB) return null;
  const { oc } = model.context;
  const bound = meshBoundCheck(meshA.mesh, a.pose, meshB.mesh, b.pose, { maxVolume: 0, overlapAbove: SURE_OVERLAP });
  if (bound.kind === "overlap") return { distance: 0, pointA: bound.point, pointB: bound.point, isInner: true };
  const nearest = bound.kind === "clear" ? nearestApart(oc, facesA, facesB) : nearestOfFaces(oc, facesA, facesB);
  return nearest && nearest.distance < Infinity ? { ...nearest, isInner: false } : null;
}

/** Of bodies that may touch: only the faces that may be nearest are compared. */
function nearestOfFaces(oc: Oc, a: MeshedShapes, b: MeshedShapes): NearestPoints | null {
  const pair = meshPair(a.mesh, b.mesh, relativePose(a.pose, b.pose));
  let best: NearestPoints = { distance: Infinity, pointA: [0, 0, 0], pointB: [0, 0, 0] };
  for (const { faceA, faceB } of nearestFacets(pair, { limit: Infinity, withFlat: true })) {
    const [first, second] = [a.shapes[faceA], b.shapes[faceB]];
    if (!first || !second) return null;
    const { distance, pointA, pointB } = withArena(() =>
      nearestBetween(oc, posedShape(oc, first, a.pose), posedShape(oc, second, b.pose)),
    );
    if (distance < best.distance) best = { distance, pointA, pointB };
    if (distance === 0) return best;
  }
  const mayHoldTheOther =
    mayLieInside(a.mesh, pair.aInB, b.mesh, pair.epsilon) || mayLieInside(b.mesh, pair.bInA, a.mesh, pair.epsilon);
  return mayHoldTheOther ? null : missedAmongMany(oc, best, a, b);
}
