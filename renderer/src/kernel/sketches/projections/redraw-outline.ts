import { entityPointIds, isRoundEntity } from "#foundation/model/sketch/entities.ts";
import type { SketchProjection } from "#foundation/model/sketch/sketch.ts";
import type { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { fittedCurveEnds } from "#foundation/sketch-edit/project/fit-edge.ts";
import { addProjectedCurve, type ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

import { acrossGaps } from "./across-gaps.ts";
import { addedCurves } from "./added-curves.ts";
import { follower, type Follower } from "./follower.ts";
import { keepsLoops } from "./keeps-loops.ts";
import { keptCurves, upToCorners } from "./kept-curves.ts";
import { withLostCorners } from "./lost-corners.ts";
import { cornerAt, tieCorners } from "./tie-corners.ts";

/**
 * Gives a projected outline the curves that its face has now, when corners were rounded or a notch was cut: what still
 * has its edge stays, with all that is tied to it, and what the user took out stays out. Answers which entity follows
 * which edge; nothing when none has kept its edge, when loops have opened or run together, or when something hangs on a
 * curve that is gone.
 */
export const redrawOutline = (
  composer: SketchComposer,
  projection: SketchProjection,
  curves: readonly ProjectedCurve[],
): readonly Follower[] | undefined =>
  redraw(composer, projection, curves) ??
  redraw(composer, projection, pastGaps(composer.entities.byId, projection, curves));

const pastGaps: typeof acrossGaps = (entities, projection, curves) =>
  withLostCorners(entities, projection, acrossGaps(entities, projection, curves));

function redraw(
  composer: SketchComposer,
  projection: SketchProjection,
  curves: readonly ProjectedCurve[],
): readonly Follower[] | undefined {
  const { edges = {} } = projection;
  const kept = upToCorners(
    composer.entities.byId,
    projection,
    curves,
    keptCurves(composer.entities.byId, projection, curves),
  );
  if (kept.size === 0) return undefined;
  const added = addedCurves(composer.entities.byId, projection, curves, kept);
  if (!keepsLoops(composer.entities.byId, projection, kept, added)) return undefined;
  const drawn = composer.entities.items;
  const gone = new Set(projection.entities);
  for (const { entity } of kept.values()) gone.delete(entity.id);
  if ([...gone].some((id) => isHeldTo(composer, id))) return undefined;
  composer.entities.revise((entity) => (gone.has(entity.id) ? undefined : entity));

  const corners = tieCorners(composer, [...kept.values()]);
  const ids = new Map([...kept].map(([curve, { entity }]) => [curve, entity.id]));
  for (const { curve, construction } of added) {
    ids.set(
      curve,
      addProjectedCurve(composer, curve, (at) => cornerAt(composer, corners, at), construction),
    );
  }
  const entities = curves.flatMap((curve) => ids.get(curve) ?? []);
  if (composer.entities.items !== drawn) {
    const left = Object.entries(edges).filter(([id]) => !gone.has(id));
    const present = [...ids].map(([{ edge = "" }, id]) => [id, edge] as const);
    composer.projections.set({ ...projection, entities, edges: Object.fromEntries([...left, ...present]) });
  }
  return curves.flatMap((curve) => {
    const id = ids.get(curve);
    const aligned = kept.get(curve)?.curve ?? curve;
    return (id !== undefined && follower(composer.entities.byId, id, aligned, fittedCurveEnds(aligned)[0])) || [];
  });
}

/** A screw hole in the middle of a rounding would stay behind without it, and nobody would notice. */
function isHeldTo(composer: SketchComposer, id: string): boolean {
  const { entities, constraints, dimensions } = composer;
  const curve = entities.get(id);
  const held = new Set([id, ...(isRoundEntity(curve) ? [curve.center] : [])]);
  return (
    [...constraints.items, ...dimensions.items].some(({ refs }) => refs.some((ref) => held.has(ref))) ||
    entities.items.some((other) => other.id !== id && entityPointIds(other).some((point) => held.has(point)))
  );
}
