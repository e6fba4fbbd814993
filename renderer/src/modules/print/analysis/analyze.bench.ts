/*
 * Times the printability analysis and the ranking of orientations on a perforated plate, against a
 * slicer that reads the same bodies from an STL file. Both reports share one reference, the median
 * of five runs, and the test is skipped where the slicer is lacking.
 */
import { expect, it } from "vitest";

import { stlBytes } from "#foundation/formats/stl/write-stl.ts";
import { measure } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";
import { lacksJudge } from "#test/support/judges/judges.mjs";
import { judgedFile, runJudge } from "#test/support/judges/run-judge.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { PERFORATED_PLATE_STEPS } from "#test/support/kernel/print-parts.ts";

import { orientationInput } from "../orientation/placement-steps.ts";
import { rankOrientations } from "../orientation/rank-orientations.ts";
import { defaultPrintSettings } from "../settings/print-settings.ts";

import { analyzePrintability } from "./analyze.ts";

it.skipIf(lacksJudge("prusa-slicer"))(
  "analyses and ranks a plate with 400 holes about as fast as a slicer reads it",
  async () => {
    const { bodies } = await (await openKernelSession()).evaluate(PERFORATED_PLATE_STEPS);
    // Proves before any timing that all 400 holes are found, since an analysis that missed them
    // could look fast.
    expect(analyzePrintability(bodies, defaultPrintSettings).bodies[0]?.cylinders).toHaveLength(400);
    const stl = judgedFile("plate.stl", stlBytes(bodies));
    const slicer = {
      reference: measure(() => runJudge("prusa-slicer", "--info", stl), 5).median,
      referenceIs: "prusa-slicer --info",
    };
    // Three indices make a triangle.
    const size = `${(bodies[0]?.mesh.indices.length ?? 0) / 3} triangles`;

    const analysis = measure(() => analyzePrintability(bodies, defaultPrintSettings), 5).median;
    // The analysis may take twice as long as the slicer, the ranking below only as long.
    report({ what: `Printability of ${size}`, ours: analysis, ...slicer, limit: 2, aim: 800 });
    const ranking = measure(() => bodies.map((body) => rankOrientations(orientationInput(body, []), 45)), 5).median;
    report({ what: `Ranking orientations of ${size}`, ours: ranking, ...slicer, limit: 1, aim: 400 });
  },
  600_000,
);
