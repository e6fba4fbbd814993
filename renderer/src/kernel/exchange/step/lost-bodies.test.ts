import { expect, it, vi } from "vitest";

import { compoundOf } from "#kernel/library/shapes.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { lostBodies } from "./lost-bodies.ts";
import { writeStep } from "./write-step.ts";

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
