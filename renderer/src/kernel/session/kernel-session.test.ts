/*
 * Tests sessions from outside: what a rebuild applies again, what the caches keep and free, how
 * bodies that are no solids are treated, and how calls follow each other. The steps come from test
 * support and leave traces in two shared lists, appliedSteps and libraryObjects. These outlive a
 * test, so whoever reads them empties them first. Letters such as "ab" in the expectations name
 * the applied steps in their order.
 */
import { describe, expect, it, vi } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { isDeleted } from "#kernel/library/arena.ts";
import { kernelBugs } from "#kernel/library/report-kernel-bug.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { appliedSteps, boxStep, editStep, libraryObjects } from "#test/support/kernel/plain-steps.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

import type { EvaluateOptions, KernelSession } from "./kernel-session.ts";

const [a, b, c] = [boxStep("a", 10), boxStep("b", 20), boxStep("c", 30)];

/** Evaluates, and tells which steps were applied for it. */
async function evaluate(session: KernelSession, features: readonly FeatureRecord[], options?: EvaluateOptions) {
  // Emptied just before the call, so that the steps of earlier evaluations are not counted.
  appliedSteps.length = 0;
  const result = await session.evaluate(features, options);
  return { ...result, applied: appliedSteps.join("") };
}

/**
 * Objects of the library that nobody has deleted yet; a leak shows as a number that stays too
 * high.
 */
const living = () => libraryObjects.filter((object) => !isDeleted(object)).length;
/**
 * The top of each box tells which height was used, and so whether a stale shape was shown.
 */
const heights = ({ bodies }: EvaluationResult) => bodies.map(({ max }) => max[2]);
const colors = ({ bodies }: EvaluationResult) => bodies.map(({ color }) => color);

describe("a rebuild", () => {
  // The last column is what must be applied after a first evaluation of a, b and c. Equality goes
  // by content, as the cloned steps show. A changed b leaves c alone, but a suppressed b makes c
  // run again, and putting b first repeats all three.
  it.each<[string, readonly FeatureRecord[], string]>([
    ["the same steps", [a, b, c], ""],
    ["equal steps that came anew", structuredClone([a, b, c]), ""],
    ["fewer steps", [a, b], ""],
    ["one step more", [a, b, c, boxStep("d")], "d"],
    ["a change in the middle", [a, boxStep("b", 25), c], "b"],
    ["a suppressed step", [a, { ...b, suppressed: true }, c], "c"],
    ["another order", [b, a, c], "bac"],
  ])("applies and meshes only what is new for %s", async (_case, features, applied) => {
    const session = await openKernelSession();
    await session.evaluate([a, b, c]);
    const result = await evaluate(session, features);
    expect(result.applied).toBe(applied);
    // Each applied step here makes one body, so the counts of steps and of new meshes agree.
    expect(result.stats.tessellatedBodies).toBe(applied.length);
    expect(heights(result)).toEqual(features.flatMap((step) => (step.suppressed ? [] : [step.height])));
  });

  it("keeps the steps of a preview but not its last one, whose shape it frees", async () => {
    const session = await openKernelSession();
    const preview = (height: number) =>
      evaluate(session, [a, b, boxStep("draft", height)], { quality: "preview" }).then(({ applied }) => applied);
    // The second and third call find a and b kept. The draft of height 2 is applied twice,
    // although nothing changed, because a preview does not keep its last state.
    expect([await preview(1), await preview(2), await preview(2)]).toEqual(["abdraft", "draft", "draft"]);
    expect(session.cacheInfo()).toMatchObject({ entries: 2, shapes: 2 });
  });

  it("undoes a step that failed half-way, and goes on with the next", async () => {
    const session = await openKernelSession();
    const sound = await session.evaluate([a, b]);
    const result = await session.evaluate([a, b, editStep("x", "a", "failure"), c]);
    // Box a must be as it was before the failed edit, not half changed.
    expect(result.bodies.slice(0, 2)).toEqual(sound.bodies);
    expect(heights(result)).toEqual([10, 20, 30]);
    expect(result).toMatchObject({
      errors: { x: "Too tall" },
      errorRefs: { x: { bodyId: "body:a" } },
      warnings: { x: "half done" },
    });
    // The findings come back with the checkpoint.
    expect(await evaluate(session, [a, b, editStep("x", "a", "failure"), c])).toMatchObject({
      applied: "",
      errors: result.errors,
      warnings: result.warnings,
    });
  });

  it("takes a mistake in its own code for no reason to try another way, and tells of it", async () => {
    // Replaced so that the deliberate bug is only counted here and not really reported.
    const report = vi.spyOn(kernelBugs, "report").mockImplementation(() => {});
    const result = await (await openKernelSession()).evaluate([a, editStep("x", "a", "bug"), b]);
    expect(result.errors).toEqual({ x: "edge is undefined" });
    expect(heights(result)).toEqual([10, 20]);
    // Only once: a second try of the same step would report it again.
    expect(report).toHaveBeenCalledExactlyOnceWith(new TypeError("edge is undefined"));
    report.mockRestore();
  });

  it("gives bodies their colours in turn", async () => {
    const steps = Array.from({ length: 10 }, (_, index) =>
      boxStep(`${index}`, 1, index === 1 ? { color: "#123456" } : {}),
    );
    const shown = colors(await (await openKernelSession()).evaluate(steps));
    expect(shown[1]).toBe("#123456");
    // The colours repeat after eight. Body 1 has its own but still uses up its turn, so body 8
    // gets the first colour again and body 9 the second, which was not seen before.
    expect([shown[8], shown[9]]).toEqual([shown[0], "#9AAE9B"]);
    // Ten bodies, of which only 0 and 8 share a colour.
    expect(new Set(shown).size).toBe(9);
  });

  it("reports each step that it applies, and then the meshing", async () => {
    const session = await openKernelSession();
    // With a already kept, the total below counts two steps and not three.
    await session.evaluate([a]);
    const progress: unknown[] = [];
    await session.evaluate([a, b, c], { onProgress: (step) => progress.push(step) });
    expect(progress).toEqual([
      { phase: "model", done: 0, total: 2, featureId: "b", featureName: "Box b" },
      { phase: "model", done: 1, total: 2, featureId: "c", featureName: "Box c" },
      { phase: "tessellate", done: 2, total: 2, featureId: null, featureName: null },
    ]);
  });
});

describe("the caches", () => {
  it("drop the states used longest ago, but none of the present history", async () => {
    // So small a budget that the states of a and b must go when the five boxes come.
    const session = await openKernelSession({ cacheBudgetBytes: 100_000 });
    await session.evaluate([a, b]);
    const long = Array.from({ length: 5 }, (_, index) => boxStep(`${index}`));
    await session.evaluate(long);
    expect(session.cacheInfo()).toMatchObject({ entries: 5, shapes: 5, evicted: 2 });
    // Nothing of the present history was dropped, even though the budget is tight; the older two
    // states have to be built anew.
    expect((await evaluate(session, long)).applied).toBe("");
    expect((await evaluate(session, [a, b])).applied).toBe("ab");
    await session.clearCache();
    expect(session.cacheInfo()).toMatchObject({ entries: 0, shapes: 0, bytes: 0, meshBytes: 0 });
  });

  it("keep only what a state of the model needs, and free the rest", async () => {
    const session = await openKernelSession();
    // Starts the count at zero, since earlier tests left their objects in the list. A shape with
    // its six faces counts as seven, so 28 objects are four shapes and 21 living ones are three.
    libraryObjects.length = 0;
    await session.evaluate([a, editStep("x", "a", "failure"), b, editStep("y", "a", "taller")]);
    // The two boxes, one of them also as it was before the last step: each a shape with six faces.
    expect([libraryObjects.length, living()]).toEqual([28, 21]);
    // Neither the shape of a preview nor what an export makes may stay alive, so the count has to
    // return to 21.
    await session.evaluate([a, boxStep("draft")], { quality: "preview" });
    await session.exportMesh([a], { tolerance: 0.1, angularTolerance: 0.3 });
    expect(living()).toBe(21);
    await session.clearCache();
    expect(living()).toBe(0);
  });
});

describe("a body that is no solid", () => {
  const steps = [a, editStep("x", "a", "open")];

  it("comes with a warning, also when nothing changed since", async () => {
    const session = await openKernelSession();
    // The second evaluation applies nothing, so its warning can only come from what was kept of
    // the first.
    const [first, second] = [await evaluate(session, steps), await evaluate(session, steps)];
    expect(first.warnings.x).toMatch(/^"Box a" is not a valid solid after this step/);
    expect(first).toMatchObject({ applied: "ax", errors: NO_ENTRIES, bodies: [{ valid: false }] });
    expect(second).toMatchObject({
      applied: "",
      errors: NO_ENTRIES,
      bodies: [{ valid: false }],
      warnings: first.warnings,
    });
  });

  it("is refused when the step is about to be committed, and only then", async () => {
    const session = await openKernelSession();
    // Naming the steps in commitCheck turns the warning into an error.
    const refused = await session.evaluate(steps, { commitCheck: ["a", "x"] });
    expect(refused.errors).toEqual({ x: expect.stringMatching(/^TestEdit failed: the result is not a valid solid/) });
    expect(refused.warnings).toEqual({});
    // The refusal must not stick to the kept state: without commitCheck the same steps pass again.
    expect((await session.evaluate(steps)).errors).toEqual({});
  });
});

describe("calls", () => {
  it("run one after the other, and an ordinary failure concerns only its own", async () => {
    const session = await openKernelSession();
    const options = { tolerance: 0.1, angularTolerance: 0.3 };
    appliedSteps.length = 0;
    // All four are asked before the first has finished, so they wait in the queue of the session.
    const outcomes = await Promise.allSettled([
      session.exportMesh([a, editStep("x", "gone", "taller")], options),
      session.exportMesh([a, b], { ...options, bodyIds: ["body:z"] }),
      session.exportStep([a]),
      session.exportMesh([a, b], { ...options, bodyIds: ["body:b"] }),
    ]);
    expect(outcomes).toMatchObject([
      { reason: { message: 'Cannot export: "Edit x" fails: Missing reference: body of a deleted step' } },
      { reason: { message: "Nothing to export" } },
      { reason: { message: "STEP export is not supported by this kernel" } },
      { value: [{ id: "body:b", name: "Box b" }] },
    ]);
    // Each step is applied once. The STEP export fails for want of an operation before it rebuilds
    // anything, and the last export finds a and b kept by the second.
    expect(appliedSteps.join("")).toBe("axb");
  });

  it("all fail alike once the library has broken down", async () => {
    const session = await openKernelSession();
    const message = "CAD kernel failure: unreachable";
    await expect(session.evaluate([a, editStep("x", "a", "trap")])).rejects.toThrow(message);
    // Box a alone would be fine, but after the trap no call reaches the library any more.
    await expect(session.evaluate([a])).rejects.toThrow(message);
    await expect(session.exportStep([a])).rejects.toThrow(message);
  });
});
