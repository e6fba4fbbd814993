/*
 * Checks that the direction and the rotation axis of an explode step follow its part when features
 * turn or mirror that part. Two stacked boxes are loaded with a view that lifts the upper one,
 * then features are added, undone and redone. After each change the test waits until all has
 * settled and records the step, and the whole record is compared at the end in the order of the
 * changes.
 */
import { expect, it } from "vitest";

import { EMPTY_ASSEMBLY_DOCUMENT } from "#foundation/model/assembly/assembly-document.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { everybodyReacted } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { assemblyOf, part } from "#test/support/values/assemblies.ts";
import { near } from "#test/support/values/near.ts";

import { explodeModule } from "../explode-module.ts";

import { currentExplodeViews } from "./commit-views.ts";

const state = documentStore.getState;
async function settled() {
  await everybodyReacted();
  await state().whenSettled();
}

/**
 * The base starts at 0 and is 10 high, the lid starts at 10 and is 2 high, so they touch. That
 * makes the base a neighbour that can hold the lid.
 */
const box = (id: string, offset: number, distance: number) => [
  sketchStep(`${id}-sketch`, rectangle([0, 0], 20, 10), { kind: "plane", plane: "XY", offset }),
  extrudeStep(id, `${id}-sketch`, { distance }),
];
const turn = (names: readonly string[], rx: number, pivot: readonly number[]) =>
  stepOf("transform", "x", {
    bodyId: `body:${names[0]}`,
    bodyIds: names.slice(1).map((name) => `body:${name}`),
    dx: 0,
    dy: 0,
    dz: 0,
    rx,
    ry: 0,
    rz: 0,
    pivot,
    copy: false,
  });
/**
 * Mirrored in the plane at height 5, the lid goes from 10 to 12 down to -2 to 0, below the base.
 */
const mirrorLid = stepOf("mirror", "x", {
  bodyIds: ["body:a"],
  plane: { kind: "plane", plane: "XY", offset: 5 },
  keepOriginal: false,
});

it("goes on taking the parts out the same way, seen from the model, when that is turned", async () => {
  registerDocumentModel();
  installModules([explodeModule]);
  state().attachKernel(await openModelKernel());
  const up = [0, 0, 1] as const;
  const lid = { id: "lid", name: "Lid", components: [part("a")], direction: up, distance: 9 };
  const view = { id: "v", name: "Apart", steps: [{ ...lid, rotate: { axis: up, angle: 90 } }] };
  state().loadDocument([...box("base", 0, 10), ...box("a", 10, 2)], {
    assemblyDocument: { ...EMPTY_ASSEMBLY_DOCUMENT, assembly: assemblyOf([]), explodeViews: [view] },
  });
  const folders = ["base", "a"].map((id) => ({ id, name: id, collapsed: false }));
  itemsStore.getState().setItemsMeta({ names: {}, folders, parent: { "body:body:base": "base", "body:body:a": "a" } });
  await settled();

  const ways: unknown[] = [];
  const after = async (change: () => void) => {
    change();
    await settled();
    const [step] = currentExplodeViews()[0]?.steps ?? [];
    ways.push([state().evaluation.errors, step?.direction, step?.rotate?.axis]);
  };
  await after(() => state().addFeature(turn(["base", "a"], 90, [0, 0, 0])));
  await after(() => state().undo());
  await after(() => state().redo());
  await after(() => state().undo());
  await after(() => state().addFeature(mirrorLid));
  await after(() => state().undo());
  // The pivot is the middle of the lid, so it turns on its spot while the base stays, and the step
  // must not change.
  await after(() => state().addFeature(turn(["a"], 180, [10, 5, 11])));
  // A quarter turn about X takes [0, 0, 1] to [0, -1, 0].
  const over = [{}, near([0, -1, 0]), near([0, -1, 0])];
  // The mirror points the direction down. The axis is flipped twice, by the mirror and by the
  // reversed sense of turning, and so ends up as it was.
  const below = [{}, near([0, 0, -1]), near(up)];
  const before = [{}, up, up];
  expect(ways).toEqual([over, before, over, before, below, before, before]);
});
