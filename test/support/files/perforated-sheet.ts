import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { DrawingEntity } from "#foundation/formats/drawings/drawing-entity.ts";

const rectangle = (x: number, y: number, width: number, height: number): readonly DrawingEntity[] => {
  const corners: readonly Vec2[] = [
    [x, y],
    [x + width, y],
    [x + width, y + height],
    [x, y + height],
  ];
  return corners.map((a, index) => ({ kind: "line", a, b: corners[(index + 1) % 4] ?? a }));
};

/** A plate with rows of round and rectangular holes: 10 mm from column to column, 20 mm from row to row. */
export const perforatedSheet = (columns: number, rows: number): readonly DrawingEntity[] => [
  ...rectangle(0, 0, 10 * columns, 20 * rows),
  ...Array.from({ length: columns * rows }, (_, n): readonly DrawingEntity[] => {
    const [x, y] = [10 * (n % columns), 20 * Math.floor(n / columns)];
    return [...rectangle(x + 2, y + 2, 5, 6), { kind: "circle", center: [x + 5, y + 14], radius: 2 }];
  }).flat(),
];
