/*
 * Stops a boolean operation midway for want of work allowance, then runs the same operation object
 * to its end.
 */
import { expect, it } from "vitest";

import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { CrashUndone, undoCrash } from "./undo-crash.ts";

it("ends a call that takes more work than it may, after which the library goes on as before", () => {
  const { oc, volumeOf } = emptyModel().context;
  const make = solidMaker(oc);
  const common = new oc.BRepAlgoAPI_Common(
    make.box([10, 10, 10]),
    make.cylinder(4, 20),
    new oc.Message_ProgressRange(),
  );
  const build = () => common.Build(new oc.Message_ProgressRange());
  expect(() => undoCrash(oc, build, 100)).toThrow(CrashUndone);
  // This works on the object that was interrupted, so it relies on the memory having been put
  // back.
  undoCrash(oc, build, 1e6);
  // A quarter of the cylinder lies in the box, 10 high: 16π × 10 / 4 = 40π.
  expect(volumeOf(common.Shape())).toBeCloseTo(40 * Math.PI, 6);
});
