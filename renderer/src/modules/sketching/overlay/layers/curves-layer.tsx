/*
 * Draws the curves of a sketch and the control lines of its splines as SVG paths. A large sketch
 * first loses the curves out of view, and the rest are grouped by id and state; otherwise each
 * curve has a path of its own. The memoized paths are drawn again only when their view, state or
 * members change.
 */
import { memo, type ReactNode } from "react";

import type { SketchCurve } from "#foundation/model/sketch/entity-curves.ts";
import { pointOf, type SplineEntity } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { StateOf } from "../emphasis.ts";
import { curvesInView, groupsToDraw, hasSameMembers, isLargeSketch } from "../large-sketches.ts";
import type { PlaneView } from "../plane-view.ts";
import { sampleForView, screenPath, screenPaths } from "../screen-path.ts";

import type { LayerProps } from "./layer-props.ts";

interface CurvesProps {
  /** Most often one; then the element names it. */
  readonly members: readonly SketchCurve[];
  readonly view: PlaneView;
  readonly state: string;
}

/** The solver keeps the record of what it didn't move, so that is not drawn again. */
export const Curves = memo(function Curves({ members, view, state }: CurvesProps): ReactNode {
  return (
    <path
      className="kor-sketch-curve"
      data-entity={members.length === 1 ? members[0]?.entityId : undefined}
      data-state={state}
      d={members.map(({ curve }) => screenPath(view, sampleForView(view, curve))).join("")}
    />
  );
}, hasSameMembers);

/**
 * A selected construction line gives "selected construction", for example. The text also goes into
 * the group key.
 */
export const curveState = ({ entity }: SketchCurve, stateOf: StateOf): string =>
  entity.construction ? `${stateOf(entity.id)} construction` : stateOf(entity.id);

export const CurvesLayer = memo(function CurvesLayer({ sketch, view, stateOf }: LayerProps): ReactNode {
  const { entities, curves } = sketchIndex(sketch);
  const isSelected = (id: string | null): boolean => id !== null && stateOf(id).includes("selected");
  const controlLines = ({
    id,
    mode,
    points,
    handles,
  }: SplineEntity): readonly (readonly (string | null | undefined)[])[] => {
    // A spline in control mode shows its whole polygon. Another shows only the lines from its end
    // points to its handles, and only while the spline itself or one of these points is selected.
    if (mode === "control") return [points];
    if (!handles || ![id, ...points, ...handles].some(isSelected)) return [];
    return [
      [points[0], handles[0]],
      [points.at(-1), handles[1]],
    ];
  };
  // Ids that lead to no point are dropped, which shortens the line.
  const controls = sketch.entities
    .filter((entity) => entity.kind === "spline")
    .flatMap(controlLines)
    .map((ids) => ids.map((id) => pointOf(entities, id ?? "")).filter((position) => position !== undefined));
  // Since the state is part of the grouping, the first member can speak for its whole group.
  return (
    <>
      <path className="kor-sketch-control" d={screenPaths(view, controls)} />
      {groupsToDraw(
        isLargeSketch(sketch) ? curvesInView(curves(), view) : curves(),
        ({ id }) => id,
        sketch,
        (piece) => curveState(piece, stateOf),
      ).map(({ key, members }) => (
        <Curves key={key} members={members} view={view} state={members[0] ? curveState(members[0], stateOf) : ""} />
      ))}
    </>
  );
});
