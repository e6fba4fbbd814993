import { cross2, sub2 } from "#foundation/basics/math/vec2.ts";

import type { DrawnLine, Outline, Strokes } from "./drawing.ts";

/** Half the section of a turned part lies on or beside its dashed axis, which counts as a side of it, too. */
export function withSectionAxes({ lines, near }: Strokes, outlines: readonly Outline[]): readonly DrawnLine[] {
  const shapes = new Set(outlines.map(({ shape }) => shape));
  // Dashed lines that are joined to an outline are its own, such as those at a bevelled corner.
  const free = lines.filter(({ isHelper, shape }) => isHelper && !shapes.has(shape));
  const axes = outlines.flatMap(({ shape, spots }) => {
    const axis = free.find(({ start, way }) => {
      const across = spots.map(({ place }) => cross2(way, sub2(place, start)));
      return across.every((distance) => distance > -near) || across.every((distance) => distance < near);
    });
    return axis ? [{ ...axis, shape, isHelper: false }] : [];
  });
  return [...lines, ...axes];
}
