import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import type { EntityMap, SketchProjection } from "#foundation/model/sketch/sketch.ts";
import type { ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

import type { AddedCurve } from "./added-curves.ts";
import type { KeptCurves } from "./kept-curves.ts";
import { boxAround, isClosedLoop, loopsOf, runsOf, SAME_CORNER, sideOf } from "./outline-loops.ts";

/**
 * Whether every loop is still one of its own. A gap through the wall of a case joins the two outlines of its rim, and
 * would leave nothing of a lid but a bent strip. Where one was drawn with the gap, they part again once that is closed.
 */
export function keepsLoops(
  entities: EntityMap,
  { entities: ids, edges = {} }: SketchProjection,
  kept: KeptCurves,
  added: readonly AddedCurve[],
): boolean {
  const endIds = (id: string): readonly string[] => entityEndpoints(entities.get(id)) ?? [];
  const loops = loopsOf(entities, ids);
  const present = runsOf([...kept.keys(), ...added.map(({ curve }) => curve)]);
  const keptIn = (group: readonly ProjectedCurve[]) => group.flatMap((curve) => kept.get(curve)?.entity.id ?? []);
  return loops.every((loop) => {
    const isClosed = loop.flatMap(endIds).every((end, _i, all) => all.filter((other) => other === end).length === 2);
    const isHeir = (curve: ProjectedCurve): boolean => loop.includes(kept.get(curve)?.entity.id ?? "");
    // A circle may have become an arc, which is another curve. Sides on which several loops lie say nothing.
    const others = new Set(loops.flatMap((other) => (other === loop ? [] : other.map((id) => sideOf(edges[id])))));
    const sides = new Set(loop.map((id) => sideOf(edges[id])).filter((side) => !others.has(side)));
    const heirs = present.filter((group) =>
      group.some((curve) => isHeir(curve) || (!kept.has(curve) && sides.has(sideOf(curve.edge)))),
    );
    if (!isClosed || heirs.length === 0) return true;
    const isWhole = heirs.every((heir) => isClosedLoop(heir) && keptIn(heir).every((id) => loop.includes(id)));
    return isWhole && heirs.some((outer) => heirs.every((heir) => isWithin(heir, outer)));
  });
}

function isWithin(run: readonly ProjectedCurve[], outer: readonly ProjectedCurve[]): boolean {
  const [[left, bottom, right, top], [minX, minY, maxX, maxY]] = [boxAround(run), boxAround(outer)];
  return Math.min(left - minX, bottom - minY, maxX - right, maxY - top) >= -SAME_CORNER;
}
