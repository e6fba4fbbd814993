import { add2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { sketchSessionStore } from "../../session/store.ts";
import { positionAt, type SketchSurface } from "../sketch-surface.ts";

import type { Gesture } from "./gesture.ts";

/** Has a circle or an arc go through the pointer, its centre staying where it is. */
export function rimGesture(surface: SketchSurface, centreId: string, roundId: string): Gesture {
  const store = sketchSessionStore.getState();
  const end = (): void => void store.endDrag();
  store.beginDrag([centreId], roundId);
  return {
    move({ place }) {
      const position = positionAt(surface, place);
      if (position) store.drag([position]);
    },
    release: end,
    cancel: end,
  };
}

/** Moves points as far as the pointer goes from where it took hold; the solver has the rest follow. */
export function dragGesture(surface: SketchSurface, sketch: Sketch, pointIds: readonly string[], grab: Vec2): Gesture {
  const store = sketchSessionStore.getState();
  const starts = pointIds.map((id): Vec2 => pointOf(sketchIndex(sketch).entities, id) ?? grab);
  const end = (): void => void store.endDrag();
  store.beginDrag(pointIds);
  return {
    move({ place }) {
      const position = positionAt(surface, place);
      if (position) store.drag(starts.map((start) => add2(start, sub2(position, grab))));
    },
    release: end,
    cancel: end,
  };
}
