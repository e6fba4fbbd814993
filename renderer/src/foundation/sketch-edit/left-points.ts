import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { pruneSketch } from "./prune.ts";

/**
 * Prunes an edited sketch whose curves have left these points. One that merely lies on another curve, and that nothing
 * is measured from or hangs on, would stay behind as a dot that is free to slide.
 */
export function pruneLeftPoints(sketch: Sketch, before: Sketch, left: readonly string[]): Sketch {
  const pruned = pruneSketch(sketch, before);
  const { entities, constraints, dimensions, projections = [], patterns = [] } = pruned;
  const needed = new Set([
    ...entities.flatMap(entityPointIds),
    ...dimensions.flatMap(({ refs }) => refs),
    ...projections.flatMap((projection) => projection.entities),
    ...patterns.flatMap(({ sources }) => sources),
    ...patterns.flatMap(({ created }) => created),
    ...constraints.flatMap(({ kind, refs }) => (kind === "pointOnObject" || kind === "midpoint" ? [] : refs)),
  ]);
  const stray = new Set(left.filter((id) => !needed.has(id)));
  const kept = constraints.filter(({ refs }) => !refs.some((id) => stray.has(id)));
  return kept.length === constraints.length ? pruned : pruneSketch({ ...pruned, constraints: kept }, before);
}
