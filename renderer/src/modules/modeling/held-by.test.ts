/*
 * Checks on a real kernel and store that an imported part follows the hole it was moved into.
 * `openWithBearing` loads a plate with bores and a bearing, and returns helpers that change the
 * model and then report where the bearing stands. The cases run as one sequence each, so every
 * expected position builds on the steps before it.
 */
import { expect, it } from "vitest";

import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { withHold } from "#foundation/model/assembly/held-by.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { createImportStepFeature } from "#foundation/model/feature-kinds/document/create-import-step.ts";
import { writeStep } from "#kernel/exchange/step/write-step.ts";
import { createDocumentStore } from "#store/document/document-store.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { blockStep, primitiveStep } from "#test/support/kernel/shown-model.ts";
import { circles, onXY, sketchStep, extrudeStep } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

registerDocumentModel();

/**
 * A sketch and the cut made from it. The hole is moved or deepened by editing the sketch, whose id
 * ends in `-line`. With a floor of 3 the cut starts at z 3 and leaves 3 mm of the plate beneath.
 */
const boreAt = (id: string, x: number, y: number, floor = 0) => [
  sketchStep(`${id}-line`, circles([x, y, 11]), onXY(floor)),
  extrudeStep(id, `${id}-line`, { distance: 30, operation: "cut", targetBodyId: "body:plate" }),
];

/**
 * `height` is the thickness: z 4 gives a plate from 4 to 14.
 */
const plateAt = (z: number, height = 10) => blockStep("plate", [-20, -20, z], [100, 60, z + height]);

/** With an imported bearing at the origin, 7 high. */
async function openWithBearing(...steps: readonly FeatureRecord[]) {
  // The ring is written as STEP and read back in, so the document holds it as an imported body.
  const kernel = await openModelKernel({ operations: { writeStep } });
  const ring = primitiveStep("ring", "cylinder", { radius: 11, height: 7 });
  const data = bytesToBase64(await kernel.exportStep([ring], ["body:ring"]));
  const state = createDocumentStore().getState;
  state().loadDocument([...steps, createImportStepFeature({ id: "file", name: "608", fileName: "608.step", data })]);
  state().attachKernel(kernel);
  // Waits for the evaluation, fails on any error or warning, and gives the centre in x and y with
  // the underside in z.
  const bearing = async () => {
    await state().whenSettled();
    const { bodies, errors, warnings } = state().evaluation;
    expect({ ...errors, ...warnings }).toEqual({});
    const { min, max } = bodies.find(({ createdBy }) => createdBy === "file") ?? { min: [0, 0, 0], max: [0, 0] };
    return [(min[0] + max[0]) / 2, (min[1] + max[1]) / 2, min[2]];
  };
  // Waits before the step is made, since `withHold` reads the bodies from the current state.
  const move = async (id: string, dx: number, dy: number, dz = 0) => {
    await bearing();
    const bodyId = state().evaluation.bodies.find(({ createdBy }) => createdBy === "file")?.id ?? "";
    state().addFeature(withHold(stepOf("move", id, { bodyId, dx, dy, dz }), state()));
    return bearing();
  };
  const edit = (id: string, patch: object) => {
    state().editFeatureParams(id, { ...patch });
    return bearing();
  };
  return { state, bearing, move, edit };
}

it("takes an imported bearing along with the hole that it was last moved into, until it is moved into the open", async () => {
  const { state, bearing, move, edit } = await openWithBearing(
    plateAt(0),
    ...boreAt("a", 40, 0),
    ...boreAt("b", 40, 40),
  );
  const shift = (id: string, x: number, y: number) =>
    edit(`${id}-line`, sketchStep(`${id}-line`, circles([x, y, 11]), onXY()));
  const raise = (z: number) => edit("plate", plateAt(z));

  expect(await move("into a", 40, 0)).toEqual(near([40, 0, 0], 3));
  // The hole shifts by 10 and 2, and the bearing with it.
  expect(await shift("a", 50, 2)).toEqual(near([50, 2, 0], 3));
  // From [50, 2] this lands in the second bore, which takes over the hold: the next shift of the
  // first one changes nothing.
  expect(await move("into b", -10, 38)).toEqual(near([40, 40, 0], 3));
  expect(await shift("a", 45, 0)).toEqual(near([40, 40, 0], 3));
  expect(await shift("b", 42, 39)).toEqual(near([42, 39, 0], 3));
  // The bearing stood level with the plate's underside and rises with it from 0 to 4.
  expect(await raise(4)).toEqual(near([42, 39, 4], 3));
  // 42 + 30 is outside both bores, so the next shift of the second one leaves the bearing behind.
  expect(await move("away", 30, 0)).toEqual(near([72, 39, 4], 3));
  expect(await shift("b", 40, 40)).toEqual(near([72, 39, 4], 3));
  state().deleteFeature("away");
  // With that last move gone, the hold of the one before counts again, at the place where the bore
  // is now.
  expect(await bearing()).toEqual(near([40, 40, 4], 3));
});

it("keeps an imported part on the floor of its hole or on the side beneath, until another place is typed", async () => {
  const { bearing, move, edit, state } = await openWithBearing(plateAt(0), ...boreAt("a", 40, 0, 3));
  // Only the sketch of the pair is needed, as it carries the floor.
  const [deeper] = boreAt("a", 40, 0, 2);
  expect(await move("in", 40, 0, 3)).toEqual(near([40, 0, 3], 3));
  expect(await edit("a-line", { ...deeper })).toEqual(near([40, 0, 2], 3));
  // A typed shift starts from where the part stands, at z 2, although the step was made with a
  // `dz` of 3. It also ends the hold: the edit after it moves the hole without the part.
  expect(await edit("in", { dy: 5 })).toEqual(near([40, 5, 2], 3));
  expect(await edit("a-line", { ...boreAt("a", 50, 0, 3)[0] })).toEqual(near([40, 5, 2], 3));

  // 2 + 8 puts it on the plate's top, so it then rises with the thickness from 10 to 14.
  expect(await move("up", -40, 25, 8)).toEqual(near([0, 30, 10], 3));
  expect(await edit("plate", plateAt(0, 14))).toEqual(near([0, 30, 14], 3));
  state().undo();
  expect(await bearing()).toEqual(near([0, 30, 10], 3));
});
