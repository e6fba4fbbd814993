/*
 * Matches drawn entities to the curves a face has now by where each lies in its outline. Both sets
 * are reduced to middles scaled to their own box, so a shift or a stretch along either axis drops
 * out. Each entity in turn then takes the nearest curve of its kind that no earlier one has taken,
 * and an entity left without a match adds nothing to the result.
 */
import { add2, dist2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type EntityMap } from "#foundation/model/sketch/sketch.ts";
import {
  fittedCurvePoints,
  projectedCurvePointIds,
  type FittedCurve,
} from "#foundation/sketch-edit/project/fit-edge.ts";

/** For each entity the curve that lies where it does within the whole outline, however that has moved and grown. */
export function likestCurves(
  entities: EntityMap,
  ids: readonly string[],
  curves: readonly FittedCurve[],
): readonly FittedCurve[] {
  const pointAt = (id: string): readonly Vec2[] => {
    const point = pointOf(entities, id);
    return point ? [point] : [];
  };
  const drawn = placeInOutline(
    ids.flatMap((id) => entities.get(id) ?? []),
    (entity) => projectedCurvePointIds(entity).flatMap(pointAt),
  );
  const free = new Set(placeInOutline(curves, fittedCurvePoints));
  return drawn.flatMap(({ item: { kind }, place }) => {
    let [likest, shortest]: [Placed<FittedCurve> | undefined, number] = [undefined, Infinity];
    for (const candidate of free) {
      // Infinity is never below shortest, so a curve of another kind can't be picked; on a tie the
      // earlier curve wins.
      const way = candidate.item.kind === kind ? dist2(place, candidate.place) : Infinity;
      if (way < shortest) [likest, shortest] = [candidate, way];
    }
    if (!likest) return [];
    free.delete(likest);
    return [likest.item];
  });
}

interface Placed<Item> {
  readonly item: Item;
  readonly place: Vec2;
}

/** The middle of each, from 0 to 1 across the box around all middles. */
function placeInOutline<Item>(
  items: readonly Item[],
  pointsOf: (item: Item) => readonly Vec2[],
): readonly Placed<Item>[] {
  const middles = items.map((item) => {
    const points = pointsOf(item);
    return { item, place: scale2(points.reduce(add2, [0, 0]), 1 / points.length) };
  });
  const across = (axis: 0 | 1): ((place: Vec2) => number) => {
    const values = middles.map(({ place }) => place[axis]);
    const least = Math.min(...values);
    // Middles at 5, 25 and 45 become 0, 0.5 and 1; where all share one value the extent is 1
    // instead of 0, and each lands on 0.
    const extent = Math.max(...values) - least || 1;
    return (place) => (place[axis] - least) / extent;
  };
  const [x, y] = [across(0), across(1)];
  return middles.map(({ item, place }) => ({ item, place: [x(place), y(place)] }));
}
