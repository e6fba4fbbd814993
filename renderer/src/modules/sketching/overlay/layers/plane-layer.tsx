/*
 * Draws the grid of the sketch plane and two short axes from its origin. The grid step comes from
 * the document's view state and the live step, and both are subscribed to, so that a change of
 * either redraws the lines.
 */
import { memo, type ReactNode } from "react";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";
import { effectiveGridStep, liveGridStep } from "#view/handles/grid-step.ts";

import { sketchGridLines } from "../grid-lines.ts";
import { mmPerPixel, type PlaneView } from "../plane-view.ts";
import { screenPath } from "../screen-path.ts";

/**
 * Length of an axis on the screen.
 */
const AXIS_PX = 28;

/** The grid, and the axes at the origin. */
export const PlaneLayer = memo(function PlaneLayer({
  view,
  frame,
}: {
  readonly view: PlaneView;
  readonly frame: PlaneFrame;
}): ReactNode {
  const live = useSelected(liveGridStep, ({ step }) => step);
  // A hidden grid is passed on as step 0.
  const step = useSelected(documentStore, ({ viewState }) =>
    viewState.gridVisible ? effectiveGridStep(viewState, live) : 0,
  );
  const lines = sketchGridLines(view, frame, step);
  // Major and minor lines each become one path, however many there are.
  const grid = (isMajor: boolean): string =>
    lines.map(({ ends, major }) => (major === isMajor ? screenPath(view, ends) : "")).join("");
  // Turned into millimetres, so that zooming hardly changes the length seen: at 0.5 mm per pixel
  // it is 14 mm.
  const length = AXIS_PX * mmPerPixel(view);
  const axisTo = (tip: Vec2): string => screenPath(view, [[0, 0], tip]);
  return (
    <>
      <path className="kor-sketch-grid" d={grid(false)} />
      <path className="kor-sketch-grid" data-state="major" d={grid(true)} />
      <path className="kor-sketch-axis" data-state="u" d={axisTo([length, 0])} />
      <path className="kor-sketch-axis" data-state="v" d={axisTo([0, length])} />
    </>
  );
});
