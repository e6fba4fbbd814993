import type { ReactNode } from "react";

import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { sampleForView, screenPath } from "../screen-path.ts";

import type { LayerProps } from "./layer-props.ts";

/** The curves alone, as one path for each state: a few elements, however large the sketch. */
export function OutlineLayer({ sketch, view, stateOf }: LayerProps): ReactNode {
  const paths = new Map<string, string>();
  for (const { entity, curve } of sketchIndex(sketch).curves()) {
    const state = `${stateOf(entity.id)} ${entity.construction ? "construction" : ""}`;
    paths.set(state, (paths.get(state) ?? "") + screenPath(view, sampleForView(view, curve)));
  }
  return [...paths].map(([state, path]) => (
    <path key={state} className="kor-sketch-curve" data-state={state} d={path} />
  ));
}
