import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { edgeSide } from "#foundation/model/references/topology-keys.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import type { EntityMap } from "#foundation/model/sketch/sketch.ts";
import { fittedCurveEnds } from "#foundation/sketch-edit/project/fit-edge.ts";
import type { ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

export const SAME_CORNER = 1e-6;

export const sideOf = (edge = ""): string => edgeSide(edge);

export const endsAt = (curve: ProjectedCurve, at: Vec2): boolean =>
  fittedCurveEnds(curve).some((end) => dist2(end, at) <= SAME_CORNER);

export const areJoined = (a: ProjectedCurve, b: ProjectedCurve): boolean =>
  fittedCurveEnds(a).some((end) => fittedCurveEnds(b).some((other) => dist2(end, other) <= SAME_CORNER));

/** What is joined directly or through others, together. */
export function groupsOf<Item>(
  items: Iterable<Item>,
  isJoined: (a: Item, b: Item) => boolean,
): readonly (readonly Item[])[] {
  const left = new Set(items);
  const groups: Item[][] = [];
  for (const first of left) {
    const group = [first];
    left.delete(first);
    for (const item of group) {
      for (const next of left) {
        if (!isJoined(item, next)) continue;
        group.push(next);
        left.delete(next);
      }
    }
    groups.push(group);
  }
  return groups;
}

export function loopsOf(entities: EntityMap, ids: readonly string[]): readonly (readonly string[])[] {
  const endIds = (id: string): readonly string[] => entityEndpoints(entities.get(id)) ?? [];
  return groupsOf(ids, (a, b) => endIds(a).some((end) => endIds(b).includes(end)));
}

export const isClosedLoop = (curves: readonly ProjectedCurve[]): boolean =>
  curves
    .flatMap(fittedCurveEnds)
    .every((end, _i, all) => all.filter((other) => dist2(end, other) <= SAME_CORNER).length === 2);
