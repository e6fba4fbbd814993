/*
 * Decides which entities of a sketch a dragged box selects, and which filter a key sets while the
 * box is drawn. Points and sampled curves are projected to pixels first, so the test happens on
 * the screen, against the rectangle between both ends of the drag. The result is a list of ids in
 * the order of the sketch's entities.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { spansBetween } from "#foundation/geometry/curves/polyline.ts";
import { entityCurves } from "#foundation/model/sketch/entity-curves.ts";
import type { Sketch, SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import { pointInRectangle, rectangleBetween, segmentTouchesRectangle } from "#view/picking/screen-rectangle.ts";
import { boxSelectionMode } from "#view/picking/window-select.ts";

import { allToScreen, type PlaneView } from "./plane-view.ts";

export const SKETCH_BOX_FILTERS = [
  { id: "all", label: "All", key: "A" },
  { id: "curves", label: "Curves", key: "E" },
  { id: "points", label: "Points", key: "P" },
] as const;

/** From where the drag began to where it is, in pixels of the view. */
export interface SketchBox {
  readonly from: Vec2;
  readonly to: Vec2;
  readonly filter: (typeof SKETCH_BOX_FILTERS)[number]["id"];
}

/** Drawn to the right, a box takes what lies wholly inside; to the left, all that it touches. */
export function boxSelectSketch(
  sketch: Sketch,
  { from, to, filter }: SketchBox,
  view: Pick<PlaneView, "toScreen">,
): readonly string[] {
  const rectangle = rectangleBetween(from, to);
  const isInside = (place: Vec2 | null): boolean => place !== null && pointInRectangle(place, rectangle);
  const isTaken = (entity: SketchEntity): boolean => {
    // A point has no extent, so the direction of the drag makes no difference to it.
    if (entity.kind === "point") return filter !== "curves" && isInside(view.toScreen([entity.x, entity.y]));
    if (filter === "points") return false;
    const curves = entityCurves(sketchIndex(sketch).entities, entity);
    const pieces = curves.map(({ curve }) => allToScreen(view, sampleCurve(curve)));
    // Without curves, the window test below would hold for an empty list and select the entity.
    // One piece that cannot be projected also leaves the whole entity out.
    if (pieces.length === 0 || !pieces.every((piece) => piece !== null)) return false;
    if (boxSelectionMode(from[0], to[0]) === "window") return pieces.flat().every(isInside);
    // Spans are made within each piece, so no false segment joins the end of one curve to the
    // start of the next.
    return pieces.flatMap(spansBetween).some((span) => segmentTouchesRectangle(span.from, span.to, rectangle));
  };
  return sketch.entities.filter(isTaken).map(({ id }) => id);
}

/** What a key chooses while a box is drawn; nothing for all other keys. */
export function boxFilterForKey({ filter }: SketchBox, key: string, shift: boolean): SketchBox["filter"] | undefined {
  if (key !== "Tab") return SKETCH_BOX_FILTERS.find((entry) => entry.key === key.toUpperCase())?.id;
  const at = SKETCH_BOX_FILTERS.findIndex(({ id }) => id === filter);
  // Forward from index 2 gives 3 % 3 = 0, the first filter. Backward from 0 gives -1, which at()
  // reads as the last.
  return SKETCH_BOX_FILTERS.at((at + (shift ? -1 : 1)) % SKETCH_BOX_FILTERS.length)?.id;
}
