/*
 * Checks that sparing steps never shows in the result, and that steps really are spared. One
 * session is taken through a chain of edits, and each answer is compared with that of a new
 * session that has nothing to reuse. The other tests compare mesh ids to see that the post was not
 * made again.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { withPresentReferences } from "#foundation/model/references/follow-references.ts";
import type { KernelSession } from "#kernel/session/kernel-session.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, faceRef, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const block = (distance: number, fields = {}) => extrudeStep("block", "outline", { distance, ...fields });
const outline = sketchStep("outline", rectangle([0, 0], 40, 30));
/**
 * Taken from a block of height 10, so with any other height the reference describes a face that
 * has since moved.
 */
const top = faceRef(await (await openKernelSession()).evaluate([outline, block(10)]), "body:block", "block:end:0");

/** Each depends on the block in another way, the plate and its edges not at all. */
const others = (size: number, place = 10): readonly FeatureRecord[] => [
  sketchStep("square", rectangle([100, 0], size, 20)),
  extrudeStep("plate", "square", { distance: 4 }),
  {
    id: "edges",
    name: "",
    kind: "chamfer",
    suppressed: false,
    edges: [],
    rules: [{ kind: "convex", bodyId: "body:plate" }],
    distance: 0.5,
  },
  sketchStep("ring", circles([place, 10, 3]), { kind: "face", face: top }),
  extrudeStep("post", "ring", { distance: 8 }),
  sketchStep("disc", circles([110, 10, 2], [20, 15, 2]), onXY(-5)),
  extrudeStep("up", "disc", { extent: { kind: "toObject", target: { kind: "body", bodyId: "body:block" } } }),
  extrudeStep("through", "disc", { operation: "cut", targetBodyId: "body:plate", extent: { kind: "throughAll" } }),
  extrudeStep("last", "square", { operation: "cut", distance: 1 }),
  extrudeStep("rest", "ring", { resultBodyName: "Rest" }),
];

/**
 * Keeps what both sessions must agree on. Numbers become rounded text, so that tiny differences in
 * calculation don't count.
 */
const describeResult = ({ bodies, errors, warnings, sketches, movedReferences = {} }: EvaluationResult) => ({
  bodies: bodies.map(({ id, name, color, volume, min, max, faces }) => ({
    id,
    name,
    color,
    volume: volume.toFixed(6),
    box: [...min, ...max].map((value) => value.toFixed(5)),
    keys: faces.map(({ key }) => key),
  })),
  frames: sketches.map(({ frame }) => frame),
  errors,
  warnings,
  moved: Object.keys(movedReferences),
});

const freshly = async (features: readonly FeatureRecord[]) => (await openKernelSession()).evaluate(features);

it("leaves out what an edit doesn't concern, and nothing else", async () => {
  const session: KernelSession = await openKernelSession();
  // Each row is an edit of the one above it, so the order matters. Among them are a suppressed
  // block, a reversed list, a missing chamfer, and the plate placed before the block.
  const histories = [
    [outline, block(10), ...others(30)],
    [outline, block(14), ...others(30)],
    [outline, block(14, { suppressed: true }), ...others(30)],
    [sketchStep("outline", rectangle([0, 0], 60, 30)), block(14), ...others(30)],
    [outline, block(10), ...others(36)],
    [outline, block(12), ...others(36, 12)],
    [outline, block(12), ...others(36, 12).toReversed()],
    [outline, block(12), ...others(36, 12)],
    [outline, block(12), ...others(36, 12).filter(({ id }) => id !== "edges")],
    [...others(36, 12).slice(0, 2), outline, block(12), ...others(36, 12).slice(2)],
  ];
  for (const features of histories) {
    // oxlint-disable-next-line no-await-in-loop -- each edit follows the one before
    const [edited, fresh] = [await session.evaluate(features), await freshly(features)];
    expect(describeResult(edited)).toEqual(describeResult(fresh));
  }
});

/**
 * The square and the plate come first, then the block with the ring and the post on it. The size
 * concerns only the first two.
 */
const withPostOnBlock = (size: number) => [
  ...others(size).slice(0, 2),
  outline,
  block(14),
  ...others(size).slice(3, 5),
];
/**
 * The same mesh id in two results shows that the post's body was kept.
 */
const postMesh = ({ bodies }: EvaluationResult) => bodies.find(({ id }) => id === "body:post")?.meshId;

it("leaves out a step that only got to know where its face is now", async () => {
  const session = await openKernelSession();
  const higher = await session.evaluate(withPostOnBlock(30));
  // The block is 14 high and the ring's reference was taken at 10, so the ring alone reports a
  // moved one.
  expect(Object.keys(higher.movedReferences ?? {})).toEqual(["ring"]);
  // Does what a document does when it takes over the new references. The larger square also
  // changes the first step, so no checkpoint fits and only the memory can spare the ring, by its
  // keyWhenFollowed.
  const edited = withPostOnBlock(36).map((step) => withPresentReferences(step, higher.movedReferences?.[step.id]));
  const result = await session.evaluate(edited);
  // The reference is up to date now, so the repeated step must not report it again.
  expect(result.movedReferences).toBeUndefined();
  expect(postMesh(result)).toBe(postMesh(higher));
});

it("leaves out the other steps when one is deleted or put in before them", async () => {
  const session = await openKernelSession();
  const steps = [outline, block(10), ...others(30)];
  const whole = await session.evaluate(steps);
  // The chamfer is fifth in the list; the ring and the post come after it and get new hashes.
  const without = await session.evaluate(steps.filter(({ id }) => id !== "edges"));
  // A new first step changes all hashes, so the post can only come from the memory.
  const again = await session.evaluate([sketchStep("new", rectangle([0, 0], 5, 5)), ...steps]);
  expect([without, again].map(postMesh)).toEqual([postMesh(whole), postMesh(whole)]);
});
