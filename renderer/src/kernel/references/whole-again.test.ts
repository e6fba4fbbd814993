/*
 * Checks that a step on one piece of a divided face keeps its reference when the face becomes
 * whole, and loses it when that very piece is cut away. The tests follow one course: evaluate
 * without the step to read a signature, evaluate with it to get `movedReferences`, write these
 * into the step with `withPresentReferences`, and only then change the model. Without that middle
 * run the step would hold just the first signature, and not what the kernel found out about its
 * face.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { withPresentReferences } from "#foundation/model/references/follow-references.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, faceRef, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

/** With a slot across it from 6 to 12 above the ground, which divides its top or becomes a tunnel. */
const plate = (distance: number): readonly FeatureRecord[] => [
  sketchStep("s", rectangle([0, 0], 40, 20)),
  extrudeStep("a", "s", { distance }),
  sketchStep("g", rectangle([10, -1], 5, 22), onXY(6)),
  extrudeStep("q", "g", { distance: 6, operation: "cut", targetBodyId: "body:a" }),
];
/** Takes the plate's left away, up to the slot. */
const shortened = [
  sketchStep("l", rectangle([-1, -1], 12, 22), onXY(-1)),
  extrudeStep("m", "l", { distance: 40, operation: "cut", targetBodyId: "body:a" }),
];

/**
 * Takes the same arguments as `offset`, so that the table below can run either step through one
 * test.
 */
const fillet = ({ bodies }: EvaluationResult, edgeKey: string) => {
  const edge = bodies[0]?.edges.find(({ key }) => key === edgeKey);
  return { kind: "fillet", radius: 1, edges: [{ bodyId: "body:a", key: edgeKey, signature: edge }] };
};
const offset = (result: EvaluationResult, key: string) => ({
  kind: "offsetFace",
  distance: 1,
  faces: [faceRef(result, "body:a", key)],
});

// At 10 high the slot, from 6 to 12, breaks through the top and leaves strips at x 0 to 10 and 15
// to 40. At 20 it is a tunnel under a top that is whole and 10 higher. `shortened` removes x up to
// 11, and with it the whole first strip; the other strip is still there but must not stand in for
// it.
it.each([
  ["a fillet on its edge", fillet, "a:end:0#1|a:side:0:line0"],
  ["the offset of that face", offset, "a:end:0#1"],
])("%s stays when a face is no longer divided and has moved, but not when its piece is gone", async (_, make, key) => {
  const session = await openKernelSession();
  const step = { id: "f", name: "", suppressed: false, ...make(await session.evaluate(plate(10)), key) };
  const { errors, movedReferences } = await session.evaluate([...plate(10), step]);
  expect(errors).toEqual({});
  const known = withPresentReferences(step, movedReferences?.["f"]);
  expect((await session.evaluate([...plate(20), known])).errors).toEqual({});
  const { errors: lost } = await session.evaluate([...plate(10), ...shortened, known]);
  expect(lost).toEqual({ f: expect.stringMatching(/^Missing reference/u) });
});

/**
 * The groove is always 20 long and reaches up to z = 34. It divides the top of a plate 20 wide,
 * but in one 30 wide it stops short by 10, and the top stays in one piece around its end.
 */
const grooved = (width: number, distance: number): readonly FeatureRecord[] => [
  sketchStep("s", rectangle([0, 0], 40, width)),
  extrudeStep("a", "s", { distance }),
  sketchStep("g", rectangle([18, 0], 5, 20), onXY(4)),
  extrudeStep("q", "g", { distance: 30, operation: "cut", targetBodyId: "body:a" }),
];

it("a step beside a groove stays when the plate gets wider than the groove is long, and then thicker", async () => {
  const session = await openKernelSession();
  const fields = offset(await session.evaluate(grooved(20, 10)), "a:end:0#1");
  const step = { id: "f", name: "", suppressed: false, ...fields };
  const divided = await session.evaluate([...grooved(20, 10), step]);
  const beside = withPresentReferences(step, divided.movedReferences?.["f"]);
  const wider = await session.evaluate([...grooved(30, 10), beside]);
  // Each run's moves are put into the step as the run before left it. The last change raises the
  // top from 10 to 20, so the reference has to know by then that its face is whole.
  const within = withPresentReferences(beside, wider.movedReferences?.["f"]);
  const thicker = await session.evaluate([...grooved(30, 20), within]);
  expect([divided.errors, wider.errors, thicker.errors]).toEqual([{}, {}, {}]);
});

/**
 * Cuts a ring between the two circles, 12 and 8, into a shaft of 10, from the height `from`
 * upwards.
 */
const groove = (from: number, distance = 4) => [
  sketchStep("g", circles([0, 0, 12], [0, 0, 8]), onXY(from)),
  extrudeStep("q", "g", { distance, operation: "cut", targetBodyId: "body:a" }),
];

it("a step on one end of a shaft stays without the groove that divided it, or with a longer one, but not when that end is gone", async () => {
  const session = await openKernelSession();
  // The groove at 25 to 29 divides the side of this shaft, 40 high, into 0 to 25 and 29 to 40; the
  // step is on the upper part.
  const shaft = [sketchStep("s", circles([0, 0, 10])), extrudeStep("a", "s", { distance: 40 })];
  // Removes everything above 25, so that only the lower part of the side is left.
  const withoutEnd = [
    sketchStep("e", circles([0, 0, 12]), onXY(25)),
    extrudeStep("m", "e", { distance: 40, operation: "cut", targetBodyId: "body:a" }),
  ];
  const step = {
    id: "f",
    name: "",
    suppressed: false,
    ...offset(await session.evaluate([...shaft, ...groove(25)]), "a:side:0:circle0#2"),
  };
  const { errors, movedReferences } = await session.evaluate([...shaft, ...groove(25), step]);
  expect(errors).toEqual({});
  const known = withPresentReferences(step, movedReferences?.["f"]);
  // The face found is larger than the recorded piece, so the step works but the user is told.
  expect(await session.evaluate([...shaft, known])).toMatchObject({
    errors: NO_ENTRIES,
    warnings: { f: expect.stringMatching(/no longer divided/u) },
  });
  // This groove goes from 0 to 29 and uses up the lower part. The upper one is alone now but just
  // as it was, so there is nothing to warn of.
  expect(await session.evaluate([...shaft, ...groove(0, 29), known])).toMatchObject({
    errors: NO_ENTRIES,
    warnings: NO_ENTRIES,
  });
  const { errors: lost } = await session.evaluate([...shaft, ...withoutEnd, known]);
  expect(lost).toEqual({ f: expect.stringMatching(/^Missing reference/u) });
});
