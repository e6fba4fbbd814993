import { expect, it } from "vitest";

import { lostBodies } from "#kernel/exchange/step/lost-bodies.ts";
import { writeStep } from "#kernel/exchange/step/write-step.ts";
import { make } from "#test/support/kernel/edited-part.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { restoreLengths } from "./restore-lengths.ts";

it("lets a STEP file have an edge that the library took for a point", () => {
  const model = emptyModel();
  const { oc } = model.context;
  const text = oc.BRepToolsWrapper.Write(make.box([20, 20, 20]));
  // The last flag of the first edge.
  const shape = oc.BRepToolsWrapper.Read(text.replace(/(?<=^Ed\n \S+ \d \d )0/mu, "1"));
  const history = { modified: () => [], generated: () => [], isDeleted: () => false, free() {} };
  const lostOf = (solid: typeof shape) => {
    const bodies = [{ id: "a", name: "Box", color: "", shape: solid }];
    return lostBodies(model.context, bodies, writeStep(model, bodies, {}));
  };
  expect(lostOf(shape)).toHaveLength(1);
  expect(lostOf(restoreLengths(oc, { shape, history }).shape)).toEqual([]);
});
