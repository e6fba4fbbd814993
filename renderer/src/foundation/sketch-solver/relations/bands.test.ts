import { expect, test } from "vitest";

import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { line } from "#test/support/sketch/written-sketch.ts";

test("a small window in the middle of a plate stays there, as large as it is", async () => {
  const [level, upright] = [
    ["ab", "cd", "ef", "gh"],
    ["bc", "da", "fg", "he"],
  ];
  const plate = {
    points: { a: [0, 0], b: [80, 0], c: [80, 80], d: [0, 80], e: [30, 30], f: [50, 30], g: [50, 50], h: [30, 50] },
    curves: Object.fromEntries([...level, ...upright].map((id) => [id, line(id.charAt(0), id.charAt(1))])),
    constraints: [...level.map((id) => `horizontal ${id}`), ...upright.map((id) => `vertical ${id}`)],
  } as const;
  const { e, g } = await resizedPlaces(plate, "distance ab = 100");
  expect([e, g]).toEqual([
    [40, 30],
    [60, 50],
  ]);
});
