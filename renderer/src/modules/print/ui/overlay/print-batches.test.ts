/*
 * Checks that the triangles of the build volume are all different.
 */
import { expect, it } from "vitest";

import { buildVolumeBatches } from "./print-batches.ts";

it("lays no side of the build volume on another, which would flicker in stripes", () => {
  // Nine numbers make a triangle. Its corners are sorted as text, so the same triangle listed from
  // another corner or wound the other way still counts as equal.
  const triangles = buildVolumeBatches([200, 100, 50])
    .filter(({ mode }) => mode === "triangles")
    .flatMap(({ positions }) =>
      Array.from({ length: positions.length / 9 }, (_, triangle) =>
        [0, 3, 6].map((corner) => positions.slice(9 * triangle + corner, 9 * triangle + corner + 3).join()).toSorted(),
      ),
    );
  // Two for the floor and two for each of four walls, 10 in all; the open top has none.
  expect(triangles).toHaveLength(2 + 4 * 2);
  expect(new Set(triangles.map(String)).size).toBe(triangles.length);
});
