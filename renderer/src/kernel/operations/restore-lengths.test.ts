/*
 * Shows that restoreLengths brings back a body that lostBodies reports, because an edge with two
 * different corners is flagged as a point. The flag is set in the text form of a solid, and the
 * same check runs before and after the repair.
 */
import { expect, it } from "vitest";

import { lostBodies } from "#kernel/exchange/step/lost-bodies.ts";
import { writeStep } from "#kernel/exchange/step/write-step.ts";
import { make } from "#test/support/kernel/edited-part.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { restoreLengths } from "./restore-lengths.ts";

it.each([
  ["a straight", make.box([20, 20, 20])],
  ["a round", make.cut(make.cylinder(5, 4), make.box([10, 5, 4], [-5, 0, 0]))],
])("lets a STEP file have %s edge that the library took for a point", (_kind, solid) => {
  const model = emptyModel();
  const { oc } = model.context;
  const text = oc.BRepToolsWrapper.Write(solid);
  // The last flag of the first edge.
  const shape = oc.BRepToolsWrapper.Read(text.replace(/(?<=^Ed\n \S+ \d \d )0/mu, "1"));
  // A shape read from text has no operation behind it, so this history knows of no changes.
  const history = { modified: () => [], generated: () => [], isDeleted: () => false, free() {} };
  const lostOf = (body: typeof shape) => {
    const bodies = [{ id: "a", name: "Part", color: "", shape: body }];
    return lostBodies(model.context, bodies, writeStep(model, bodies, {}));
  };
  expect(lostOf(shape)).toHaveLength(1);
  expect(lostOf(restoreLengths(oc, { shape, history }).shape)).toEqual([]);
});
