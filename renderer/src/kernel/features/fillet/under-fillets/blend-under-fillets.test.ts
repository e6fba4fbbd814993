/*
 * Checks that blending upright edges of a box and rounding its top give the same solid in either
 * order. One helper runs both steps on one model, the first as f and the second as g, and the
 * cases compare volumes and face names. The last case watches the model's clock instead.
 */
import { expect, it, vi } from "vitest";

import { blendBlock, box, edgeRefs, type BlendFields } from "#test/support/kernel/blend-block.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { evaluateFilletChamfer } from "../evaluate-fillet-chamfer.ts";

/**
 * Describes the top of the untouched box: 20 by 30 gives the area of 600, with its middle at (10,
 * 15) and a height of 10.
 */
const TOP = { surface: "plane", normal: [0, 0, 1], centroid: [10, 15, 10], area: 600, adjacentFaces: 4 } as const;
const wholeRim: BlendFields = {
  kind: "fillet",
  radius: 1.5,
  rules: [{ kind: "faceEdges", face: { bodyId: "body:block", key: "top", signature: TOP } }],
};

/** Blends upright edges of a box, and rounds its top, in this order or the other. */
async function blended(edges: readonly string[], upright: BlendFields, isTopFirst: boolean, model = emptyModel()) {
  // The rounding finds its edges by its face rule, so its own list stays empty.
  const { body } = await blendBlock(box, isTopFirst ? [] : edges, isTopFirst ? wholeRim : upright, model);
  const common = { id: "g", name: "Second", suppressed: false, edges: isTopFirst ? edgeRefs(model, body, edges) : [] };
  const second = isTopFirst ? upright : wholeRim;
  await evaluateFilletChamfer(
    second.kind === "fillet" ? { radius: 0, ...common, ...second } : { distance: 0, ...common, ...second },
    model.state,
    model.context,
  );
  // Read only now, because the second step changes this same body.
  return { volume: model.context.volumeOf(body.shape), keys: body.faces.map(({ key }) => key) };
}

it.each<BlendFields>([
  { kind: "fillet", radius: 3 },
  { kind: "chamfer", distance: 4 },
])("blends an upright edge alike before and after the top is rounded: $kind", async (upright) => {
  const edge = ["front|left"];
  const [before, after] = [await blended(edge, upright, false), await blended(edge, upright, true)];
  expect(after.volume).toBeCloseTo(before.volume, 4);
  // Only the count can agree: f and g swap roles with the order, so the names differ.
  expect(after.keys).toHaveLength(before.keys.length);
  expect(after.keys).toEqual(
    expect.arrayContaining(["f:round:0", "f:round:3", `g:${upright.kind === "fillet" ? "round" : "chamfer"}:0`]),
  );
});

const CORNERS = ["front|left", "front|right", "back|left", "back|right"];

it("keeps a rounded top all round when nothing is left of the ends below it", async () => {
  // Two radii of 10 take up the full 20 of an end face, while 10 of the 30 long sides stays.
  const half: BlendFields = { kind: "fillet", radius: 10 };
  const [before, after] = [await blended(CORNERS, half, false), await blended(CORNERS, half, true)];
  expect(after.volume).toBeCloseTo(before.volume, 4);
  expect(after.keys).toHaveLength(before.keys.length);
  expect(after.keys).toEqual(expect.arrayContaining(["g:round:0", "g:round:1", "g:round:2", "g:round:3"]));
});

it("takes no time from the ways that are still to be tried: a busy machine refused what an idle one rounds", async () => {
  const model = emptyModel();
  // The spy has to be in place before the first step, hence a model made here and handed in.
  const limit = vi.spyOn(model.context.clock, "limit");
  await blended(["front|left"], { kind: "fillet", radius: 3 }, true, model);
  expect(limit).not.toHaveBeenCalled();
});
