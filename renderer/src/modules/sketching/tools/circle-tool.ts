/*
 * Draws a circle in two events. A first click is kept as the centre in the tool state, and the
 * sketch stays as it is until a second click or a typed size gives a radius. That step builds the
 * whole edit with a composer and goes back to the fresh state. The preview measures from the same
 * centre to the pointer.
 */
import { add2, dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { addComposerDimension, SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";
import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";

import type { SketchToolEvent } from "./sketch-tool-event.ts";
import type { SketchToolKind } from "./sketch-tool-kind.ts";
import { circlePolyline } from "./sketch-tool-preview.ts";

export interface CircleTool {
  readonly kind: "circle";
  readonly center: PlacedPoint | null;
}

const FRESH: CircleTool = { kind: "circle", center: null };

export const circleTool: SketchToolKind<CircleTool> = {
  label: "Circle",
  command: { id: "sketch.circle", shortcut: "C", keywords: ["round", "hole", "diameter"], draws: true },
  place: "shapes",
  start: () => FRESH,
  hasPendingInput: ({ center }) => center !== null,

  step(sketch, tool, event, { construction }) {
    if (!tool.center) return { tool: event.type === "click" ? { ...tool, center: event.snap } : tool };
    const radius = radiusOf(tool.center.pos, event);
    // Written as a negation so that NaN is turned away too: any comparison with NaN is false.
    if (!(radius >= MIN_SKETCH_SIZE / 2)) return { tool };

    const composer = new SketchComposer(sketch);
    const center = composer.pointFor(tool.center);
    const circle = composer.addCircle(center, radius, construction);
    // A click on an existing point also ties that point to the rim, unless it is the circle's own
    // centre.
    const onRim = event.type === "click" ? event.snap.pointId : undefined;
    if (onRim !== undefined && onRim !== center) composer.constrain("pointOnObject", [onRim, circle], true);
    if (event.type === "value") {
      addComposerDimension(composer, event.field === "radius" ? "radius" : "diameter", [circle], event.value);
    }
    return { tool: FRESH, edit: composer.result() };
  },

  preview(_sketch, { center }, { snap: { pos } }, { circleDimension: field }) {
    if (!center) return { points: [pos] };
    const radius = dist2(center.pos, pos);
    // The label sits on the rim at 45 degrees: a radius of 10 puts it about 7.07 along both axes.
    const at = add2(center.pos, [radius * Math.SQRT1_2, radius * Math.SQRT1_2]);
    return {
      curves: [circlePolyline(center.pos, radius)],
      points: [center.pos],
      chips: [{ field, value: field === "radius" ? radius : 2 * radius, at }],
    };
  },

  prompt: ({ center }, { circleDimension }) =>
    center ? `Click to set the size or type a ${circleDimension}.` : "Click the centre.",
};

/**
 * A typed diameter of 10 gives 5. Finishing or typing another quantity gives 0, which falls under
 * the minimum in step, so nothing is drawn.
 */
function radiusOf(center: Vec2, event: SketchToolEvent): number {
  if (event.type === "finish") return 0;
  if (event.type === "click") return dist2(center, event.snap.pos);
  if (event.field === "radius") return event.value;
  return event.field === "diameter" ? event.value / 2 : 0;
}
