/*
 * Works out where the profile stands at sample points along the sweep path, as one passage with a
 * rigid placement for each point. The path first becomes courses of points, one for each piece;
 * `stationsOn` then samples each course at the shares in `SHARES_OF_WAY`. `sweepWay` turns and
 * shifts the profile to each of these stations. A profile or path that can't be found gives an
 * empty list.
 */
import {
  vecAdd,
  vecDistance,
  vecDot,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import {
  placementMatrix,
  placementProduct,
  rotationAboutPoint,
  turnBetween,
  UNIT_MATRIX,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import { edgeCourse } from "#foundation/model/evaluation/edge-points.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findCurve, findEdge } from "#foundation/model/evaluation/find-topology.ts";
import { evaluatedRegions, profileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import type { PathRef } from "#foundation/model/feature-kinds/path-ref.ts";

import { SHARES_OF_WAY, type Passage } from "../operation/body-in-way.ts";

import type { SweepDraft } from "./draft.ts";

/**
 * A sample point with the unit direction of the piece it lies on.
 */
interface Station {
  readonly point: Vec3;
  readonly direction: Vec3;
}

/** In no certain sense along each piece of the path: a profile is as much in the way seen from behind. */
export function sweepWay(
  {
    profile,
    path,
    orientation,
    profilePosition = "intersection",
  }: Pick<SweepDraft, "profile" | "path" | "orientation" | "profilePosition">,
  evaluation: EvaluationResult,
): readonly Passage[] {
  const outline = profileOutline(evaluation, profile);
  const stations = coursesOf(evaluation, path).flatMap(stationsOn);
  const [first] = stations;
  // This also guards the `reduce` below, which has no start value and would throw on an empty
  // list.
  if (!outline || !first) return [];
  const { center, normal } = outline;
  const nearest = stations.reduce((best, each) =>
    vecDistance(each.point, center) < vecDistance(best.point, center) ? each : best,
  );
  // The other positions bring the profile onto the path first.
  const anchor = profilePosition === "intersection" ? nearest.point : center;
  // The turn is about the anchor and leaves it in place, so the shift by `point - anchor` lands it
  // on the station. With the anchor at (0, 0, 2) and a station at (0, 0, 10), the shift is (0, 0,
  // 8).
  const places = stations.map(({ point, direction }): RigidTransform => {
    // The normal is flipped to the side the path runs to, so the turn is never more than a right
    // angle. For a normal (0, 0, 1) and a direction (0, 0, -1) the dot product is -1, the facing
    // becomes (0, 0, -1) and nothing has to turn.
    const facing = vecScale(normal, vecDot(normal, direction) < 0 ? -1 : 1);
    const turn = orientation === "parallel" ? UNIT_MATRIX : turnBetween(facing, direction);
    const shift = placementMatrix({ kind: "translate", vector: vecSub(point, anchor) });
    return placementProduct(shift, rotationAboutPoint(turn, anchor));
  });
  return [{ profile, places }];
}

/** The points along each piece of the path. */
function coursesOf(evaluation: EvaluationResult, path: PathRef): readonly (readonly Vec3[])[] {
  switch (path.kind) {
    case "line":
      return [[path.start, path.end]];
    case "sketchCurves":
      return path.curves.map((id) => findCurve(evaluation, path.featureId, id)?.points ?? []);
    case "sketch": {
      const sketch = evaluatedRegions(evaluation, { ...path, regions: [path.region] });
      // The first point is repeated at the end so that the closing side is sampled too. `slice`
      // keeps an empty outline empty.
      return (sketch?.regions ?? []).map(({ outline }) => outline.concat(outline.slice(0, 1)));
    }
    case "edges":
      return path.edges.map(({ bodyId, key }) => {
        const body = findBody(evaluation, bodyId);
        const edge = body && findEdge(body, key);
        // placeholder
        return edge ? edgeCourse(edge.segments) : [];
      });
  }
}

function stationsOn(course: readonly Vec3[]): readonly Station[] {
  const pieces = course.slice(1).flatMap((end, index) => {
    const start = course[index] ?? end;
    const length = vecDistance(start, end);
    // Repeated points make a piece without length, which has no direction to normalize, so it is
    // left out.
    return length > 0 ? [{ start, length, direction: vecNormalize(vecSub(end, start)) }] : [];
  });
  const whole = pieces.reduce((sum, { length }) => sum + length, 0);
  // Shares are of the length of the whole course, not of its number of points. With pieces of 4
  // and 6, a share of 0.5 starts with a rest of 5; the first piece uses up 4, and the station lies
  // 1 along the second. A course without pieces gives no stations.
  return SHARES_OF_WAY.flatMap((share) => {
    let rest = share * whole;
    const piece = pieces.find(({ length }, index) => {
      // The last piece is taken whatever the rest is, so a rounding error in the sums can't lose
      // the station at the end.
      if (rest <= length || index === pieces.length - 1) return true;
      rest -= length;
      return false;
    });
    return piece ? [{ point: vecAdd(piece.start, vecScale(piece.direction, rest)), direction: piece.direction }] : [];
  });
}
