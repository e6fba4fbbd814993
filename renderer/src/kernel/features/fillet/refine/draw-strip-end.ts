import type { Geom_Surface } from "replicad-opencascadejs";

import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Edge, TopoDS_Vertex } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { edgeBetween } from "./edge-between.ts";
import { followSurface, type SurfacePlace } from "./follow-surface.ts";
import type { StripPosition, StripSurface } from "./strip-surface.ts";

const INTERVALS = 32;
const MOST_STEPS = 20;
const ON_BOUNDARY = 1e-9;

/** A corner of a strip: a vertex on one of its sides. */
export interface StripCorner {
  readonly vertex: TopoDS_Vertex;
  readonly position: StripPosition;
}

/** The edge from corner to corner at which a strip ends: straight across it, or where it meets the boundary. */
export function drawStripEnd(
  { oc, fail }: Pick<KernelContext, "oc" | "fail">,
  strip: StripSurface,
  [start, end]: readonly [StripCorner, StripCorner],
  boundary: Geom_Surface | null,
): TopoDS_Edge {
  const nearestOn = boundary && followSurface(oc, boundary);
  let drift = 0;
  const inner = Array.from({ length: INTERVALS - 1 }, (_, index): Vec3 => {
    const [across, along] = between(start.position, end.position, (index + 1) / INTERVALS);
    if (!nearestOn) return strip.at(across, along).point;
    // Where the boundary was off the straight line at the last point, it will be so at this one.
    const met = meetBoundary(strip, [across, along + drift], nearestOn);
    if (!met) return fail("Fillet failed: a fillet end could not be found");
    drift = met.along - along;
    return met.point;
  });
  return edgeBetween(oc, start.vertex, end.vertex, inner) ?? fail("Fillet failed: a fillet end could not be drawn");
}

const between = (start: StripPosition, end: StripPosition, fraction: number): StripPosition => [
  start[0] + fraction * (end[0] - start[0]),
  start[1] + fraction * (end[1] - start[1]),
];

/** Walks along the strip, beginning at the position, to where it meets the boundary. */
function meetBoundary(
  strip: StripSurface,
  [across, near]: StripPosition,
  nearestOn: (point: Vec3) => SurfacePlace | null,
): { readonly along: number; readonly point: Vec3 } | null {
  let along = near;
  for (let step = 0; step < MOST_STEPS && Number.isFinite(along); step++) {
    const place = strip.at(across, along);
    const nearest = nearestOn(place.point);
    if (!nearest) return null;
    const distance = vecDot(vecSub(place.point, nearest.point), nearest.normal);
    if (Math.abs(distance) <= ON_BOUNDARY) return { along, point: place.point };
    along -= distance / vecDot(place.along, nearest.normal);
  }
  return null;
}
