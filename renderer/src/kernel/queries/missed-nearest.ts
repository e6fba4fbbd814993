import { vecDistance, vecMix, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { inversePlacement, transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import type { NearestPoints } from "#foundation/geometry/triangles/tree/triangle-distance.ts";
import { withArena } from "#kernel/library/arena.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { nearestPlaces, vertexAt } from "#kernel/library/geometry/shape-distance.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";

import { isBesideCurved } from "./mesh-bound/beside-curved.ts";
import type { ClearanceMesh } from "./mesh-bound/clearance-mesh.ts";
import { relativePose } from "./mesh-bound/mesh-bound-check.ts";
import { meshPair } from "./mesh-bound/mesh-pair.ts";
import { nearestFacets } from "./mesh-bound/nearest-facets.ts";

/** A mesh, and what its facets stand for, by their `face`. */
export interface MeshedShapes {
  readonly mesh: ClearanceMesh;
  readonly shapes: readonly TopoDS_Shape[];
  readonly pose: RigidTransform;
}

/** The nearest point of a shape; null where the library finds none. */
type Projection = (point: Vec3) => Vec3 | null;

const MAX_STARTS = 12;
const MAX_ROUNDS = 40;
const MAX_STRIDE = 4096;
/** What is nearer by less than this is the same answer. */
const PRECISION = 1e-7;
/** A descent ends with a round that gains less. Along the flank of a thread it would creep on for thousands. */
const LEAST_GAIN = PRECISION / 100;
const LEAST_GAIN_APART = 1e-5;
/** A descent is given up when it would need this many rounds like its last to catch up. */
const HOPELESS_ROUNDS = 1000;

/**
 * Between curved faces the library now and then overlooks the nearest place, by millimetres on tori and cones, while
 * it is reliable from a point. So the places where the meshes are nearest are followed downhill on the real faces.
 */
export function withMissedNearest(
  oc: Oc,
  found: NearestPoints,
  a: MeshedShapes | null,
  b: MeshedShapes | null,
): NearestPoints {
  if (!a || !b || found.distance < PRECISION) return found;
  return followNearest(oc, a, b, found, false);
}

/** Likewise between threads, where following each place to its last nanometre would take seconds. */
export const missedAmongMany = (oc: Oc, found: NearestPoints, a: MeshedShapes, b: MeshedShapes): NearestPoints =>
  followNearest(oc, a, b, found, true);

/**
 * For bodies that are known to lie apart. The library would compare each face of one with each of the other, which
 * takes seconds on threads.
 */
export const nearestApart = (oc: Oc, a: MeshedShapes, b: MeshedShapes): NearestPoints =>
  missedAmongMany(oc, { distance: Infinity, pointA: [0, 0, 0], pointB: [0, 0, 0] }, a, b);

function followNearest(
  oc: Oc,
  a: MeshedShapes,
  b: MeshedShapes,
  found: NearestPoints,
  withFlat: boolean,
): NearestPoints {
  const pair = meshPair(a.mesh, b.mesh, relativePose(a.pose, b.pose));
  const starts = nearestFacets(pair, { limit: found.distance, withFlat }).filter((near) => !isBesideCurved(pair, near));
  const inWorld = (point: Vec3): Vec3 => transformPointBy(b.pose, point);
  return starts.slice(0, MAX_STARTS).reduce((best, { isExact, distance, faceA, faceB, pointA, pointB }) => {
    const reached = isExact
      ? { distance, pointA: inWorld(pointA), pointB: inWorld(pointB) }
      : descend(projectionOn(oc, a, faceA), projectionOn(oc, b, faceB), inWorld(pointA), {
          toBeat: best.distance,
          leastGain: withFlat ? LEAST_GAIN_APART : LEAST_GAIN,
        });
    return reached.distance < best.distance - PRECISION ? reached : best;
  }, found);
}

function projectionOn(oc: Oc, { shapes, pose }: MeshedShapes, index: number): Projection {
  const [shape, back] = [shapes[index], inversePlacement(pose)];
  return (point) =>
    withArena(() => {
      const places = shape && nearestPlaces(oc, vertexAt(oc, transformPointBy(back, point)), shape);
      return places && places.NbSolution() > 0 ? transformPointBy(pose, toVec3(places.PointOnShape2(1))) : null;
    });
}

/** Goes to and fro between the shapes. Across a narrow gap that only creeps, so each round strides on in its direction. */
function descend(
  onA: Projection,
  onB: Projection,
  start: Vec3,
  { toBeat, leastGain }: { readonly toBeat: number; readonly leastGain: number },
): NearestPoints {
  const from = (point: Vec3): NearestPoints => {
    const pointA = onA(point);
    const pointB = pointA && onB(pointA);
    return pointA && pointB
      ? { distance: vecDistance(pointA, pointB), pointA, pointB }
      : { distance: Infinity, pointA: point, pointB: point };
  };
  let best = from(start);
  for (let round = 0; round < MAX_ROUNDS && best.distance > PRECISION; round++) {
    const before = best;
    const stepped = from(from(before.pointB).pointB);
    if (stepped.distance >= before.distance) break;
    best = stepped;
    for (let stride = 2; stride <= MAX_STRIDE; stride *= 2) {
      const further = from(from(vecMix(before.pointA, stepped.pointA, stride)).pointB);
      if (further.distance >= best.distance) break;
      best = further;
    }
    const gain = before.distance - best.distance;
    if (gain < leastGain || best.distance - toBeat > HOPELESS_ROUNDS * gain) break;
  }
  return best;
}
