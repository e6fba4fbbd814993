import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import type { Curve2D } from "#foundation/geometry/curves/curve.ts";

import { allToScreen, mmPerPixel, type PlaneView } from "./plane-view.ts";

/** How far a drawn chord may lie from its arc. */
const SAG_PX = 0.12;
const FINEST_STEP = Math.PI / 360;
const COARSEST_STEP = Math.PI / 6;

const tenths = (value: number): number => Math.round(value * 10) / 10;

/** An SVG path through places of the view. */
export function pathThrough(places: readonly Vec2[], closed = false): string {
  let path = "";
  for (const place of places) path += `${path ? "L" : "M"}${tenths(place[0])} ${tenths(place[1])}`;
  return closed && path ? `${path}Z` : path;
}

/** An SVG path through positions of the plane; empty when one of them isn't seen. */
export const screenPath = (view: PlaneView, positions: readonly Vec2[], closed = false): string =>
  pathThrough(allToScreen(view, positions) ?? [], closed);

export const screenPaths = (view: PlaneView, polylines: readonly (readonly Vec2[])[], closed = false): string =>
  polylines.map((positions) => screenPath(view, positions, closed)).join("");

/** As many points as make the curve look round at its size on the screen. */
export function sampleForView(view: PlaneView, curve: Curve2D): readonly Vec2[] {
  if (curve.kind === "line" || curve.kind === "bezier") return sampleCurve(curve);
  const radiusPx = (curve.kind === "arc" ? curve.r : Math.max(curve.rx, curve.ry)) / mmPerPixel(view, curve.c);
  return sampleCurve(curve, Math.min(COARSEST_STEP, Math.max(FINEST_STEP, Math.sqrt((8 * SAG_PX) / radiusPx))));
}
