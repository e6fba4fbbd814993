/*
 * Runs an offset on a projection's curves and picks out which new curve belongs to which source,
 * for callers that compare it with curves already drawn.
 */
import type { OffsetCurves, Sketch } from "#foundation/model/sketch/sketch.ts";

import { offsetSketchCurves, type OffsetRequest } from "./offset-curves.ts";

export interface OffsetAgain {
  readonly sketch: Sketch;
  readonly curves: OffsetCurves;
}

/** Offsets curves of a projection; nothing when the result can't be told by them. */
export function offsetAgain(sketch: Sketch, projectionId: string, request: OffsetRequest): OffsetAgain | undefined {
  const edit = offsetSketchCurves(sketch, [request]);
  const known = sketch.projections?.find(({ id }) => id === projectionId)?.offsets ?? [];
  const found = edit?.sketch.projections?.find(({ id }) => id === projectionId)?.offsets ?? [];
  // Only a list that has grown tells of the new offset, which is its last entry.
  const curves = found.length > known.length ? found.at(-1) : undefined;
  return edit && curves && { sketch: edit.sketch, curves };
}
