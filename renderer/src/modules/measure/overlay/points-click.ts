import { vecDot } from "#foundation/basics/math/vec3.ts";
import { viewedCut } from "#store/document/view-state.ts";
import { currentBodyTransforms } from "#view/extensions/body-transforms.ts";
import type { ViewportClick, ViewportClickContext } from "#view/extensions/viewport-clicks.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";
import { pointAtRest } from "#view/scene/transformed-bodies.ts";

import { measureStore } from "../measure-store.ts";
import type { PointRef } from "../measurement/measure-ref.ts";
import { edgeSnapPoints, pickSnapPoint } from "../measurement/snap-points.ts";

import { shownPlace } from "./shown-place.ts";

const SNAP_RADIUS_PX = 10;
const TOUCH_SNAP_RADIUS_PX = 20;
const ON_PLANE = 1e-6;

function snappedPoint(click: ViewportClickContext, transforms: BodyTransforms | null): PointRef | null {
  const visible = new Set(click.visibleBodies().map(({ id }) => id));
  const points = click.state.evaluation.bodies.filter(({ id }) => visible.has(id)).flatMap(edgeSnapPoints);
  const sight = click.ray()?.direction ?? [0, 0, 0];
  const cut = viewedCut(click.state.viewState);
  const see = ({ point, carrierId = "" }: PointRef) => {
    const shown = shownPlace(point, transforms?.get(carrierId));
    const isCutAway = cut !== null && vecDot(cut.normal, shown) > cut.offset + ON_PLANE;
    const place = isCutAway ? null : click.project(shown);
    return place && { place, depth: vecDot(shown, sight) };
  };
  return pickSnapPoint(points, see, click.hostPoint, click.touch ? TOUCH_SNAP_RADIUS_PX : SNAP_RADIUS_PX);
}

function pointOnFace(click: ViewportClickContext, transforms: BodyTransforms | null): PointRef | null {
  const shown = click.surfacePoint();
  if (!shown) return null;
  const carrierId = click.item && "bodyId" in click.item ? click.item.bodyId : "";
  return { kind: "point", point: pointAtRest(shown, transforms, carrierId), label: "Point on face", carrierId };
}

/** Takes every click while points are placed, so that none changes the selection. */
export const measurePointsClick: ViewportClick = {
  id: "measure.points",
  order: 100,
  click(click) {
    const { pointMode, addPoint } = measureStore.getState();
    if (!pointMode || !click.state.viewState.measureEnabled) return false;
    const transforms = currentBodyTransforms();
    const point = snappedPoint(click, transforms) ?? pointOnFace(click, transforms);
    if (point) addPoint(point);
    return true;
  },
};
