/*
 * Follows a chamfer on the rim where a hole meets the top of a plate, while plate and hole change
 * their depth in turn. In between, another edge lies exactly where the rim was recorded, and the
 * step has to fail rather than take it. What that failed run reports as moved is carried into the
 * last one, which must find the true rim again.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { withPresentReferences } from "#foundation/model/references/follow-references.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

/** A hole that is cut from below, as deep as the plate was thick. */
const plate = (thickness: number, depth: number): readonly FeatureRecord[] => [
  sketchStep("s", rectangle([0, 0], 40, 20)),
  extrudeStep("a", "s", { distance: thickness }),
  sketchStep("h", rectangle([10, 5], 8, 8)),
  extrudeStep("c", "h", { distance: depth, operation: "cut", targetBodyId: "body:a" }),
];

it("a bevelled rim is missed, not taken for the end of the hole, until that reaches through the thicker plate", async () => {
  const session = await openKernelSession();
  const { bodies } = await session.evaluate(plate(4, 4));
  const key = "a:end:0|c:side:0:line0";
  const edge = { bodyId: "body:a", key, signature: bodies[0]?.edges.find((candidate) => candidate.key === key) };
  const bevel = { id: "b", name: "", suppressed: false, kind: "chamfer", distance: 1, edges: [edge] };

  // The hole now ends inside the plate at z = 4, so its end and side meet where the rim was, while
  // the plate's top has gone up to z = 5.
  const thicker = await session.evaluate([...plate(5, 4), bevel]);
  expect(thicker.errors).toEqual({ b: expect.stringMatching(/^Missing reference/u) });
  const deeper = await session.evaluate([...plate(5, 5), withPresentReferences(bevel, thicker.movedReferences?.["b"])]);
  expect(deeper.errors).toEqual({});
  // The plate less the 8 × 8 hole, less a bevel of 1 × 1 / 2 along 8, which is 4: 3676 in all.
  expect(deeper.bodies[0]?.volume).toBeCloseTo(5 * (800 - 64) - 4, 6);
});
