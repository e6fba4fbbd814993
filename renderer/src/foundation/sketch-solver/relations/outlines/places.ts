import type { Drawing, DrawnPoint } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { sizeOf } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import type { EndsOnDiscs } from "../arcs/ends-on-discs.ts";
import { placeTrait } from "../trait-kinds.ts";

/** Among equals the one that was drawn first stays. */
const EARLIER = 0.2;

/** Shapes stay where they were begun or about their middles, and the heads of a handle about theirs; large ones rather than small ones. */
export function placeTraits(
  drawing: Drawing,
  { outlines }: Layout,
  { ends }: EndsOnDiscs,
  placedByOthers: ReadonlySet<Shape>,
): readonly Trait[] {
  const { at, points, size, axes } = drawing;
  const begun = beginnings(drawing);
  const sizes = new Map(outlines.map((outline) => [outline.shape, sizeOf(outline)]));
  const heads = new Set(ends.map(({ disc }) => disc.center));
  // What ends on another shape goes along with that.
  const onOthers = new Set(ends.flatMap(({ line, disc }) => (line.shape === disc.shape ? [] : line.shape)));
  const weightOf = ({ id, point, shape }: DrawnPoint): number => {
    if (placedByOthers.has(shape)) return PLACES.corner;
    if (begun.get(shape) === id && !onOthers.has(shape)) return PLACES.start * (1 + (sizes.get(shape) ?? 0) / size);
    return heads.has(point) ? PLACES.start : PLACES.corner;
  };
  return points.flatMap((each, order) => {
    const weight = weightOf(each) * (1 + EARLIER / (order + 1));
    return axes.map((axis) => placeTrait("point", weight, [[each.point[axis], 1]], size, at));
  });
}

/** By shape, the point where it was begun, or its middle. */
export function beginnings({ sketch, geometry, points, shapeOf }: Drawing): ReadonlyMap<Shape, string> {
  const begun = new Map<Shape, string>();
  for (const { id, shape } of points) if (!begun.has(shape)) begun.set(shape, id);
  for (const { kind, refs } of sketch.constraints) {
    const [middle = "", side = ""] = refs;
    const line = geometry.entities.get(side);
    if (kind === "midpoint") begun.set(shapeOf(line?.kind === "line" ? line.a : middle), middle);
  }
  return begun;
}
