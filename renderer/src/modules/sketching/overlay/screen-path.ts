import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import type { Curve2D } from "#foundation/geometry/curves/curve.ts";

import { mmPerPixel, type PlaneView } from "./plane-view.ts";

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
export function screenPath({ toScreen }: PlaneView, positions: readonly Vec2[], closed = false): string {
  let path = "";
  for (const position of positions) {
    const place = toScreen(position);
    if (!place) return "";
    path += `${path ? "L" : "M"}${tenths(place[0])} ${tenths(place[1])}`;
  }
  return closed && path ? `${path}Z` : path;
}

export const screenPaths = (view: PlaneView, polylines: readonly (readonly Vec2[])[], closed = false): string =>
  polylines.map((positions) => screenPath(view, positions, closed)).join("");

const sampled = new WeakMap<Curve2D, { readonly step: number; readonly points: readonly Vec2[] }>();

/** As many points as make the curve look round at its size on the screen; taken anew only once that has changed a lot. */
export function sampleForView(view: PlaneView, curve: Curve2D): readonly Vec2[] {
  const step = curve.kind === "line" || curve.kind === "bezier" ? 0 : stepForView(view, curve);
  const known = sampled.get(curve);
  if (known?.step === step) return known.points;
  const points = step === 0 ? sampleCurve(curve) : sampleCurve(curve, step);
  sampled.set(curve, { step, points });
  return points;
}

/** In radians; one of few values, each of which is two thirds of the next. */
function stepForView(view: PlaneView, curve: Exclude<Curve2D, { readonly kind: "line" | "bezier" }>): number {
  const radiusPx = (curve.kind === "arc" ? curve.r : Math.max(curve.rx, curve.ry)) / mmPerPixel(view, curve.c);
  const wanted = Math.sqrt((8 * SAG_PX) / radiusPx);
  const steps = Math.ceil(Math.log(COARSEST_STEP / Math.max(FINEST_STEP, wanted)) / Math.log(1.5));
  return COARSEST_STEP / 1.5 ** Math.max(0, steps);
}
