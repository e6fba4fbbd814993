/*
 * Drives the test range island through a real document store with a scripted kernel, up to the row
 * of a sample whose value a sketch can't take. It guards against the sketch's name being printed
 * twice, once from the refusal and once by the table.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeAll, expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { addCircle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setSketchSolverFactory } from "#store/sketch-solver.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { sketchStep } from "#test/support/kernel/solid-steps.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";

import { parametersModule } from "../parameters-module.ts";

import { TestRangeOverlay } from "./test-range-island.tsx";
import { openTestRange } from "./test-range-store.ts";

// The document model, the module and the solver are set up before any document is loaded, as the
// sweep draws on them.
beforeAll(() => {
  registerDocumentModel();
  installModules([parametersModule]);
  setSketchSolverFactory(() => sketchSolver);
});
afterEach(cleanup);

it("names a sketch that can't take a value once", async () => {
  const { sketch } = addCircle(EMPTY_SKETCH, [0, 0], 5, { size: true });
  // Ties the circle's dimensions to the parameter, so a trial value reaches the sketch.
  const dimensions = sketch.dimensions.map((dimension) => ({ ...dimension, expression: "size" }));
  const outline = { ...sketchStep("outline", { points: {} }), ...sketch, dimensions, name: "Outline" };
  // The samples are 5, -1 and 9, hence "Run 3"; -1 is the one that the circle can't take.
  const size = { id: "size", name: "size", unit: "mm", value: 5, min: -1, max: 9 } as const;
  const kernel = new ScriptedKernel();
  documentStore.getState().attachKernel(kernel);
  documentStore.getState().loadDocument([outline], { parameters: [size] });
  await kernel.finishAll();
  openTestRange();
  render(<TestRangeOverlay />);
  await userEvent.click(screen.getByRole("button", { name: "Run 3" }));
  await kernel.finishAll();
  // The row's name starts with the label of its icon, followed by the value.
  const refused = await screen.findByRole("row", { name: /^Failed -1 mm/u });
  expect(refused.textContent.match(/Outline: /gu)).toHaveLength(1);
});
