/*
 * Checks that a cut's result is judged by the gaps between its faces as well as by the solid
 * check. A block with a raised top stands in for the boolean's result, so no boolean runs here.
 */
import { expect, it } from "vitest";

import { facesOf } from "#kernel/library/shapes.ts";
import { closeSolid, sewShell } from "#kernel/operations/solids/sew-faces.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { problemWith } from "./result-problem.ts";

const model = emptyModel();
const { oc, isSolidValid } = model.context;
const { box } = solidMaker(oc);

/** The top lies that far above the walls, and the library has the tolerance of the edges cover the gap. */
function tornBlock(height: number, gap: number) {
  const [walls, higher] = [facesOf(oc, box([20, 20, height])), facesOf(oc, box([20, 20, height + gap]))];
  const { shape } = sewShell(oc, [...walls.slice(0, 5), ...higher.slice(5)], 1, "The faces make no shell");
  return closeSolid(oc, [shape], "The shell holds no solid");
}

// The limit between faces that meet is 0.1 mm: 0.05 passes, 0.5 doesn't.
it.each([
  [0.05, undefined],
  [0.5, "invalid"],
])("judges a cut that leaves faces %d mm apart, which the library finds sound", (gap, problem) => {
  const target = addBlock(model, box([20, 20, 10]));
  const tool = addBlock(model, box([20, 20, 5], [0, 0, 8]), "body:tool");
  // The tool starts at height 8 in a block 10 high, so a right cut leaves walls of 8.
  const result = tornBlock(8, gap);
  expect(isSolidValid(result)).toBe(true);
  expect(problemWith(model.context, { target, tool, operation: "cut" }, result, undefined)).toBe(problem);
});
