/*
 * Checks which layout is chosen and when the status moves above.
 */
import { expect, it } from "vitest";

import { fitChromeLayout } from "./fit-clusters.ts";

const left = { row: 400, stack: 250, icon: 180 };
const right = { row: 300, stack: 200, icon: 110 };

// At 980 a row leaves 980 - 24 - 700 - 16 = 240, just enough; at 739 it lacks one pixel.
it.each([
  [980, 240, "row", false],
  [979, 240, "row", true],
  [980, 0, "row", true],
  [739, 240, "stack", false],
  [400, 240, "stack", true],
])("fits the clusters into %i px with %i px for the status", (width, statusRoom, layout, statusAbove) => {
  const fit = fitChromeLayout({ width, statusRoom, edge: 12, gap: 8 }, left, right, ["row", "stack"]);
  expect(fit).toMatchObject({ layout, statusAbove });
});
