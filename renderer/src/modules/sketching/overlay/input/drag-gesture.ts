/*
 * Drives the session store's drag from the pointer. Beginning it names the points that are held,
 * each move sends their wanted places in that same order, and release and cancel end it in the
 * same way.
 */
import { add2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { sketchSessionStore } from "../../session/store.ts";
import { positionAt, type SketchSurface } from "../sketch-surface.ts";

import type { Gesture } from "./gesture.ts";

/** Moves a point or a curve as far as the pointer goes from where it took hold; the solver has the rest follow. */
export function dragGesture(
  surface: SketchSurface,
  sketch: Sketch,
  { id, grab }: { readonly id: string; readonly grab: Vec2 },
): Gesture {
  const store = sketchSessionStore.getState();
  const { entities } = sketchIndex(sketch);
  const entity = entities.get(id);
  const pointIds = entity?.kind === "point" ? [id] : [...new Set(entityPointIds(entity))];
  const round = entity?.kind === "circle" || entity?.kind === "arc" ? entity : undefined;
  const starts = pointIds.map((pointId): Vec2 => pointOf(entities, pointId) ?? grab);
  const end = (): void => void store.endDrag();
  store.beginDrag(pointIds, round && { round, grab });
  return {
    move({ place }) {
      const position = positionAt(surface, place);
      // Measured from the start and not from the last move, so errors don't add up: a point at
      // (100, 100) that was taken at (102, 100) is sent to (140, 60) when the pointer is at (142,
      // 60).
      if (position) store.drag(starts.map((start) => add2(start, sub2(position, grab))));
    },
    release: end,
    cancel: end,
  };
}
