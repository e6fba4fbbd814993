/*
 * Runs the thread tool on real kernel models and checks sizes, drawn lines, cut geometry and
 * summaries. Most models are a plate with one round boss or hole; the later ones are free-standing
 * rods and a jar. A tool is started on a cylindrical face, takes choices, typed values and clicks,
 * and is then committed or asked for its step. Choices give back a tool, so one tool can branch
 * into several outcomes.
 */
import { expect, it } from "vitest";

import type { ThreadFeature } from "#foundation/model/feature-kinds/maker/threads.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { faceOf, refusal, startTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, primitiveStep, showModel, type ShownModel } from "#test/support/kernel/shown-model.ts";
import { onXY } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";
import { registerViewportOverlay } from "#view/extensions/viewport-overlays.ts";
import { documentSceneReader } from "#view/scene/document-scene.ts";

import { makerModule } from "../maker-module.ts";
import { isMakerStep } from "../maker-step.ts";

import { threadRows } from "./history-card.ts";
import { cosmeticThreadBatches, cosmeticThreadsOverlay } from "./overlay.ts";
import { nearestThreadSize } from "./sizes.ts";

// Runs before the tests, which start the tool by its kind.
installModules([makerModule]);

const PLATE = blockStep("plate", [-10, -10, 0], [10, 10, 12]);
/**
 * The cylinder is 8 high and the plate reaches from 0 to 12. Joined from 12 it stands on top,
 * joined from -8 it hangs below; cut from 4 it opens at the top, and cut from 0 at the bottom.
 */
const onPlate = (operation: "join" | "cut", radius: number, from: number) =>
  showModel(
    PLATE,
    primitiveStep("round", "cylinder", { plane: onXY(from), radius, height: 8, operation, targetBodyId: "body:plate" }),
  );

function roundFace(model: ShownModel) {
  // The plate is a block, so its only cylindrical face is that of the boss or hole.
  const faceKey = model.body("plate").faces.find(({ surface }) => surface === "cylinder")?.key ?? "";
  return { kind: "face", bodyId: "body:plate", faceKey } as const;
}
const threadOf = ({ steps }: ShownModel): ThreadFeature[] => steps.filter((step) => isMakerStep(step, "thread"));

// A hole is compared with both the nominal and the drilled diameter. That is why 8.3 is M10, whose
// drilled diameter is about 8.38, while a hole of exactly 8 is M8 drawn at its nominal size.
it.each([
  [8, false, "M8"],
  [6.8, true, "M8"],
  [8.3, true, "M10"],
  [8, true, "M8"],
])("gives a cylinder of %d mm (hole: %s) the size %s", (diameter, internal, size) => {
  expect(nearestThreadSize("metric", diameter, internal)?.size).toBe(size);
});

// The heights are the 3 mm next to the free end of the boss or the mouth of the hole.
it.each([
  ["a boss on top", "join", 3, 12, [17, 20], "external"],
  ["a boss underneath", "join", 3, -8, [-8, -5], "external"],
  ["a blind hole from above", "cut", 2.5, 4, [9, 12], "internal"],
  ["a blind hole from below", "cut", 2.5, 0, [0, 3], "internal"],
] as const)(
  "draws a short thread on %s where the kernel cuts it",
  async (_, operation, radius, from, heights, side) => {
    const model = await onPlate(operation, radius, from);
    const tool = startTool(model, "thread", roundFace(model))
      .choose("Thread size", "M6 × 1")
      .choose("Thread length", "Length")
      .type("Thread length", 3);

    // `tool` itself isn't changed by this choice, so the commit further down still cuts a modelled
    // thread.
    const drawn = await tool.choose("Thread geometry", "Cosmetic").commit();
    // Positions are x, y, z in turn; each third number is a height.
    const zs = [...(cosmeticThreadBatches(drawn.steps, drawn.result)[0]?.positions ?? [])].filter(
      (_z, at) => at % 3 === 2,
    );
    expect([Math.min(...zs), Math.max(...zs)]).toEqual(near(heights, 4));

    const cut = await tool.commit();
    const flanks = cut.body("plate").faces.filter(({ surface }) => surface === "other");
    // Without this the next check would also pass when nothing had been cut.
    expect(flanks.length).toBeGreaterThan(1);
    expect(flanks.filter(({ centroid: [, , z] }) => z < heights[0] || z > heights[1])).toEqual([]);
    const summaries = threadOf(cut).map((step) => threadRows(step, { evaluation: cut.result })[0]);
    expect(summaries).toEqual([{ note: expect.stringContaining(`M6 × 1 ${side} · crest Ø`) }]);
  },
);

it("calls a hole that is tapped through internal, though its face is gone", async () => {
  // A hole of 6.8 mm, so the tool picks M8. The note's diameters include the allowance on both
  // sides: a root of 8 + 2 × 0.15 = 8.3.
  const model = await onPlate("cut", 3.4, 4);
  const tapped = await startTool(model, "thread", roundFace(model)).commit();
  expect(threadOf(tapped).map((step) => threadRows(step, { evaluation: tapped.result })[0])).toEqual([
    { note: "M8 × 1.25 internal · crest Ø6.95 · root Ø8.3 · FDM normal (0.15 mm) · ISO 68-1, ISO 261, ISO 724" },
  ]);
  // The size is replaced on the committed step, so that a name the table doesn't have reaches the
  // summary.
  const ofUnknownSize = threadOf(tapped).map(
    (step) => threadRows({ ...step, size: "M99" }, { evaluation: tapped.result })[0],
  );
  expect(ofUnknownSize).toEqual([{ note: "M99 external" }]);
});

it.each([
  ["Right-hand", 1],
  ["Left-hand", -1],
])("winds a cosmetic thread %s round its boss, wherever the body is shown", async (hand, sense) => {
  const model = await onPlate("join", 3, 12);
  const tool = startTool(model, "thread", roundFace(model)).choose("Thread geometry", "Cosmetic").choose("Hand", hand);
  const { steps, result } = await tool.commit();
  // Z becomes X, and the axis lies at y = 50.
  const shown = new Map([["body:plate", Float32Array.of(0, 1, 0, 0, 0, 0, 1, 0, 1, 0, 0, 0, 0, 50, 0, 1)]]);
  // The matrix only exchanges the axes in a cycle and shifts them. It doesn't mirror, so the hand
  // of the thread must survive it.
  const lines = cosmeticThreadBatches(steps, result, () => true, shown)[0]?.positions ?? [];
  // M6 has a pitch of 1, so 8 mm make 8 turns of 36 segments, with six numbers each.
  expect(lines).toHaveLength(6 * 36 * 8);
  for (let at = 0; at < lines.length; at += 6) {
    const [x = 0, y = 0, z = 0, nextX = 0, nextY = 0, nextZ = 0] = lines.slice(at, at + 6);
    // The boss has a radius of 3, and the line is lifted off it by 0.02.
    expect(Math.hypot(nextY - 50, nextZ)).toBeCloseTo(3.02, 3);
    // The cross product tells which way the segment turns about X, and the factor which way it
    // advances. Running the helix from its other end flips both signs, so the product depends on
    // the hand alone.
    expect(Math.sign(((y - 50) * nextZ - z * (nextY - 50)) * (nextX - x))).toBe(sense);
  }
  // With no body shown there is no batch at all, rather than an empty one.
  expect(cosmeticThreadBatches(steps, result, () => false)).toEqual([]);
});

it("draws a cosmetic thread on its boss as a running tool shows it", async () => {
  registerViewportOverlay(cosmeticThreadsOverlay);
  const model = await onPlate("join", 3, 12);
  const tool = startTool(model, "thread", roundFace(model)).choose("Thread geometry", "Cosmetic");
  const threaded = await tool.commit();
  // The boss grows to a radius of 4 in the preview only. The store's own evaluation keeps the
  // committed radius of 3, so the two can be told apart.
  const { result: previewEvaluation } = await threaded.edited("round", { radius: 4 });
  const preview = { previewEvaluation, previewPending: false, previewError: null, previewErrorRefs: null };
  documentStore.setState({
    features: threaded.steps,
    evaluation: threaded.result,
    activeTool: { kind: "feature", phase: "preview", draft: tool.draft, ...preview },
  });
  const scene = documentSceneReader()(documentStore.getState(), { hoveredHandle: null, hidesGizmo: false });
  const [lines] = scene.extraOverlays;
  const [x = 0, y = 0] = lines && "positions" in lines ? lines.positions : [];
  // 4 + 0.02: the line follows the previewed boss. Taken from the committed bodies it would be
  // 3.02.
  expect(Math.hypot(x, y)).toBeCloseTo(4.02, 3);
});

/**
 * Set at ten times the radius along X, so that the rods used together stand clear of each other:
 * radius 4 covers 36 to 44, radius 5 covers 45 to 55.
 */
const rod = (id: string, radius: number) =>
  primitiveStep(id, "cylinder", { radius, height: 8, center: [10 * radius, 0, 0] });

it("follows the cylinder with its size until the user chooses one", async () => {
  const model = await showModel(PLATE, rod("thin", 4), rod("thick", 5));
  const sideOf = (id: string) => ({
    ...faceOf(id, ""),
    faceKey: model.body(id).faces.find((face) => face.surface === "cylinder")?.key ?? "",
  });
  expect(refusal(model, "thread", faceOf("plate", "top"))).toMatch(/^Select a cylindrical face/u);
  const tool = startTool(model, "thread", sideOf("thin"));
  // A pick on a flat face gives back the very same tool.
  expect(tool.click(faceOf("plate", "top"))).toBe(tool);
  expect(tool.click(sideOf("thick")).step).toMatchObject({ size: "M10" });
  const locked = tool.choose("Thread size", "M6 × 1").click(sideOf("thick"));
  expect(locked.step).toMatchObject({ size: "M6" });
  // Choosing a standard lifts the lock and fits the size to the cylinder of 10 mm again.
  expect(locked.choose("Thread standard", "Pipe (G, BSP)").step).toMatchObject({ size: "G1/8" });
  // A typed 0.3 is raised to 0.5, and the size text is rewritten to match, with the pitch of 1
  // carried over from M6.
  expect(locked.choose("Thread size", "Custom").type("Thread diameter", 0.3).step).toMatchObject({
    size: "0.5x1",
    diameter: 0.5,
  });
});

it("keeps the diameter of a jar that no metric size suits, until the user chooses one", async () => {
  const model = await showModel(
    rod("jar", 30),
    primitiveStep("inside", "cylinder", {
      radius: 27,
      height: 8,
      operation: "cut",
      plane: onXY(2),
      center: [300, 0, 2],
    }),
    rod("thin", 4),
  );
  const sideOf = (id: string, radius: number) => {
    // Tells the outer wall from the inner one by area. For the jar the limit is 6 × 30 × 8 = 1440;
    // the outer side has about 1508, the inner one, 6 mm high, about 1018.
    const face = model.body(id).faces.find(({ surface, area }) => surface === "cylinder" && area > 6 * radius * 8);
    return { ...faceOf(id, ""), faceKey: face?.key ?? "" };
  };
  const tool = startTool(model, "thread", sideOf("jar", 30));
  expect(tool.step).toMatchObject({ family: "custom", size: "60x2", diameter: 60, pitch: 2 });
  const cut = await tool.commit();
  // Turned down to a metric size, the jar would lose far more than a fifth of its volume.
  expect(cut.body("jar").volume / model.body("jar").volume).toBeGreaterThan(0.8);
  expect(tool.click(sideOf("thin", 4)).step).toMatchObject({ family: "metric", size: "M8" });
  // Typing a pitch counts as a choice: the thread keeps its 60 mm even on the thin rod.
  expect(tool.type("Pitch", 3).click(sideOf("thin", 4)).step).toMatchObject({ diameter: 60, pitch: 3 });
  expect(tool.choose("Thread size", "M30 × 3.5").step).toMatchObject({ family: "metric", size: "M30" });
});
