/*
 * Turns a click on a face or an edge into a point, preferring one that stands out over the place
 * that was clicked. The face or edge is looked up first; its centre, ends and middle become
 * candidates, and `nearest` takes one within a reach that grows with the size of what was clicked.
 * If none is that near, the clicked place itself is used, rounded. A pick without a place gets a
 * standard point instead, such as the centre of the face.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { roundPoint } from "#foundation/basics/math/round3.ts";
import {
  closestLineParameter,
  vecAdd,
  vecAt,
  vecCross,
  vecDistance,
  vecLength,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { circleCentre } from "#foundation/model/evaluation/circle-centre.ts";
import { edgeEnds, edgePoints } from "#foundation/model/evaluation/edge-points.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { SelectionItemOf } from "#foundation/model/selection/selection-item.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";

/** A point that a click on a body means, and what is there. */
export interface PointOnBody {
  readonly point: Vec3;
  readonly snap: "face center" | "vertex" | "midpoint" | "center" | "on face" | "on edge";
}

/**
 * A face click brings the point that was hit; an edge click brings the ray, from which the point
 * on the edge is worked out.
 */
export type BodyPointPick =
  | (SelectionItemOf<"face"> & { readonly point?: Vec3 | null })
  | (SelectionItemOf<"edge"> & { readonly ray?: Ray | null });

/** How near a click must come to a point that stands out, as a part of the size of what was clicked. */
const REACH = 0.2;
/**
 * Keeps small things easy to hit: on an edge of 2 mm the share would be 0.4 mm, so 1 mm holds
 * instead.
 */
const MIN_REACH_MM = 1;

/** The shortest decimal that a coordinate in single precision can stand for: 150.1, not 150.100006. */
function asMeant(coordinate: number): number {
  // The relative spacing of single precision numbers: about 0.000018 at 150.1, so 150.100006
  // passes as 150.1 with three decimals.
  const noise = Math.abs(coordinate) * 2 ** -23;
  // Fewest decimals first. 5.55625 is missed by far more than its noise with three or four
  // decimals and met with five; if none of these fits, six are kept.
  const decimals = [3, 4, 5].find((count) => Math.abs(roundTo(coordinate, count) - coordinate) <= noise);
  return roundTo(coordinate, decimals ?? 6);
}

const vertexAt = ([x, y, z]: Vec3): PointOnBody => ({ point: [asMeant(x), asMeant(y), asMeant(z)], snap: "vertex" });

/** Null when the body, face or edge is gone. */
export function pointOnBody(evaluation: EvaluationResult, pick: BodyPointPick): PointOnBody | null {
  const body = findBody(evaluation, pick.bodyId);
  if (!body) return null;
  if (pick.kind === "face") {
    const face = findFace(body, pick.faceKey, "exact");
    return face ? pointOnFace(body, face, pick.point ?? null) : null;
  }
  const edge = findEdge(body, pick.edgeKey, "exact");
  return edge ? pointOnEdge(edge, pick.ray ?? null) : null;
}

function pointOnFace(body: ResultBody, face: ResultFace, point: Vec3 | null): PointOnBody {
  const centre: PointOnBody = { point: face.centroid, snap: "face center" };
  if (!point) return centre;
  const edges = face.edgeIndices.flatMap((index) => body.edges[index] ?? []);
  const reach = Math.max(MIN_REACH_MM, REACH * faceSize(face, edges));
  return (
    nearest([centre, ...edges.flatMap(notablePoints)], point, reach) ?? { point: roundPoint(point), snap: "on face" }
  );
}

/**
 * The diagonal of the box around the edges' points, along the world axes. A face without such
 * points is measured by the root of its area.
 */
function faceSize({ area }: ResultFace, edges: readonly ResultEdge[]): number {
  const points = edges.flatMap(({ segments }) => edgePoints(segments));
  if (points.length === 0) return Math.sqrt(area);
  return Math.hypot(
    ...([0, 1, 2] as const).map((axis) => {
      const [min, max] = points.reduce(
        ([low, high], point) => [Math.min(low, point[axis]), Math.max(high, point[axis])] as const,
        [Infinity, -Infinity] as const,
      );
      return max - min;
    }),
  );
}

function pointOnEdge(edge: ResultEdge, ray: Ray | null): PointOnBody | null {
  const points = notablePoints(edge);
  const point = ray && closestOnEdge(edge, ray);
  // Without a ray a circle gives its centre and another edge its first end; null if the edge has
  // no points at all.
  if (!point) return points.find(({ snap }) => snap === "center") ?? points[0] ?? null;
  return (
    nearest(points, point, Math.max(MIN_REACH_MM, REACH * edge.length)) ?? { point: roundPoint(point), snap: "on edge" }
  );
}

/** The ends, the middle and the centre of an edge, as far as it has them. */
function notablePoints(edge: ResultEdge): readonly PointOnBody[] {
  // Two points of three coordinates are the least that make a segment.
  if (edge.segments.length < 6) return [];
  const [first, last] = edgeEnds(edge.segments);
  const centre = circleCentre(edge);
  const points: PointOnBody[] = [vertexAt(first)];
  // The ends of a closed edge coincide, so it gives its start once and no middle.
  if (vecDistance(first, last) > 1e-6) {
    points.push(vertexAt(last), { point: edge.midpoint, snap: "midpoint" });
  }
  if (centre) points.push({ point: centre, snap: "center" });
  return points;
}

/** Of equally near points the last. */
function nearest(points: readonly PointOnBody[], place: Vec3, reach: number): PointOnBody | null {
  // Starting from `reach` leaves out what is farther away, while a point exactly at that distance
  // still counts.
  let [found, least]: [PointOnBody | null, number] = [null, reach];
  for (const candidate of points) {
    const distance = vecDistance(candidate.point, place);
    if (distance <= least) [found, least] = [candidate, distance];
  }
  return found;
}

function closestOnEdge({ segments }: ResultEdge, ray: Ray): Vec3 | null {
  let [closest, least]: [Vec3 | null, number] = [null, Infinity];
  // The points stand in pairs, a start and an end for each segment, hence the step of two.
  for (let at = 0; at + 1 < segments.length / 3; at += 2) {
    const start = vecAt(segments, at);
    const along = vecSub(vecAt(segments, at + 1), start);
    // Clamped, since the nearest place on the endless line may lie beyond the segment's ends.
    const t = Math.min(1, Math.max(0, closestLineParameter(start, along, ray.origin, ray.direction)));
    const point = vecAdd(start, vecScale(along, t));
    // This is the distance from the ray's line times the length of `direction`. The factor is the
    // same for each segment, so the comparison holds for a direction of any length.
    const away = vecLength(vecCross(vecSub(point, ray.origin), ray.direction));
    if (away < least) [closest, least] = [point, away];
  }
  return closest;
}
