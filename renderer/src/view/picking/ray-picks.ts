/*
 * Picks faces along a ray and edges near a place in the view. For faces, a box test rules out
 * whole bodies before each face's run of triangles is searched; the resulting `t` orders the hits
 * and becomes a point again through `pointOnRay`. Edges are measured in pixels after projecting
 * their segments, so no surface in front of them matters. `Infinity` stands for a miss between
 * these functions, and callers must drop it or turn it into null.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecAt, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { nearestHit } from "#foundation/geometry/triangles/tree/ray-triangle.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";

export interface RayFaceHit {
  readonly bodyId: string;
  readonly faceKey: string;
  /** From the ray's origin, in millimetres. */
  readonly t: number;
}

/** A little more than the box, for flat ones. */
const BOX_MARGIN = 1e-6;

/** Where a ray enters a box, 0 when it starts inside; `Infinity` when it misses the box. */
export function boxEntry({ origin, direction }: Ray, { min, max }: Bounds): number {
  // Starting at 0 leaves out whatever lies behind the origin: a box there gets a negative `leave`
  // and fails the last comparison.
  let [enter, leave] = [0, Infinity];
  for (const axis of [0, 1, 2] as const) {
    const [from, to] = [min[axis] - BOX_MARGIN - origin[axis], max[axis] + BOX_MARGIN - origin[axis]];
    const slope = direction[axis];
    // A ray parallel to these two sides stays between them or outside them for its whole length.
    // Dividing by 0 here could also give NaN.
    if (slope === 0) {
      if (from > 0 || to < 0) return Infinity;
      continue;
    }
    // A negative slope swaps the two sides, hence the inner min and max. From z = 50 straight down
    // onto a box from 0 to 10, the quotients are about 50 and 40, so the ray enters at 40 and
    // leaves at 50.
    enter = Math.max(enter, Math.min(from / slope, to / slope));
    leave = Math.min(leave, Math.max(from / slope, to / slope));
  }
  return enter <= leave ? enter : Infinity;
}

/** Every face that the ray meets, the nearest first. */
export function rayFaceHits(bodies: readonly ResultBody[], ray: Ray): readonly RayFaceHit[] {
  const hits: RayFaceHit[] = [];
  for (const body of bodies) {
    if (boxEntry(ray, body) === Infinity) continue;
    const { mesh, faces, id: bodyId } = body;
    for (const { key: faceKey, triangleStart, triangleCount } of faces) {
      const t = nearestHit(mesh, triangleStart, triangleCount, ray);
      if (t < Infinity) hits.push({ bodyId, faceKey, t });
    }
  }
  return hits.toSorted((a, b) => a.t - b.t);
}

export const pointOnRay = ({ origin, direction }: Ray, t: number): Vec3 => vecAdd(origin, vecScale(direction, t));

/** Where the ray first meets a face. */
export function rayFaceHitPoint({ mesh, faces }: ResultBody, faceKey: string, ray: Ray): Vec3 | null {
  const face = faces.find(({ key }) => key === faceKey);
  const t = face ? nearestHit(mesh, face.triangleStart, face.triangleCount, ray) : Infinity;
  return t === Infinity ? null : pointOnRay(ray, t);
}

export interface NearEdge {
  readonly bodyId: string;
  readonly edgeKey: string;
  readonly distancePx: number;
}

/** Edges that are seen near a place in the view, hidden ones too; the nearest first. */
export function nearestEdgesOnScreen(
  bodies: readonly ResultBody[],
  project: (point: Vec3) => Vec2 | null,
  place: Vec2,
  radius: number,
): readonly NearEdge[] {
  const near = bodies.flatMap(({ id: bodyId, edges }) =>
    edges.flatMap(({ key: edgeKey, segments }) => {
      const distancePx = distanceToSegments(segments, project, place);
      return distancePx <= radius ? [{ bodyId, edgeKey, distancePx }] : [];
    }),
  );
  return near.toSorted((a, b) => a.distancePx - b.distancePx);
}

export function distanceToSegments(segments: Float32Array, project: (point: Vec3) => Vec2 | null, place: Vec2): number {
  let nearest = Infinity;
  // `end` counts points of three numbers, two for each segment: 12 numbers give the pairs 0, 1 and
  // 2, 3.
  for (let end = 0; end < segments.length / 3; end += 2) {
    const [from, to] = [project(vecAt(segments, end)), project(vecAt(segments, end + 1))];
    // A segment with one end that can't be projected is left out whole, not shortened.
    if (from && to) nearest = Math.min(nearest, distanceToSegment(place, from, to));
  }
  return nearest;
}

export function distanceToSegment([x, y]: Vec2, [ax, ay]: Vec2, [bx, by]: Vec2): number {
  const [dx, dy] = [bx - ax, by - ay];
  // The share of the way from a to b at which the place lies. For a segment without length both
  // products are 0, and the 1 avoids 0 / 0, so the distance to a remains.
  const along = ((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy || 1);
  // Past an end, the end itself is nearest: from (0, 0) to (10, 0), the place (13, 4) gives 1.3,
  // held at 1, and a distance of 5.
  const t = Math.min(1, Math.max(0, along));
  return Math.hypot(ax + t * dx - x, ay + t * dy - y);
}
