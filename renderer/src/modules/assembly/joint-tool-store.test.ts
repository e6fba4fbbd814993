import { expect, it } from "vitest";

import { sketching, withSketching } from "#test/support/sketch/open-sketch.ts";

import { assemblyModule } from "./assembly-module.ts";
import { jointToolStore, startInstanceTool, startJointTool } from "./joint-tool-store.ts";

withSketching(assemblyModule);

it("closes the cards of both tools when a sketch opens, which has one in the same place", () => {
  for (const start of [startJointTool, () => startInstanceTool("lid", [10, 0, 0])]) {
    start();
    sketching().begin({ plane: "XY" });
    expect(jointToolStore.getState()).toMatchObject({ jointTool: null, instanceTool: null });
    sketching().discard();
  }
});
