/*
 * Compares curves by id in two states of a sketch to tell whether an offset was left behind by its
 * sources.
 */
import { dist2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import type { OffsetCurves, Sketch } from "#foundation/model/sketch/sketch.ts";

import { sketchIndex } from "../sketch-index.ts";

const MOVED = 1e-4;

/** Whether curves that were offset from others are still where they were, although these have moved or are gone. */
export function haveOffsetsStayed(offsets: readonly OffsetCurves[], before: Sketch, after: Sketch): boolean {
  if (offsets.length === 0) return false;
  const [former, present] = [curvesById(before), curvesById(after)];
  // A curve that is gone or has become another kind counts as moved; one that wasn't there before
  // doesn't.
  const hasMoved = (id: string): boolean => {
    const [was, is] = [former.get(id), present.get(id)];
    return (
      was !== undefined &&
      (was.kind !== is?.kind || PLACES.some((t) => dist2(curvePoint(was, t), curvePoint(is, t)) > MOVED))
    );
  };
  return offsets.some((curves) => {
    // Offset curves that were missing before are ignored, and a record with none left can't have
    // stayed.
    const left = Object.values(curves).filter((id) => former.has(id));
    return left.length > 0 && Object.keys(curves).some(hasMoved) && !left.some(hasMoved);
  });
}

/**
 * The middle shows an arc that bulges differently between the same ends.
 */
const PLACES = [0, 0.5, 1];

const curvesById = (sketch: Sketch): ReadonlyMap<string, Curve2D> =>
  new Map(
    sketchIndex(sketch)
      .curves()
      .map(({ id, curve }) => [id, curve]),
  );
