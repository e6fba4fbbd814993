/*
 * Draws the points of a sketch as circles, each memoized by its record, view and state. A large
 * sketch shows only points in view, and thins them out further when they are too many.
 */
import { memo, type ReactNode } from "react";

import type { PointEntity } from "#foundation/model/sketch/sketch.ts";

import type { StateOf } from "../emphasis.ts";
import { isLargeSketch } from "../large-sketches.ts";
import type { PlaneView } from "../plane-view.ts";

import type { LayerProps } from "./layer-props.ts";

interface PointProps {
  readonly point: PointEntity;
  readonly view: PlaneView;
  readonly state: string;
}

export const Point = memo(function Point({ point: { id, x, y }, view, state }: PointProps): ReactNode {
  // Null where the point has no place on the screen; then no circle is drawn.
  const place = view.toScreen([x, y]);
  return (
    place && <circle className="kor-sketch-point" data-point={id} data-state={state} cx={place[0]} cy={place[1]} />
  );
});

/** More of them would hide the curves. */
const MOST_POINTS_IN_VIEW = 1000;

/** Those in view, or where they are too many, only what stands out among them. */
function legiblePoints(points: readonly PointEntity[], view: PlaneView, stateOf: StateOf): readonly PointEntity[] {
  const seen = points.filter(({ x, y }) => {
    const [left, top] = view.toScreen([x, y]) ?? [-1, -1];
    return left >= 0 && top >= 0 && left <= view.width && top <= view.height;
  });
  // With 1500 in view, only the selected and conflicting ones remain; with 1000, all do.
  return seen.length <= MOST_POINTS_IN_VIEW ? seen : seen.filter(({ id }) => /selected|conflict/u.test(stateOf(id)));
}

export const PointsLayer = memo(function PointsLayer({ sketch: { entities }, view, stateOf }: LayerProps): ReactNode {
  // Collected once from the splines, because a point's own record doesn't tell that it serves as a
  // handle.
  const handles = new Set(entities.flatMap((entity) => (entity.kind === "spline" && entity.handles) || []));
  const points = entities.filter((entity) => entity.kind === "point");
  return (isLargeSketch({ entities }) ? legiblePoints(points, view, stateOf) : points).map((point) => {
    const state = stateOf(point.id);
    return <Point key={point.id} point={point} view={view} state={handles.has(point.id) ? `${state} handle` : state} />;
  });
});
