import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { line, writtenSketch } from "./written-sketch.ts";

/** A closed outline of corners p0, p1... and sides l0, l1..., which stay level or upright where they are. */
export function steppedOutline(corners: readonly Vec2[], dimensions: Readonly<Record<string, string>>): Sketch {
  const next = (i: number): Vec2 => corners[(i + 1) % corners.length] ?? [0, 0];
  return writtenSketch({
    points: Object.fromEntries(corners.map((corner, i) => [`p${i}`, corner])),
    curves: Object.fromEntries(corners.map((_, i) => [`l${i}`, line(`p${i}`, `p${(i + 1) % corners.length}`)])),
    constraints: [
      ...corners.flatMap(([, y], i) => (y === next(i)[1] ? `horizontal l${i}` : [])),
      ...corners.flatMap(([x], i) => (x === next(i)[0] ? `vertical l${i}` : [])),
    ],
    dimensions,
  });
}
