/*
 * Turns viewport clicks into measuring points while point mode is on. A click first looks for an
 * edge point of the visible bodies close to the cursor, then falls back to the spot on the surface
 * under it. The chosen point goes to measureStore, which keeps the pair.
 */
import { vecDot } from "#foundation/basics/math/vec3.ts";
import { viewedCut } from "#store/document/view-state.ts";
import type { ViewportClick, ViewportClickContext } from "#view/extensions/viewport-clicks.ts";

import { measureStore } from "../measure-store.ts";
import type { PointRef } from "../measurement/measure-ref.ts";
import { edgeSnapPoints, pickSnapPoint } from "../measurement/snap-points.ts";

const SNAP_RADIUS_PX = 10;
const TOUCH_SNAP_RADIUS_PX = 20;
/**
 * Lets points that lie on the section plane count as visible despite rounding.
 */
const ON_PLANE = 1e-6;

function snappedPoint(click: ViewportClickContext): PointRef | null {
  const points = click.visibleBodies().flatMap(edgeSnapPoints);
  // Depth is measured along this direction, smaller being nearer. Without a ray all depths are 0,
  // and of points sharing a pixel the first listed wins.
  const sight = click.ray()?.direction ?? [0, 0, 0];
  const cut = viewedCut(click.state.viewState);
  const see = ({ point }: PointRef) => {
    const isCutAway = cut !== null && vecDot(cut.normal, point) > cut.offset + ON_PLANE;
    const place = isCutAway ? null : click.project(point);
    return place && { place, depth: vecDot(point, sight) };
  };
  return pickSnapPoint(points, see, click.hostPoint, click.touch ? TOUCH_SNAP_RADIUS_PX : SNAP_RADIUS_PX);
}

function pointOnFace(click: ViewportClickContext): PointRef | null {
  const point = click.surfacePoint();
  return point && { kind: "point", point, label: "Point on face" };
}

/** Takes every click while points are placed, so that none changes the selection. */
export const measurePointsClick: ViewportClick = {
  id: "measure.points",
  order: 100,
  // Returns true even when no point was found, so a click into empty space is taken as well.
  click(click) {
    const { pointMode, addPoint } = measureStore.getState();
    if (!pointMode || !click.state.viewState.measureEnabled) return false;
    const point = snappedPoint(click) ?? pointOnFace(click);
    if (point) addPoint(point);
    return true;
  },
};
