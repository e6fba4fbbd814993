/*
 * Builds bodies from outlines drawn with splines. The sketch is made empty, its curves are added
 * by further requests, and then it is extruded, so the outline has to be closed by that time.
 */
import { XY } from "../parts/part.ts";

import type { EverydayPart } from "./everyday-part.ts";
import { circle, cut, fillet, newBody, shell } from "./moves.ts";

export const SPLINE_PARTS: readonly EverydayPart[] = [
  {
    name: "dish shaped like a pebble",
    async model(part, dice) {
      const [count, long, short] = [dice.size(4, 7), dice.size(28, 40), dice.size(20, 27)];
      // Spaces the points evenly round an ellipse and moves each in or out by up to 6 %. Four
      // points stand at 0°, 90°, 180° and 270°. The first is not repeated, since closed joins the
      // ends.
      const points = Array.from({ length: count }, (_, index) => {
        const [angle, reach] = [(2 * Math.PI * index) / count, dice.size(0.94, 1.06, 0.02)];
        return [reach * long * Math.cos(angle), reach * short * Math.sin(angle)];
      });
      const outline = await part.sketch("Outline", XY);
      await part.ask("sketch.addSpline", { featureId: outline.featureId, points, closed: true });
      const body = await newBody(part, outline, dice.size(8, 25));
      const size = dice.size(1, 2.5, 0.5);
      await (dice.oneOf(true, true, false) ? shell(part, body, ">Z", size) : fillet(part, body, ">Z", size));
    },
  },
  {
    name: "grip with a wavy edge",
    async model(part, dice) {
      const points = [0, 15, 30, 45, 60].map((x) => [x, dice.size(14, 22)]);
      const outline = await part.sketch("Outline", XY);
      const { featureId } = outline;
      await part.ask("sketch.addSpline", { featureId, points, mode: dice.oneOf("fit", "control") });
      // Reuses the spline's two end points, so that the straight sides meet the wavy edge exactly
      // and the outline closes.
      await part.ask("sketch.addPolyline", { featureId, points: [points[0], [0, 0], [60, 0], points[4]] });
      const body = await newBody(part, outline, dice.size(6, 14));
      await fillet(part, body, "|Z", dice.size(1, 3));
      // The eye reaches at most from 6 to 12 across and from 3 to 9 up, below the lowest wave
      // point at 14. Its depth of 20 passes the thickest grip.
      await cut(part, body, await part.sketch("Eye", XY, circle(dice.size(2, 3, 0.5), 9, 6)), 20);
    },
  },
];
