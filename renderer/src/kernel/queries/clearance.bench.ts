/*
 * Times clearance queries against a reference taken in the same run, so that the limits are ratios
 * and not milliseconds. Each case opens its own session, checks the relation or volume found, and
 * hands both times to report. The cases cover the mesh bound against the exact query, a slanted
 * pin against an upright one, and the overlap of a ball against that of a cube.
 */
import { expect, it } from "vitest";

import { axisAngleMatrix, columnMatrixOf } from "#foundation/geometry/placement.ts";
import type { ClearanceRequest } from "#kernel/protocol/measuring.ts";
import { report } from "#test/support/bench/report.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { shapeSteps, type MakeShape } from "#test/support/kernel/shape-steps.ts";

import { measureClearance } from "./clearance.ts";

/**
 * A grid of 20 by 20 bores at a pitch of 5, from 4 to 99 along both sides of the plate.
 */
const perforated: MakeShape = ({ cut, box, cylinder }) =>
  cut(
    box([104, 104, 4]),
    ...Array.from({ length: 400 }, (_, n) => cylinder(1.5, 4, [5 * (n % 20) + 4, 5 * Math.floor(n / 20) + 4, 0])),
  );

it("bounds the distance of two distant bodies of 400 faces in a tenth of the exact time", async () => {
  const session = await openKernelSession({ operations: { measureClearance } });
  const steps = shapeSteps({ a: perforated, b: perforated });
  await session.evaluate(steps);
  /** Each turn is new, so that no bound is recalled. */
  const timeOf = async (turn: number, options: Partial<ClearanceRequest>): Promise<number> => {
    const poses = { a: columnMatrixOf({ m: axisAngleMatrix([1, 0, 3], turn), t: [0, 0, 40] }) };
    const { pairs, ms } = await session.measureClearance(steps, { pairs: [{ a: "a", b: "b" }], poses, ...options });
    expect(pairs).toMatchObject([{ relation: "clear" }]);
    return ms;
  };
  // Before the exact query, which would build the trees for it.
  const first = await timeOf(0.1, { meshBound: {} });
  const [reference, referenceIs] = [await timeOf(0.1, {}), "the exact query"];
  report({
    what: "clearance by the mesh bound, with building its trees",
    ours: first,
    reference,
    referenceIs,
    limit: 0.1,
  });
  // The trees exist by now, so this times the bound alone. The turn differs from the first, whose
  // bound could be recalled.
  report({
    what: "clearance by the mesh bound in another pose",
    ours: await timeOf(0.2, { meshBound: {} }),
    reference,
    referenceIs,
    limit: 0.1,
  });
});

it("finds the gap of a slanted pin about as quickly as that of an upright one, whose boxes fit it closely", async () => {
  const session = await openKernelSession({ operations: { measureClearance } });
  const steps = shapeSteps({
    // Once tilted, this thin pin of length 40 fills only a sliver of a box along the axes.
    a: ({ cylinder }) => cylinder(0.3, 40, [0, 0, -20]),
    b: ({ fuse, cylinder, ball }) => fuse(cylinder(2, 12, [0, 0, -6]), ball(4, [0, 0, 6])),
  });
  const timeOf = async (turn: number): Promise<number> => {
    const poses = { a: columnMatrixOf({ m: axisAngleMatrix([1, -1, 0], turn), t: [22, 20, 9] }) };
    const { pairs, ms } = await session.measureClearance(steps, { pairs: [{ a: "a", b: "b" }], poses });
    expect(pairs).toMatchObject([{ relation: "clear" }]);
    return ms;
  };
  await timeOf(0);
  const reference = await timeOf(0);
  report({
    what: "gap of a slanted pin",
    ours: await timeOf(0.8),
    reference,
    referenceIs: "an upright one",
    limit: 10,
  });
});

it("measures what a ball shares with a block about as quickly as what a cube does", async () => {
  const session = await openKernelSession({ operations: { measureClearance } });
  const timeWith = async (b: MakeShape, volume: number): Promise<number> => {
    // The block reaches 20 to each side of the origin and holds the smaller body whole, so the
    // shared volume is that body's own.
    const steps = shapeSteps({ a: ({ box }) => box([40, 40, 40], [-20, -20, -20]), b });
    const { pairs, ms } = await session.measureClearance(steps, { pairs: [{ a: "a", b: "b" }] });
    expect(pairs).toMatchObject([{ relation: "overlap", overlapVolume: expect.closeTo(volume, 3) }]);
    return ms;
  };
  // A first run whose time is dropped, so that one-time work doesn't burden the reference.
  await timeWith(({ ball }) => ball(4), (256 * Math.PI) / 3);
  const reference = await timeWith(({ box }) => box([6, 6, 6]), 216);
  report({
    what: "overlap of a ball",
    ours: await timeWith(({ ball }) => ball(5), (500 * Math.PI) / 3),
    reference,
    referenceIs: "of a cube",
    limit: 20,
  });
});
