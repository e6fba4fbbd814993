import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { arc, line, type WrittenSketch } from "./written-sketch.ts";

/** Its sides, between which an arc goes from the second corner to the third. */
const notch = (name: string, x: number, radius: number): readonly (readonly [string, Vec2])[] => [
  [`${name}1`, [x + radius, 10]],
  [`${name}2`, [x + radius, 0]],
  [`${name}3`, [x - radius, 0]],
  [`${name}4`, [x - radius, 10]],
];

const isRound = (id: string): boolean => id.endsWith("2");

/** With a round notch on the right, in the middle and on the left. Sides are called by the corner where they begin: "a-". */
export function roundComb(radius: number): Required<Omit<WrittenSketch, "dimensions">> {
  const corners = new Map<string, Vec2>([
    ["a", [-50, -25]],
    ["b", [50, -25]],
    ["c", [50, 10]],
    ...notch("r", 30, radius),
    ...notch("m", 0, radius),
    ...notch("l", -30, radius),
    ["z", [-50, 10]],
  ]);
  const ids = [...corners.keys()];
  const next = (id: string): string => ids[(ids.indexOf(id) + 1) % ids.length] ?? "";
  return {
    points: { ...Object.fromEntries(corners), r: [30, 0], m: [0, 0], l: [-30, 0] },
    curves: Object.fromEntries(
      ids.map((id) => [`${id}-`, isRound(id) ? arc(id.charAt(0), next(id), id) : line(id, next(id))]),
    ),
    constraints: ids.flatMap((id) => {
      if (isRound(id)) return [`tangent ${id.charAt(0)}1- ${id}-`, `tangent ${id}- ${next(id)}-`];
      return corners.get(id)?.[1] === corners.get(next(id))?.[1] ? `horizontal ${id}-` : `vertical ${id}-`;
    }),
  };
}
