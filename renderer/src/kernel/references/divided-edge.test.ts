/*
 * Follows a chamfer on the top front edge of a plate through three edits, in which a notch first
 * divides the edge and finally stops short of it. Each run's moved references go into the chamfer
 * before the next run, so the order of the edits matters.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { withPresentReferences } from "#foundation/model/references/follow-references.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

/** 10 high, with a notch in the middle of its front that is cut from below. */
const plate = (length: number, depth: number): readonly FeatureRecord[] => [
  sketchStep("s", rectangle([0, 0], length, 20)),
  extrudeStep("a", "s"),
  sketchStep("n", rectangle([15, -1], 10, 6)),
  extrudeStep("c", "n", { distance: depth, operation: "cut", targetBodyId: "body:a" }),
];

it("a bevel stays on both pieces of an edge that a notch has divided in the middle, and on the whole edge without it", async () => {
  const session = await openKernelSession();
  const { bodies } = await session.evaluate(plate(40, 5));
  const key = "a:end:0|a:side:0:line0";
  const edge = { bodyId: "body:a", key, signature: bodies[0]?.edges.find((candidate) => candidate.key === key) };
  let bevel: FeatureRecord = { id: "b", name: "", suppressed: false, kind: "chamfer", distance: 1, edges: [edge] };
  const bevelled: number[] = [];
  // A depth of 10 takes the notch through the full height and divides the edge; 5 ends halfway up
  // and leaves it whole.
  for (const [length, depth] of [
    [40, 10],
    [42, 10],
    [42, 5],
  ] as const) {
    // oxlint-disable-next-line no-await-in-loop -- each edit follows the one before
    const result = await session.evaluate([...plate(length, depth), bevel]);
    expect(result).toMatchObject({ errors: {}, warnings: {} });
    // A chamfer of 1 removes half a unit of volume per unit of length, so twice the missing volume
    // is the bevelled length: 40 less the notch's 10 gives 30.
    bevelled.push(2 * (200 * length - 50 * depth - (result.bodies[0]?.volume ?? 0)));
    bevel = withPresentReferences(bevel, result.movedReferences?.["b"]);
  }
  expect(bevelled.map((length) => Math.round(length * 1e6) / 1e6)).toEqual([30, 32, 42]);
});
