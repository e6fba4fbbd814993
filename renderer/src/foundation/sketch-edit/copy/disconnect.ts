/*
 * Separates curves that share a point and removes the constraints that held them together there.
 * The first pass gives curves new end points and remembers which curves met; the second uses those
 * meetings to drop tangencies, along with coincident constraints that were listed or touch a
 * listed point. If neither pass changed anything, the caller gets a reason instead of an edit.
 */
import { isCurveEntity } from "#foundation/model/sketch/entities.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";
import type { EditRefusal, SketchEdit } from "../sketch-edit.ts";
import { sketchIndex } from "../sketch-index.ts";

import { moveToPoints } from "./move-to-points.ts";

/** Gives every curve but the first an end of its own where they share a point, and parts what is held together there. */
export function disconnectSketchPoints(sketch: Sketch, ids: readonly string[]): SketchEdit | EditRefusal {
  const { curvesAt } = sketchIndex(sketch);
  const composer = new SketchComposer(sketch);
  // A point listed twice is parted once.
  const listed = new Set(ids);
  // A pattern's spacing is measured from the geometry that it repeats.
  const directionLines = new Set(
    sketch.patterns?.flatMap((pattern) => (pattern.kind === "linear" ? pattern.lines : [])),
  );
  const meetings: ReadonlySet<string>[] = [];
  const newPoints: string[] = [];
  for (const id of listed) {
    const position = pointOf(composer.entities.byId, id);
    const meeting = curvesAt(id)
      .map((curve) => curve.id)
      .filter((curve) => !directionLines.has(curve));
    if (!position || meeting.length < 2) continue;
    // Includes the first curve, so its tangencies with the others are found, too.
    meetings.push(new Set(meeting));
    for (const curveId of meeting.slice(1)) {
      // Read from the composer, not from the index: a line with both ends listed may have been
      // changed already, and that first new end must survive.
      const curve = composer.entities.get(curveId);
      if (!isCurveEntity(curve)) continue;
      // At the old position, so nothing moves on screen.
      const point = composer.addPoint(position);
      newPoints.push(point);
      composer.entities.set(moveToPoints(curve, (old) => (old === id ? point : old)));
    }
  }

  const before = composer.constraints.items.length;
  composer.constraints.revise((constraint) => {
    const { id, kind, refs } = constraint;
    const parts =
      (kind === "coincident" && (listed.has(id) || refs.some((ref) => listed.has(ref)))) ||
      (kind === "tangent" && meetings.some((meeting) => refs.every((ref) => meeting.has(ref))));
    return parts ? undefined : constraint;
  });
  if (newPoints.length === 0 && composer.constraints.items.length === before) {
    return { reason: "Select a point where curves meet (or a coincident constraint) to disconnect." };
  }
  // Listed constraint ids are left out of the selection.
  return composer.result([...ids.filter((id) => composer.entities.get(id)?.kind === "point"), ...newPoints]);
}
