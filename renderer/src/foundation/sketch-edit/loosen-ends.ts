import type { CurveEntity } from "#foundation/model/sketch/sketch.ts";

import type { SketchComposer } from "./composer.ts";

/**
 * Prepares a curve for an edit that shortens it: the dimensions of a line's length go on measuring between the points
 * where it ends now, and the curve no longer follows a body's edge, which would stretch it back.
 */
export function loosenEnds(composer: SketchComposer, curve: CurveEntity): void {
  if (curve.kind === "line") {
    composer.dimensions.revise((dimension) =>
      dimension.refs.length === 1 && dimension.refs[0] === curve.id
        ? { ...dimension, refs: [curve.a, curve.b] }
        : dimension,
    );
  }
  composer.projections.revise((projection) =>
    projection.entities.includes(curve.id)
      ? { ...projection, entities: projection.entities.filter((id) => id !== curve.id) }
      : projection,
  );
}
