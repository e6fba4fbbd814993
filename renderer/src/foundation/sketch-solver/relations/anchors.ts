import { add2, dist2, scale2, sub2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing } from "../drawing/drawing.ts";
import { sumMeasured, valueMeasured } from "../drawing/measures.ts";
import { outermostSpots } from "../drawing/outlines.ts";
import { boxAround, isWithin, SAME_PLACE, sizeOf, WAYS } from "../drawing/places.ts";
import { keep } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { PLACES } from "../least-change/weights.ts";
import type { Shape } from "../problem/drawn-shapes.ts";

/** Among equals the one that was drawn first stays. */
const EARLIER = 0.2;

/**
 * Shapes stay where they were begun or about their middles, and discs about theirs; large ones rather than small ones. What
 * lies in an outline or ends on a disc goes along with it.
 */
export function placeTraits(drawing: Drawing): readonly Trait[] {
  const { at, points, size, axes, outlines, discs, discAt } = drawing;
  const begun = beginnings(drawing);
  const outlineOf = new Map(outlines.map((outline) => [outline.shape, outline]));
  const middles = new Set([...discs].map(({ center }) => center));
  return points.flatMap(({ id, point, shape }, order) => {
    const outline = outlineOf.get(shape);
    const goesAlong = outline?.base ?? discAt(point);
    const isStart = begun.get(shape) === id;
    const share = outline && isStart ? sizeOf(outline.box) / size : 0;
    const weight = !goesAlong && (isStart || middles.has(point)) ? PLACES.start * (1 + share) : PLACES.corner;
    return axes.map((axis) =>
      keep("point", weight * (1 + EARLIER / (order + 1)), valueMeasured(point[axis], at), size),
    );
  });
}

/** By shape, the point where it was begun, or its middle where that is drawn. */
function beginnings({ sketch, geometry, points, shapeOf }: Drawing): ReadonlyMap<Shape, string> {
  const middles = sketch.constraints.flatMap(({ kind, refs: [middle = "", side = ""] }) => {
    const line = geometry.entities.get(side);
    return kind === "midpoint" ? [{ id: middle, shape: shapeOf(line?.kind === "line" ? line.a : middle) }] : [];
  });
  // Of several in a shape, the last one counts: middles before the first point.
  return new Map([...points.toReversed(), ...middles].map(({ id, shape }) => [shape, id]));
}

/** With more corners it takes too long. */
const MOST_MIRRORED = 60;

/** Outlines that are symmetric in themselves stay so. */
export const mirrorTraits = ({ outlines, at, near }: Drawing): readonly Trait[] =>
  outlines.flatMap(({ spots }) =>
    WAYS.flatMap(([axis, along]) => {
      const ends = outermostSpots(spots, axis);
      const [low, high] = ends.map(({ place }) => place[axis]);
      if (low === undefined || high === undefined || high - low < near || spots.length > MOST_MIRRORED) return [];
      const pairs = spots.map((spot) => {
        const image = add2(spot.place, scale2(along, low + high - 2 * spot.place[axis]));
        return [spot, spots.find(({ place }) => dist2(place, image) < near)] as const;
      });
      if (pairs.some(([, other]) => !other)) return [];
      const middle = ends.flatMap((end) => end.along(scale2(along, -1 / 2)));
      return pairs.flatMap(([spot, other]) => {
        // Each pair once.
        if (!other || spots.indexOf(other) < spots.indexOf(spot) || ends.includes(spot)) return [];
        const terms = [spot, other].flatMap((each) => each.along(scale2(along, 1 / 2)));
        return keep("alike", PLACES.mirrored, sumMeasured([...middle, ...terms], at), high - low);
      });
    }),
  );

/** What is symmetric about an axis of the sketch stays so: each outline, and all together. */
export const symmetryTraits = ({ outlines, at }: Drawing): readonly Trait[] =>
  [...outlines, { spots: outlines.flatMap(({ spots }) => spots) }].flatMap(({ spots }) =>
    WAYS.flatMap(([axis, along]) => {
      const ends = outermostSpots(spots, axis);
      const halfWidth = ends.at(-1)?.place[axis] ?? 0;
      const [edge = [], opposite = []] = ends.map((end) =>
        spots.map(({ place }) => place).filter((place) => Math.abs(place[axis] - end.place[axis]) < SAME_PLACE),
      );
      const mirrored = opposite.map((place) => sub2(place, scale2(along, 2 * place[axis])));
      const [own, image] = [boxAround(edge), boxAround(mirrored)];
      if (halfWidth < SAME_PLACE || !isWithin(own, image) || !isWithin(image, own)) return [];
      const middle = ends.flatMap((end) => end.along(scale2(along, 1 / 2)));
      return keep("alike", PLACES.symmetry, sumMeasured(middle, at), halfWidth);
    }),
  );
