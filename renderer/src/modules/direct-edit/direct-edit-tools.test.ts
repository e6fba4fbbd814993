/*
 * Drives the direct edit tools with selections, clicks and typed values and measures the bodies
 * that result. Many tests share one model, a plate with hole, boss and fillet beside a plain
 * block, and compare its volume before and after a commit. The module is installed and the model
 * shown before the tables are built, because those already hold faces and started tools.
 */
import { describe, expect, it } from "vitest";

import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boundsCentre } from "#foundation/model/evaluation/visible-bounds.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { isFeatureTool } from "#store/tools/active-tool.ts";
import { draftGuides } from "#store/tools/draft-tools.ts";
import { blended, countersunk, drilled, halvedRod, ramp, unmerged } from "#test/support/kernel/edited-part.ts";
import { pointAbove, SLANTED, TEST_PLANES } from "#test/support/kernel/growing-model.ts";
import { importOfSolids } from "#test/support/kernel/import-of-solids.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { edgeNear, faceNear } from "#test/support/kernel/nearest-item.ts";
import { startTool, stepOfAgent, type RunningTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, primitiveStep, showModel, type ShownModel } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, faceRef, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

import { directEditModule } from "./direct-edit-module.ts";

installModules([directEditModule]);

const { PI } = Math;
/** 40 × 30 × 10, with a hole of radius 3 at (10, 15) and a boss of radius 4 at (30, 15), each in halves. */
const plate = unmerged("fuse", drilled(), halvedRod([30, 15, 10], 4, 6));
/**
 * The fillet has radius 2 and runs along the lower edge at y = 0. The block stands apart, with its
 * top at z = 13 and its bottom at -10, so one lies above the plate's top and one below.
 */
const model = await showModel(
  importOfSolids(blended("fillet", plate, 2, [20, 0, 0])),
  blockStep("other", [60, 0, -10], [70, 10, 13]),
);
/**
 * The points are rough middles of the faces. Half a cylinder has its middle 2r/π from the axis,
 * about 1.9 for the hole and 2.5 for the boss, hence y = 17 and 17.5.
 */
const [hole, boss, top] = [faceNear(model, 10, 17, 5), faceNear(model, 30, 17.5, 13), faceNear(model, 20, 15, 10)];
const [bossTop, side, fillet] = [faceNear(model, 30, 15, 16), faceNear(model, 40, 15, 5), faceNear(model, 20, 1, 1)];
const [otherTop, otherBottom] = [faceNear(model, 65, 5, 13), faceNear(model, 65, 5, -10)];
/**
 * 40 · 30 less the circles of the hole, 9π, and the boss, 16π. The fillet is at the bottom and
 * takes nothing from it.
 */
const TOP_AREA = 1200 - 25 * PI;

const start = (kind: string, ...selection: readonly SelectionItem[]) => startTool(model, kind, ...selection);
const volumeOf = ({ result }: ShownModel): number => result.bodies.reduce((sum, { volume }) => sum + volume, 0);
/**
 * The volumes of all bodies are summed, so untouched ones cancel out. A test with a model of its
 * own must pass it as `before`.
 */
const growthBy = async (tool: RunningTool, before = model): Promise<number> =>
  volumeOf(await tool.commit()) - volumeOf(before);
const labelsOf = (tool: RunningTool): string[] => tool.handles.map(({ label }) => label);

// A face key that the evaluation doesn't know is dropped, the faces are then fewer than the
// selected items, and the whole selection is refused. In the replaceFace row `side` comes last and
// is the target, so only the first two must share a body.
it.each<[string, readonly SelectionItem[], string]>([
  ["offsetFace", [], "Select one or more faces of one body."],
  ["offsetFace", [top, edgeNear(model, 0, 0, 0)], "Select one or more faces of one body."],
  ["deleteFace", [top, { ...top, faceKey: "gone" }], "Select one or more faces of one body."],
  ["deleteFace", [top, otherTop], "All faces must belong to one body."],
  ["replaceFace", [top, otherTop, side], "The faces to replace must belong to one body."],
  ["moveFace", [top, side], "Select one face to move."],
  ["moveEdge", [{ kind: "edge", bodyId: top.bodyId, edgeKey: "gone" }], "The edge is not evaluated yet."],
])("doesn't start %s on selection %#", (kind, selection, reason) => {
  expect(() => start(kind, ...selection)).toThrow(reason);
});

// toBe asks for the very same tool, so a pick without effect mustn't even make an equal copy.
it.each(["offsetFace", "deleteFace", "moveFace"])("%s doesn't take its only face, or one of another body", (kind) => {
  const tool = start(kind, top);
  expect(tool.click(top, otherTop, edgeNear(model, 0, 0, 0))).toBe(tool);
});

describe("Offset Face", () => {
  // The draft starts at -1. The hole goes from radius 3 to 4 over a depth of 10, (9 - 16) · 10π =
  // -70π; the boss from 4 to 3 over a height of 6, -42π; the top from 10 down to 9.
  it.each([
    { face: hole, mode: "Radius", value: 4, growth: -70 * PI },
    { face: hole, mode: "Diameter", value: 8, growth: -70 * PI },
    { face: boss, mode: "Diameter", value: 6, growth: -42 * PI },
    { face: top, mode: "Total", value: 9, growth: -TOP_AREA },
  ])("tells an offset of −1 as the $mode $value, and back", async ({ face, mode, value, growth }) => {
    const plain = start("offsetFace", face);
    const tool = plain.choose("Offset mode", mode);
    expect(tool.draft.distance).toBe(value);
    expect(await growthBy(tool)).toBeCloseTo(growth, 2);
    expect(tool.choose("Offset mode", "Offset").step).toStrictEqual(plain.step);
  });

  it("points the arrow of a hole's size away from its axis", () => {
    const [arrow] = start("offsetFace", hole).choose("Offset mode", "Diameter").type("Diameter", 10).handles;
    const tip = arrow?.kind === "linear" ? vecAdd(arrow.base, vecScale(arrow.dir, arrow.length)) : [0, 0, 0];
    expect(Math.hypot((tip[0] ?? 0) - 10, (tip[1] ?? 0) - 15)).toBeCloseTo(3 + 8 + 2, 1);
  });

  // The offset of -1 takes the top from z = 10 to 9, which is 19 from the bottom at -10 and 4 from
  // the top at 13. The second distance grows although material goes.
  it.each([
    { opposite: otherBottom, total: 19 },
    { opposite: otherTop, total: 4 },
  ])("keeps the offset when it is measured to another face: $total", async ({ opposite, total }) => {
    const tool = start("offsetFace", top).choose("Offset mode", "Total").click(opposite);
    expect(tool.draft).toMatchObject({ distance: total, opposite: { bodyId: "body:other" } });
    const zero = [expect.any(Number), expect.any(Number), total === 4 ? 13 : -10];
    expect(tool.handles).toMatchObject([{ snap: { zero } }]);
    expect(await growthBy(tool)).toBeCloseTo(-TOP_AREA, 2);
  });

  // A total of 12 on the plate of 10 is an offset of 2, and both faces keep that.
  it("goes back to a plain offset when a second face is added", () => {
    const tool = start("offsetFace", top).choose("Offset mode", "Total").type("Total", 12).click(side);
    expect(tool.step).toStrictEqual(start("offsetFace", top, side).type("Offset distance", 2).step);
  });

  // The boss has radius 4, so an offset of -4 would leave radius 0.
  it("refuses a mode whose size would not be positive, and makes no step of no offset", () => {
    const tool = start("offsetFace", boss).type("Offset distance", -4);
    expect(tool.choose("Offset mode", "Radius").draft).not.toHaveProperty("mode");
    expect(tool.choose("Clearance", "−0.2").draft.distance).toBe(-0.2);
    expect(tool.type("Offset distance", 0).step).toBeNull();
  });
});

// `side` is clicked twice and drops out again. Filling the whole hole adds 9π · 10, though only
// one half was selected, and the sharp edge adds 4 - π over a length of 40.
it("deletes a hole by one of its halves, and a fillet with it", async () => {
  expect(await growthBy(start("deleteFace", hole).click(side, fillet, side))).toBeCloseTo(90 * PI + 40 * (4 - PI), 2);
});

describe("Replace Face", () => {
  it("takes the last selected face as the target, and shows its plane at the body", async () => {
    const tool = start("replaceFace", bossTop, otherTop);
    expect(await growthBy(tool)).toBeCloseTo(-48 * PI, 2);
    // Opposite corners add up to twice the middle, here (20, 15, 13): centred on the plate, at the
    // height of the target.
    const [[first, , third] = []] = draftGuides(tool.draft, model.result).planes;
    expect(first && third && vecAdd(first, third)).toEqual(near([40, 30, 26], 3));
  });

  // One selected face fills the first step, so clicks already go to the target, which can't be a
  // face that is being replaced. Back in the first step, the target and the face of another body
  // are passed over and only `side` is added.
  it("collects faces in its first step and the target in its second", () => {
    const tool = start("replaceFace", bossTop).click(bossTop);
    expect(tool.step).toBeNull();
    const faces = [{ key: bossTop.faceKey }, { key: side.faceKey }];
    expect(tool.click(top).goTo(0).click(top, otherTop, side).step).toMatchObject({
      faces,
      target: { key: top.faceKey },
    });
  });

  // The slot from x = 10 to 20 crosses the whole width and leaves two pieces of one extruded face,
  // which need different keys to serve as face and target.
  it("tells the halves apart into which a slot has cut a face", async () => {
    const slotted = await showModel(
      sketchStep("outline", rectangle([0, 0], 30, 10)),
      extrudeStep("block", "outline"),
      sketchStep("slot", rectangle([10, -1], 10, 12), onXY(10)),
      extrudeStep("cut", "slot", { operation: "cut", distance: -4 }),
    );
    const [left, right] = [faceNear(slotted, 5, 5, 10), faceNear(slotted, 25, 5, 10)];
    const tool = startTool(slotted, "replaceFace", left).click(right);
    expect(tool.draft).toMatchObject({ faces: [{ key: left.faceKey }], target: { key: right.faceKey } });
  });

  it("stores the far side only for a curved target", () => {
    const tool = start("replaceFace", side, boss).choose("Alignment", "Far side");
    expect(tool.step).toMatchObject({ flip: true, follow: true });
    expect(tool.click(otherTop).step).not.toHaveProperty("flip");
  });
});

describe("Move Face", () => {
  const ROUND = ["Slide 1", "Slide 2", "Along the axis"];

  // The first point finds the face, the second is where the arrows must start: for half a hole on
  // the axis at y = 15, not at the middle of the half near 17.
  it.each<[string, () => Promise<ShownModel>, Vec3, Vec3]>([
    ["a hole in halves", () => Promise.resolve(model), [10, 17, 5], [10, 15, 5]],
    ["a hole in halves through a slope", () => showModel(importOfSolids(drilled(ramp()))), [10, 17, 6], [10, 15, 6.26]],
    ["a countersink", () => showModel(importOfSolids(countersunk())), [10, 15, 9.1], [10, 15, 9]],
  ])("slides %s from its axis", async (_case, modelOf, centroid, middle) => {
    const part = await modelOf();
    const tool = startTool(part, "moveFace", faceNear(part, ...centroid));
    expect(tool.handles).toMatchObject(ROUND.map((label) => ({ label, base: near(middle, 1) })));
    expect(tool.step).toBeNull();
    const moved = tool.type("Slide 2", 5).type("Slide 1", 3).type("Slide 2", -2);
    expect(moved.draft.vector).toEqual([3, -2, 0]);
    await moved.commit();
  });

  // Slid by (8, -6), the pin stays on the 40 × 40 base, so a change of volume would mean a changed
  // height.
  it.each(TEST_PLANES)("slides a boss on $name without changing its height", async (plane) => {
    const on = { plane: plane.ref, center: pointAbove(plane, 0, 0, 0) };
    const part = await showModel(
      primitiveStep("base", "box", { ...on, width: 40, depth: 40, height: 5 }),
      primitiveStep("pin", "cylinder", { ...on, radius: 3, height: 15, operation: "join", targetBodyId: "body:base" }),
    );
    const tool = startTool(part, "moveFace", faceNear(part, ...pointAbove(plane, 0, 0, 10)));
    expect(await growthBy(tool.type("Slide 1", 8).type("Slide 2", -6), part)).toBeCloseTo(0, 3);
  });

  it("moves a fillet by its own arrows, with the faces beside it", () => {
    const [first] = start("moveFace", fillet).handles;
    const faceKeys = [fillet.faceKey, expect.any(String), expect.any(String)];
    expect(first).toMatchObject({ label: "Normal offset", snap: { movingFaces: { faceKeys } } });
  });

  it("keeps one turn, of at most 80°", async () => {
    const first = start("moveFace", otherTop).type("Turn about axis 1", 95);
    expect(first.draft.rotation).toMatchObject({ angle: 80 });
    const tool = first.type("Turn about axis 2", 45).type("Normal offset", 1);
    // The order is normal, two slides, two turns. The second turn has replaced the first, whose
    // value is 0 again.
    expect(tool.handles.map(({ value }) => value)).toEqual([1, 0, 0, 0, 45]);
    // The top at 13 rises by 1, and its edge by 5 more, since the face is 10 wide and turns by 45°
    // about its middle.
    expect((await tool.commit()).box("other")[1][2]).toBeCloseTo(19, 4);
    expect(tool.type("Turn about axis 2", 0).type("Normal offset", 0).step).toBeNull();
  });
});

describe("Move Edge", () => {
  it("moves a straight edge across itself", async () => {
    const tool = start("moveEdge", edgeNear(model, 65, 0, 13)).type("Z offset", 2);
    expect(labelsOf(tool)).toEqual(["Y offset", "Z offset"]);
    // The top tilts about its far side, which adds a wedge of 10 · 2 / 2 over a length of 10.
    expect(await growthBy(tool)).toBeCloseTo(100, 3);
    expect(tool.type("Y offset", 3).draft.vector).toEqual([0, 3, 2]);
    expect(tool.click(edgeNear(model, 60, 5, 13)).step).toBeNull();
  });

  it("widens the rim of a hole that is written in halves, but offers the end of a fillet the world's axes", async () => {
    const rim = start("moveEdge", edgeNear(model, 10, 18, 10));
    // The hole becomes a cone from radius 3 to 4 with 10π/3 · (9 + 12 + 16) = 370π/3, which is
    // 100π/3 more than the 90π before.
    expect(await growthBy(rim.type("Radius change", 1))).toBeCloseTo((-100 * PI) / 3, 2);
    expect(labelsOf(start("moveEdge", edgeNear(model, 0, 0.6, 0.6)))).toEqual(["X offset", "Y offset", "Z offset"]);
  });

  // A move slightly off the axis would tilt the side into a cone, so the arrow's direction has to
  // be exact. The height of 10 becomes 40, a volume of 4π · 40.
  it("leaves a slanted cylinder a cylinder when its rim moves along the axis", async () => {
    const on = { plane: SLANTED.ref, center: pointAbove(SLANTED, 0, 0, 0) };
    const part = await showModel(primitiveStep("pin", "cylinder", { ...on, radius: 2, height: 10 }));
    const tool = startTool(part, "moveEdge", edgeNear(part, ...pointAbove(SLANTED, 0, 0, 30)));
    const { faces, volume } = (await tool.type("Along the axis", 30).commit()).body("pin");
    expect(faces.map(({ surface }) => surface)).toContain("cylinder");
    expect(volume).toBeCloseTo(160 * PI, 3);
  });
});

const other = (select: string) => ({ bodyId: otherTop.bodyId, select });
const otherEdge = edgeNear(model, 65, 0, 13);

// prettier-ignore
it.each<[RunningTool, request: object]>([
  [start("offsetFace", otherTop), { faces: [other("+Z")], distance: -1, mode: "offset" }],
  [start("offsetFace", otherTop).choose("Offset mode", "Total"), { faces: [other("+Z")], distance: 22, mode: "total", opposite: other("-Z") }],
  [start("deleteFace", otherTop), { faces: [other("+Z")] }],
  [start("replaceFace", otherTop, top), { faces: [other("+Z")], target: { bodyId: top.bodyId, key: top.faceKey }, flip: false }],
  [start("moveFace", otherTop).type("Normal offset", 2), { face: other("+Z"), vector: [0, 0, 2] }],
  [start("moveEdge", otherEdge).type("Z offset", 2), { edge: other("<Y and >Z and %LINE"), vector: [0, 0, 2] }],
])("an agent gets the same step: %#", (tool, request) => {
  // Where nothing was typed, the requests give the tools' starting values: an offset of -1, and a
  // total of 23 - 1 = 22 down to the bottom.
  expect(stepOfAgent(model, tool.draft.kind, request)).toEqual(tool.step);
});

it("shows the screws on a face go along while it is moved", async () => {
  const state = documentStore.getState;
  state().loadDocument([blockStep("plate", [0, 0, 0], [40, 30, 6])]);
  state().attachKernel(await openModelKernel());
  await state().whenSettled();
  const face = faceRef(state().evaluation, "body:plate", "plate:top");
  const plane = { kind: "face", face } as const;
  state().addFeature(partStep("fastener", { id: "screw", part: "screw", size: "M3", plane, center: [20, 15, 6] }));
  await state().whenSettled();

  const draft = { kind: "moveFace", face, vector: [0, 0, 5] };
  state().beginFeatureTool(draft);
  await state().whenSettled();
  const { activeTool, evaluation } = state();
  const preview = isFeatureTool(activeTool) ? activeTool.previewEvaluation : null;
  // The screw was added last and is the last body. Its middle rises by 5 with the face in the
  // preview, while the evaluation keeps the old place.
  const middles = [evaluation, preview].map((shown) => shown?.bodies.map(boundsCentre).at(-1));
  expect(middles).toEqual([near([20, 15, 2.5]), near([20, 15, 7.5])]);
});
