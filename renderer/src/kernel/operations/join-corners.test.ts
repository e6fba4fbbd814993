/*
 * Checks by volume that solids can still be cut after a blend or a moved face ends exactly at a
 * corner. Each case takes a small box off the body and compares what went with a known amount, as
 * a boolean that loses the body would show there.
 */
import { expect, it } from "vitest";

import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { blendBlock } from "#test/support/kernel/blend-block.ts";
import { blended, editedPart, make } from "#test/support/kernel/edited-part.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { polygonFace, prismOf } from "./solids/prisms-and-turns.ts";

/** 40 by 30 and 30 high, with a bevel of 0.5 round its top. */
const block = () => blended("chamfer", make.box([40, 30, 30]), 0.5, [9, 0, 30], [40, 9, 30], [9, 30, 30], [0, 9, 30]);

/** What a bevel of 1 takes off an upright edge, and what lies in a notch of 2 by 2 at one that has none. */
const [BEVEL, NOTCH] = [29.5 / 2 + 1 / 12, 4 * 30 - 11 / 24];

// The top bevel of 0.5 puts a corner of the top at 0.5, 0.5, just where a bevel of 1 along x + y =
// 1 passes. The notch lies at front|left: a bevel there has already taken 14.833 of its 119.542,
// while one at front|right takes nothing from it.
it.each([
  ["front|left", NOTCH - BEVEL],
  ["front|right", NOTCH],
])("leaves a sound body where a bevel of %s runs just through a corner", async (edge, inNotch) => {
  const model = emptyModel();
  const { body, removed, keys } = await blendBlock(block, [edge], { kind: "chamfer", distance: 1 }, model);
  expect(removed).toBeCloseTo(BEVEL, 6);
  expect(keys).toEqual([
    "back",
    "bottom",
    "f:chamfer:0",
    "front",
    "left",
    "right",
    "round#1",
    "round#2",
    "round#3",
    "round#4",
    "top",
  ]);
  const { volumeOf } = model.context;
  const notched = make.cut(body.shape, make.box([3, 3, 50], [-1, -1, -5]));
  expect(volumeOf(body.shape) - volumeOf(notched)).toBeCloseTo(inNotch, 6);
});

it("lets a disc be cut whose rounded rim, moved out by its radius, ends at the former corner of a slanted side", async () => {
  const { volumeOf, oc } = emptyModel().context;
  const slope = 7.0355 / 6;
  const side = polygonFace(oc, [
    [7.0355 - 2 * slope, -20, -2],
    [7.0355 + 20 * slope, -20, 20],
    [40, -20, 20],
    [40, -20, -2],
  ]);
  const disc = make.cylinder(13, 20);
  const drilled = make.cut(blended("fillet", disc, 1, [-13, 0, 0]), make.cylinder(2, 22, [8.84, 0, -1]));
  const part = editedPart(make.cut(drilled, prismOf(oc, side, [0, 40, 0])));
  await part.grow("offsetFace", { faces: [part.face(0, 0, 0)], distance: 1 });
  const offNotch = (solid: TopoDS_Shape) =>
    volumeOf(solid) - volumeOf(make.cut(solid, make.box([2, 4, 2], [-14, 0, 5])));
  // The notch is on the wall opposite the slanted side and above the rounded rim, so it must take
  // as much as from the plain disc.
  expect(offNotch(part.body.shape)).toBeCloseTo(offNotch(disc), 5);
});
