/*
 * Checks from both sides that a sketch and the assembly tools never stay open together: beginning
 * a sketch clears the joint and the instance tool, and starting either tool finishes the sketch.
 */
import { expect, it } from "vitest";

import { draw, model, sketching, withSketching } from "#test/support/sketch/open-sketch.ts";
import { click } from "#test/support/sketch/tool-events.ts";

import { assemblyModule } from "./assembly-module.ts";
import { jointToolStore, startInstanceTool, startJointTool } from "./joint-tool-store.ts";

withSketching(assemblyModule);

it("closes the cards of both tools when a sketch opens, which has one in the same place", () => {
  for (const start of [startJointTool, () => startInstanceTool("lid", [10, 0, 0])]) {
    start();
    sketching().begin({ plane: "XY" });
    expect(jointToolStore.getState()).toMatchObject({ jointTool: null, instanceTool: null });
    // Leaves no sketch open for the next round, whose start would otherwise have to finish it
    // first.
    sketching().discard();
  }
});

it.each([
  ["Joint", () => startJointTool()],
  ["Instance", () => startInstanceTool("lid", [10, 0, 0])],
])("finishes the sketch in which the %s tool is started", async (_tool, start) => {
  sketching().begin({ plane: "XY" });
  await draw("line", click([0, 0]), click([40, 0]));
  start();
  await sketching().whenIdle();
  const { jointTool, instanceTool } = jointToolStore.getState();
  // Each start sets one tool and nulls the other, so whichever is there shows that the tool
  // outlived the end of the sketch.
  expect([sketching().session, jointTool ?? instanceTool]).toEqual([null, expect.anything()]);
  expect(model().features).toHaveLength(1);
});
