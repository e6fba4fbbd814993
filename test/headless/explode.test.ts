/** An agent takes an assembly apart in the built program, and hands the exploded view on. */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeAll, expect, test, vi } from "vitest";

import { read3mf } from "#foundation/formats/3mf/read-3mf.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { serializeProject } from "#foundation/model/project-file/write-project.ts";

import { enclosure, enclosureParts } from "../support/kernel/enclosure.ts";
import { headlessForTests } from "../support/program/headless-for-tests.ts";

const { folder, ask } = headlessForTests();

// Covers beforeAll as well, since opening the project counts against the hook's time and not the
// test's.
vi.setConfig({ testTimeout: 180_000, hookTimeout: 180_000 });

beforeAll(async () => {
  // The project is serialized in the test's own process, so the model is registered here first.
  // The program then opens the file by its bare name from the shared folder.
  registerDocumentModel();
  const project = { appVersion: "1", projectName: "Case", createdAt: "2026-01-01T00:00:00.000Z" };
  writeFileSync(join(folder, "case.orvk"), serializeProject({ ...project, features: enclosure(), ...enclosureParts }));
  await ask("project.open", { path: "case.orvk" });
});

test("finds how the case comes apart, proves it, and shows it in every export", async () => {
  const generated = await ask("explode.generateSteps", { name: "Assembly" });
  expect(generated).toMatchObject({ datum: "component:box", notes: [], applied: true });
  // The order is the order of leaving: the screws free the lid, and the lid frees the board. Later
  // checks count on the lid being at index 1.
  expect(generated.steps).toMatchObject([
    { name: "Screw ×4", direction: [0, 0, 1] },
    { name: "Lid", direction: [0, 0, 1] },
    { name: "Board", direction: [0, 0, 1] },
  ]);
  const checked = await ask("explode.check", { view: "Assembly" });
  expect(checked).toMatchObject({ ok: true, violations: [], complete: true });

  // A stored check finds the same, and fails once the board leaves first.
  await ask("checks.add", { kind: "explodePath", params: { view: "Assembly" } });
  const results = async () => (await ask("checks.run")).results.map(({ status }: { status: string }) => status);
  expect(await results()).toEqual(["pass"]);
  const { steps } = generated.view;
  // toReversed leaves the generated steps as they were, so their distances can still be used
  // below. The undo afterwards brings back the order that works.
  await ask("explode.views.update", { view: "Assembly", steps: steps.toReversed() });
  expect(await results()).toEqual(["fail"]);
  await ask("history.undo");

  const explode = { view: "Assembly", step: 1 };
  // An unknown joint is answered with a message instead of a rejected request, so the answer
  // itself is compared.
  expect(await ask("explode.check", { view: "Assembly", pose: { Hinge: 90 } })).toMatchObject({
    message: "Not a DOF: Hinge",
  });
  const { transforms } = await ask("explode.evaluate", explode);
  // Entry 14 of the matrix is the shift along Z, the direction in which the lid leaves. Step 1
  // thus includes the lid's whole way.
  expect(transforms["body:lid"][14]).toBe(generated.steps[1].distance);
  const { path } = await ask("export.3mf", { path: "apart.3mf", explode, bodyIds: ["body:lid"] });
  const { objects } = await read3mf(readFileSync(path), "apart.3mf", () => {});
  // Positions lie flat as x, y, z, so every third number from index 2 on is a height. The lid's
  // lowest point is at 30 when assembled, and the export adds its distance.
  const heights = [...(objects[0]?.mesh.positions ?? [])].filter((_, at) => at % 3 === 2);
  expect(Math.min(...heights)).toBeCloseTo(30 + generated.steps[1].distance, 3);
  // Up to step 1, four screws and the lid have moved, which makes 5. The board is still in its
  // place.
  expect(await ask("view.render", { explode, width: 64, height: 64 })).toMatchObject({ posed: { movedBodies: 5 } });
  expect((await ask("viewer.scene")).explode.units).toHaveLength(7);
  const animated = await ask("export.glb", { path: "apart.glb", animation: { explode: "Assembly" } });
  // The file is binary with JSON inside. Latin-1 turns each byte into one character, so the text
  // can be searched without parsing the rest.
  expect(readFileSync(animated.path, "latin1")).toContain('"animations"');
});

// Works on the case that beforeAll opened. Spreading the parts by amount is not a view, so showing
// none has to clear both: no view shown, and the amount back at 0.
test("puts the model together again when it shows no view", async () => {
  await ask("explode.auto", { amount: 0.5 });
  expect(await ask("explode.show")).toMatchObject({ view: null, movedBodies: 0 });
  expect(await ask("explode.views.list")).toMatchObject({ shown: null, autoAmount: 0 });
});
