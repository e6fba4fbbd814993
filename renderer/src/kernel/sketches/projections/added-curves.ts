import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import type { EntityMap, SketchEntity, SketchProjection } from "#foundation/model/sketch/sketch.ts";
import type { ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

import { byEdge, type KeptCurves } from "./kept-curves.ts";
import { areJoined, isClosedLoop, runsOf, sideOf } from "./outline-loops.ts";
import { partsAlong } from "./parts-along.ts";

export interface AddedCurve {
  readonly curve: ProjectedCurve;
  readonly construction: boolean;
}

/**
 * New edges that run between curves of the outline, and new holes while the outline is whole. In the order of their
 * names, for the body lists them anew after every change, and faces of later steps are named after these curves.
 */
export function addedCurves(
  drawn: EntityMap,
  { entities, edges = {} }: SketchProjection,
  curves: readonly ProjectedCurve[],
  kept: KeptCurves,
): readonly AddedCurve[] {
  const present = new Set(entities);
  const takenOut = Object.entries(edges).flatMap(([id, edge]) => (present.has(id) ? [] : [sideOf(edge)]));
  const left = curves.filter((curve) => !kept.has(curve) && !takenOut.includes(sideOf(curve.edge)));
  const added = runsOf(left).flatMap((run) => {
    const beside = curves.filter((curve) => !run.includes(curve) && run.some((part) => areJoined(part, curve)));
    const isWanted =
      beside.length > 0 ? beside.every((curve) => kept.has(curve)) : !takenOut.length && isClosedLoop(run);
    if (!isWanted) return [];
    const models = beside.length > 0 ? beside.flatMap((curve) => kept.get(curve) ?? []) : [...kept.values()];
    const construction = models.every(({ entity }) => isGuide(drawn, entity));
    return run.map((curve) => ({ curve, construction }));
  });
  return added.toSorted((a, b) => byEdge(a.curve, b.curve));
}

/** A side that was trimmed is one only as long as no part of it is left beside it. */
const isGuide = (drawn: EntityMap, side: SketchEntity): boolean =>
  side.construction === true && (entityEndpoints(side) ?? []).every((end) => partsAlong(drawn, side, end).length === 0);
