import { cross2, normalize2, sub2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing } from "../drawing.ts";
import { lengthTraits, lineDistance, type Trait } from "../trait.ts";

const RADIUS = 1;

/** Millimetres. */
const ON_AXIS = 1e-3;
/** The sine of the angle between lines that count as parallel. */
const PARALLEL = 1e-4;

/** The radii of a half section: how far its sides are from the helper line on which it ends. */
export function turnedPartTraits({ sketch, geometry, at, lines, shapeOf }: Drawing): readonly Trait[] {
  return lines.flatMap((axis) => {
    if (!axis.isHelper) return [];
    const sections = new Set(
      sketch.constraints.flatMap(({ kind, refs: [point = "", curve] }) =>
        kind === "pointOnObject" && curve === axis.id ? [shapeOf(point)] : [],
      ),
    );
    const from = geometry.position(axis.a);
    const way = normalize2(sub2(geometry.position(axis.b), from));
    return lines.flatMap((side) => {
      if (side.isHelper || !sections.has(side.shape)) return [];
      const [start, end] = [geometry.position(side.a), geometry.position(side.b)];
      const isParallel = Math.abs(cross2(way, normalize2(sub2(end, start)))) < PARALLEL;
      if (!isParallel || Math.abs(cross2(way, sub2(start, from))) < ON_AXIS) return [];
      const { unknowns, drawn, measure } = lineDistance([side.a], axis, at);
      return lengthTraits("gap", RADIUS, unknowns, drawn, measure);
    });
  });
}
