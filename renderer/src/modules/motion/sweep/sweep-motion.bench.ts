/*
 * Times the sweep of a hinge over 170 degrees, once with its two bodies alone and once among 50
 * more that stand out of reach. A wrapper around the session's query adds up the kernel's time, so
 * that the sweep's own work can be told apart from it. The same sweep then runs again and is
 * compared with the first.
 */
import { beforeAll, expect, it } from "vitest";

import { poseTransformSource } from "#foundation/model/assembly/pose-source.ts";
import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import { measureClearance } from "#kernel/queries/clearance.ts";
import { report } from "#test/support/bench/report.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { shapeSteps, type MakeShape } from "#test/support/kernel/shape-steps.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { mechanismOf } from "#test/support/values/mechanisms.ts";

import type { MeasuringKernel } from "./exact-gaps.ts";
import { sweepMotionClearance } from "./sweep-motion.ts";

/** Three knuckles Ø8 around a pin Ø4 on the Z axis, 0.3 apart; the leaves lie opposite each other. */
const HINGE: Readonly<Record<string, MakeShape>> = {
  // The box cuts the barrel away from z 9.7 to 20.3, which leaves 0.3 above and below the other
  // part's knuckle at 10 to 20. The pin is fused in last, or the cut would take its middle too.
  base: ({ box, cut, cylinder, fuse }) =>
    fuse(
      cut(fuse(box([24, 2.4, 30], [-24, -4, 0]), cylinder(4, 30)), box([10, 10, 10.6], [-5, -5, 9.7])),
      cylinder(2, 30),
    ),
  // The bore of radius 2.3 around the pin of radius 2 gives the same 0.3 all round.
  a: ({ box, cut, cylinder, fuse }) =>
    cut(
      fuse(fuse(box([19, 2.4, 30], [5, -4, 0]), box([6, 2.4, 10], [0, -4, 10])), cylinder(4, 10, [0, 0, 10])),
      cylinder(2.3, 30),
    ),
};

beforeAll(() => registerBodyTransformSource(poseTransformSource));

it.each([0, 50])("sweeps a hinge among %d distant bodies", { timeout: 600_000 }, async (distant) => {
  // Rows of ten, from x = 100 on; the turning leaf reaches only about 24 from the axis.
  const others = Array.from({ length: distant }, (_, index): [string, MakeShape] => [
    `base:${index}`,
    ({ cylinder }) => cylinder(5, 20, [100 + 15 * (index % 10), 15 * Math.floor(index / 10), 0]),
  ]);
  const session = await openKernelSession({ operations: { measureClearance } });
  const features = shapeSteps({ ...HINGE, ...Object.fromEntries(others) });
  const context = mechanismOf((await session.evaluate(features)).bodies, assemblyOf([jointOf("j", "base", "a")]));
  let kernelMs = 0;
  const kernel: MeasuringKernel = {
    async measureClearance(steps, request) {
      const start = performance.now();
      const answer = await session.measureClearance(steps, request);
      kernelMs += performance.now() - start;
      return answer;
    },
  };
  const sweep = async () => {
    const start = performance.now();
    const result = await sweepMotionClearance({ dof: "j", to: 170, minClearance: 0.2 }, { context, features, kernel });
    return { ...result, ms: performance.now() - start };
  };
  // The elements are awaited in order, so the second sweep starts when the first has ended.
  const [first, again] = [await sweep(), await sweep()];
  expect(first).toMatchObject({ firstViolation: null, truncated: false, minDistance: expect.closeTo(0.3, 4) });
  expect(first.exactCalls).toBeLessThanOrEqual(400);
  const what = `Sweep of a hinge among ${distant} bodies`;
  const referenceIs = `its ${first.exactCalls} exact queries`;
  report({ what: `${what}, own work`, ours: first.ms - kernelMs, reference: kernelMs, referenceIs, limit: 0.1 });
  report({ what: `${what}, again`, ours: again.ms, reference: first.ms, referenceIs: "the first", limit: 0.1 });
});
