/*
 * Checks how the projection tool gathers its source and faces from selections and clicks, and how
 * many pieces the committed faces fall into. The cases about pieces rely on numbered keys such as
 * `a:top#2`, which name a part of a split face.
 */
import { expect, it } from "vitest";

import { faceOf, refusal, startTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, showModel } from "#test/support/kernel/shown-model.ts";
import { circles, onXY, sketchStep } from "#test/support/kernel/solid-steps.ts";

/**
 * Both circles of `rings` lie wholly over the top of block a, so each one cuts a separate disc out
 * of it.
 */
const model = await showModel(
  blockStep("a", [0, 0, 0], [40, 20, 10]),
  blockStep("b", [10, -5, 20], [15, 25, 25]),
  sketchStep("rings", circles([10, 10, 2], [30, 10, 3]), onXY(30)),
  sketchStep("other", circles([20, 10, 1]), onXY(30)),
);
const top = faceOf("a", "top");
const rings = { kind: "sketchProfile", featureId: "rings" } as const;
const ring = { featureId: "rings", entityId: "circle1" };
const edge = { kind: "edge", bodyId: "body:b", edgeKey: model.edge("b", "b:bottom", "b:side:0").key } as const;

it("projects a whole sketch, a curve of it or an edge", async () => {
  // The profile wins over the edge selected before it, and the top of b is dropped because the
  // first face belongs to a.
  const whole = startTool(model, "projectEdges", edge, rings, top, faceOf("b", "top"));
  const one = whole.click({ kind: "sketchLine", ...ring });
  // A block has six faces. Two circles turn its top into three pieces, making eight; one circle
  // makes seven.
  expect((await whole.commit()).body("a").faces).toHaveLength(8);
  expect((await one.commit()).body("a").faces).toHaveLength(7);
  // Clicking the only chosen curve again returns to the whole sketch.
  expect(one.click({ kind: "sketchLine", ...ring }).step).toStrictEqual(whole.step);
  const byEdge = one.click(edge);
  // The edge crosses the 40 by 20 top at x = 15, which leaves a piece of 15 by 20.
  expect((await byEdge.commit()).body("a").faces.map(({ area }) => Math.round(area))).toContain(15 * 20);
  expect(byEdge.click(edge)).toBe(byEdge);
});

it("prefers selected curves to a profile, and waits for faces of one body", () => {
  expect(refusal(model, "projectEdges", top)).toMatch(/^Select a sketch/u);
  const tool = startTool(model, "projectEdges", { ...rings, featureId: "other" }, { kind: "sketchCurve", ...ring });
  expect(tool.step).toBeNull();
  const moved = tool.click(faceOf("b", "top")).click(top);
  expect(moved.step).toMatchObject({ source: { featureId: "rings", curves: ["circle1"] }, faces: [{ key: "a:top" }] });
  expect(moved.click(top).prompt).toBe("Click the faces to project onto (planar or curved).");
  // The top was not chosen in this tool, so a numbered piece of it means nothing here.
  expect(tool.click({ ...top, faceKey: "a:top#2" })).toBe(tool);
});

it("lets go of a face when one of its pieces in the preview is clicked", async () => {
  const tool = startTool(model, "projectEdges", rings, top);
  const pieces = (await tool.commit()).body("a").faces.filter(({ centroid }) => centroid[2] > 9.9);
  // Each of the three pieces stands for the one chosen face; letting go of it leaves no step.
  expect(pieces.map(({ key }) => tool.click({ ...top, faceKey: key }).step)).toEqual([null, null, null]);
});

it("takes a face back by a piece of it that is still shown, as nothing splits the one that took its place", () => {
  const tool = startTool(model, "projectEdges", rings, top);
  const elsewhere = tool.click(faceOf("b", "top"));
  expect(elsewhere.click({ ...top, faceKey: "a:top#2" }).step).toEqual(tool.step);
});
