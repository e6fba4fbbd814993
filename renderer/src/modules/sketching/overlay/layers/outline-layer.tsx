/*
 * Gathers the path data of the curves in view by state and draws one path for each. Curves out of
 * view are left out even in a small sketch, and splines get no control lines.
 */
import type { ReactNode } from "react";

import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { curvesInView } from "../large-sketches.ts";
import { sampleForView, screenPath } from "../screen-path.ts";

import { curveState } from "./curves-layer.tsx";
import type { LayerProps } from "./layer-props.ts";

/** The curves alone, as one path for each state: a few elements, however large the sketch. */
export function OutlineLayer({ sketch, view, stateOf }: LayerProps): ReactNode {
  const paths = new Map<string, string>();
  for (const piece of curvesInView(sketchIndex(sketch).curves(), view)) {
    const state = curveState(piece, stateOf);
    paths.set(state, (paths.get(state) ?? "") + screenPath(view, sampleForView(view, piece.curve)));
  }
  // A Map keeps the order of insertion, so the state met first is painted lowest.
  return [...paths].map(([state, path]) => (
    <path key={state} className="kor-sketch-curve" data-state={state} d={path} />
  ));
}
