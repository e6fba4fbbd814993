import { memo, type ReactNode } from "react";

import type { SketchCurve } from "#foundation/model/sketch/entity-curves.ts";
import { pointOf, type SplineEntity } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { PlaneView } from "../plane-view.ts";
import { sampleForView, screenPath, screenPaths } from "../screen-path.ts";

import type { LayerProps } from "./layer-props.ts";

interface CurveProps {
  readonly piece: SketchCurve;
  readonly view: PlaneView;
  readonly state: string;
}

/** The solver keeps the record of what it didn't move, so that is not drawn again. */
export const Curve = memo(function Curve({ piece: { entity, curve }, view, state }: CurveProps): ReactNode {
  return (
    <path
      className="kor-sketch-curve"
      data-entity={entity.id}
      data-state={entity.construction ? `${state} construction` : state}
      d={screenPath(view, sampleForView(view, curve))}
    />
  );
});

export const CurvesLayer = memo(function CurvesLayer({ sketch, view, stateOf }: LayerProps): ReactNode {
  const { entities, curves } = sketchIndex(sketch);
  const isSelected = (id: string | null): boolean => id !== null && stateOf(id).includes("selected");
  const controlLines = ({
    id,
    mode,
    points,
    handles,
  }: SplineEntity): readonly (readonly (string | null | undefined)[])[] => {
    if (mode === "control") return [points];
    if (!handles || ![id, ...points, ...handles].some(isSelected)) return [];
    return [
      [points[0], handles[0]],
      [points.at(-1), handles[1]],
    ];
  };
  const controls = sketch.entities
    .filter((entity) => entity.kind === "spline")
    .flatMap(controlLines)
    .map((ids) => ids.map((id) => pointOf(entities, id ?? "")).filter((position) => position !== undefined));
  return (
    <>
      <path className="kor-sketch-control" d={screenPaths(view, controls)} />
      {curves().map((piece) => (
        <Curve key={piece.id} piece={piece} view={view} state={stateOf(piece.entityId)} />
      ))}
    </>
  );
});
