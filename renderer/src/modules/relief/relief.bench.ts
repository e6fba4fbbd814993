/*
 * Times an edit, a Poisson solve, denoising and cleft filling on a relief of the largest size
 * allowed. The edit is compared with meshing the grid alone, the others with a shared yardstick.
 * Results aren't checked for correctness, only for time and, in the edit, memory.
 */
import { expect, test } from "vitest";

import { timeOfJob } from "#test/support/bench/in-turns.ts";
import { measure } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { reliefOf, roundLoop } from "#test/support/values/reliefs.ts";

import { bilateralNormalsDenoise } from "./filters/denoise-normals.ts";
import { editRelief } from "./jobs/edit-relief.ts";
import { limitRelief } from "./sculpt/limit-relief.ts";
import { reliefGridMesh } from "./solid/grid-mesh.ts";
import { solveScreenedPoisson } from "./transforms/screened-poisson.ts";

/**
 * 2000 × 2000 gives 4,000,000 samples, exactly `RELIEF_LIMITS.samples`.
 */
const SIDE = 2000;
const LONG = { timeout: 600_000 };

/**
 * Waves with a small repeating roughness of at most 12 / 200 = 0.06 mm, the same on each run. At
 * 0.2 mm a sample the grid is about 400 mm wide, so the circle of radius 199 nearly fills it.
 */
const largestRelief = () =>
  reliefOf(SIDE, SIDE, (i, j) => Math.sin(i / 9) * Math.cos(j / 7) + ((i * 31 + j * 17) % 13) / 200, {
    px: 0.2,
    outline: [roundLoop(200, 200, 199, 720)],
  });

// First, since the process only tells its highest use of memory so far.
test("an edit of the largest relief", LONG, async () => {
  const relief = largestRelief();
  const gouge = {
    op: "gouge",
    path: [
      [100, 100],
      [300, 250],
    ],
    width: 3,
    depth: 1,
    shape: "round",
    taper: 0.15,
  } as const;
  const ours = await timeOfJob(() => editRelief(relief, gouge));
  // `maxRSS` is in kilobytes, so a million of them make a gigabyte.
  const gigabytes = process.resourceUsage().maxRSS / 1e6;
  console.log(`Memory for that edit: ${gigabytes.toFixed(2)} GB (limit 1.5)`);
  const reference = measure(() => reliefGridMesh(relief, relief.base), 5).median;
  report({
    what: "Edit of 2000 × 2000 samples",
    ours,
    reference,
    referenceIs: "the grid's mesh alone",
    limit: 25,
    aim: 4000,
  });
  expect(gigabytes).toBeLessThan(1.5);
});

test("the Poisson solve", LONG, async () => {
  const { heights } = largestRelief();
  const steps = new Float64Array(heights);
  const ours = await timeOfJob(() => solveScreenedPoisson(heights, steps, steps, SIDE, SIDE, 0.016));
  reportAgainstYardstick("Poisson solve on 2000 × 2000 samples", ours, 4000);
});

test("the default denoise filter", LONG, async () => {
  const relief = largestRelief();
  const ours = await timeOfJob(() =>
    bilateralNormalsDenoise(relief, { sigmaS: 2, sigmaR: 0.25, iterations: 3, lambda: 0.016 }),
  );
  reportAgainstYardstick("Denoising 2000 × 2000 samples", ours, 15_000);
});

test("clefts for a cutter of 30 samples", LONG, async () => {
  // Built anew because `limitRelief` writes into the heights. A width of 6 mm at 0.2 mm a sample
  // is 30 samples, so each of its two disc passes has a radius of 15.
  const relief = largestRelief();
  const ours = await timeOfJob(() => limitRelief(relief, { clefts: { width: 6, depth: 0.5 } }));
  reportAgainstYardstick("Clefts in 2000 × 2000 samples", ours, 5000);
});
