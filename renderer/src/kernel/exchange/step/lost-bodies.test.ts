/*
 * Writes bodies to STEP and asks which of them don't come back. The file is mostly written from a
 * slightly different body than the one asked for, which plays the part of a writer that damages
 * it. Each case sits close to one of the limits by which faces are compared: area, place, order or
 * the tolerance of the borders.
 */
import { expect, it, vi } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { edgeLength } from "#kernel/library/geometry/edge-geometry.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { lostBodies } from "./lost-bodies.ts";
import { writeStep } from "./write-step.ts";

// The crumb's faces of 0.04 mm² shrink to 0.0398, well within the 0.0054 mm² that a millionth of
// the body's whole area allows. Without the crumb, its solid finds no twin, and one lost solid
// makes the body lost.
it.each([
  ["a little smaller", [0.199], 0],
  ["not at all", [], 1],
])("counts a body whose crumb comes back %s", (_how, crumbs, lost) => {
  const model = emptyModel();
  const { oc } = model.context;
  const { box } = solidMaker(oc);
  const bodyWith = (sizes: readonly number[]) => {
    const solids = sizes.map((size) => box([size, 0.2, 0.2], [50, 0, 0]));
    return { id: "a", name: "", color: "", shape: compoundOf(oc, [box([30, 30, 30]), ...solids]) };
  };
  const file = writeStep(model, [bodyWith(crumbs)], {});
  expect(lostBodies(model.context, [bodyWith([0.2])], file)).toHaveLength(lost);
});

// The notch takes one millionth of the volume, so only the faces can tell. A notch 0.1 deep still
// leaves 9 faces, but some shrink from 1 mm² to 0.1. A notch in the middle of an edge makes 10
// faces.
it.each([
  ["with a corner filled in", [99, 99, 99.9]],
  ["with a notch elsewhere", [99, 50, 99]],
] as const)("counts a large body that comes back %s", (_how, place) => {
  const model = emptyModel();
  const { box, cut } = solidMaker(model.context.oc);
  const bodyWith = (corner: Vec3) => {
    const shape = cut(box([100, 100, 100]), box([1, 1, 1], corner));
    return { id: "a", name: "", color: "", shape };
  };
  const file = writeStep(model, [bodyWith(place)], {});
  // The same notch on both sides must pass, or the next line would prove nothing.
  expect(lostBodies(model.context, [bodyWith(place)], file)).toEqual([]);
  expect(lostBodies(model.context, [bodyWith([99, 99, 99])], file)).toHaveLength(1);
});

it("finds a body whose cavity comes before its outside, as after its edges were rounded", () => {
  const model = emptyModel();
  const { oc, edgesOf } = model.context;
  const { box, cut } = solidMaker(oc);
  const hollow = cut(box([30, 20, 20]), box([20, 10, 10], [5, 5, 5]));
  // Of all edges, only the cavity's short ones of 10 mm are below 11, so the outer walls stay as
  // they are.
  const inside = edgesOf(hollow).filter((edge) => edgeLength(oc, edge) < 11);
  const { shape } = filletOrChamferWithHistory(oc, "fillet", hollow, inside, 1);
  const body = { id: "a", name: "", color: "", shape };
  expect(lostBodies(model.context, [body], writeStep(model, [body], {}))).toEqual([]);
});

it.each([
  ["loses", 1e-7, 1],
  ["keeps", 0.03, 0],
])("%s a body that comes back 0.02 mm thinner when its borders are known to %f mm", (_verb, tolerance, lost) => {
  const model = emptyModel();
  const { oc } = model.context;
  const { box } = solidMaker(oc);
  const bodyOf = (thickness: number) => ({ id: "a", name: "", color: "", shape: box([20, 1, thickness]) });
  const file = writeStep(model, [bodyOf(1)], {});
  // The largest faces differ by 0.4 mm², and one hundredth of their area allows just 0.204.
  // Borders 42.04 mm long, known to 0.03 mm, allow 1.26 instead.
  const tolerances = vi.spyOn(oc.BRep_Tool, "Tolerance").mockReturnValue(tolerance);
  expect(lostBodies(model.context, [bodyOf(1.02)], file)).toHaveLength(lost);
  tolerances.mockRestore();
});

it("measures what comes back only roughly, as exact volumes of splines take minutes", () => {
  const model = emptyModel();
  const { oc } = model.context;
  const body = { id: "a", name: "", color: "", shape: solidMaker(oc).ellipse(9, 5, 4) };
  const file = writeStep(model, [body], {});
  const exact = vi.spyOn(oc.BRepGProp, "VolumePropertiesGK");
  expect(lostBodies(model.context, [body], file)).toEqual([]);
  expect(exact).not.toHaveBeenCalled();
  exact.mockRestore();
});
