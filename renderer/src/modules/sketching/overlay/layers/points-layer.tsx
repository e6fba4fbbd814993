import { memo, type ReactNode } from "react";

import type { PointEntity } from "#foundation/model/sketch/sketch.ts";

import type { PlaneView } from "../plane-view.ts";

import type { LayerProps } from "./layer-props.ts";

interface PointProps {
  readonly point: PointEntity;
  readonly view: PlaneView;
  readonly state: string;
}

export const Point = memo(function Point({ point: { id, x, y }, view, state }: PointProps): ReactNode {
  const place = view.toScreen([x, y]);
  return (
    place && <circle className="kor-sketch-point" data-point={id} data-state={state} cx={place[0]} cy={place[1]} />
  );
});

export const PointsLayer = memo(function PointsLayer({ sketch: { entities }, view, stateOf }: LayerProps): ReactNode {
  const handles = new Set(entities.flatMap((entity) => (entity.kind === "spline" && entity.handles) || []));
  return entities
    .filter((entity) => entity.kind === "point")
    .map((point) => {
      const state = stateOf(point.id);
      return (
        <Point key={point.id} point={point} view={view} state={handles.has(point.id) ? `${state} handle` : state} />
      );
    });
});
