import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import type { OffsetCurves, Sketch } from "#foundation/model/sketch/sketch.ts";

import { projectedEntityIds } from "../project/projected-geometry.ts";
import { sketchIndex } from "../sketch-index.ts";

import { signedOffsetDistance } from "./signed-distance.ts";

const MOVED = 1e-4;

/**
 * Whether curves that had followed their sources were taken away from them by the solver: they have a size of their
 * own. One with a formula doesn't count, as it may just have become the size that fits.
 */
export function areOffsetsHeld(placed: Sketch, solved: Sketch, strays: readonly OffsetCurves[]): boolean {
  const others = new Set([...strays.flatMap((curves) => Object.values(curves)), ...curvesWithFormulas(placed)]);
  return (placed.projections ?? [])
    .flatMap(({ offsets = [] }) => offsets.flatMap((curves) => Object.entries(curves)))
    .some(([source, id]) => {
      if (others.has(id)) return false;
      const [before, after] = [placed, solved].map((sketch) => distanceBetween(sketch, source, id));
      return before !== undefined && after !== undefined && Math.abs(before - after) > MOVED;
    });
}

function distanceBetween(sketch: Sketch, source: string, id: string): number | undefined {
  const { entities } = sketchIndex(sketch);
  const entity = entities.get(id);
  const curve = entity && entityCurve(entities, entity);
  return curve && signedOffsetDistance(sketch, source, curvePoint(curve, 0.5));
}

function curvesWithFormulas(sketch: Sketch): readonly string[] {
  const projected = projectedEntityIds(sketch);
  const sizes = sketch.dimensions.filter(
    ({ expression, refs }) => expression !== undefined && !refs.some((ref) => projected.has(ref)),
  );
  const refs = new Set(sizes.flatMap((size) => size.refs));
  return sketch.entities.flatMap((entity) =>
    [entity.id, ...entityPointIds(entity)].some((id) => refs.has(id)) ? [entity.id] : [],
  );
}
