/** An agent rebuilds a downloaded mesh as a body, and holds the one against the other. */
import { beforeEach, expect, test, vi } from "vitest";

import { binaryStl, drilledPlate } from "../support/files/sample-meshes.ts";
import { headlessForTests } from "../support/program/headless-for-tests.ts";

import { Modeller, XY } from "./parts/part.ts";

const { client, ask } = headlessForTests();
const part = new Modeller(client);

vi.setConfig({ testTimeout: 120_000, hookTimeout: 120_000 });

let ids: { readonly bodyId: string; readonly meshId: string };

/**
 * The check runs again in the background after a change, so its result is polled until it matches.
 * The limit of 100 000 ms stays below the test's 120 000, so a wait that fails reports the last
 * mismatch and not a bare timeout.
 */
const backgroundRunComesTo = (result: object) =>
  vi.waitFor(async () => expect((await ask("checks.list")).checks[0].lastResult).toMatchObject(result), 100_000);

// A new project for each test keeps `checks[0]` and `ids` to what that test made. The body is a
// solid plate, whereas the mesh of the same size has a hole.
beforeEach(async () => {
  await ask("project.new");
  const data = Buffer.from(binaryStl(drilledPlate(200, 2, 0.5))).toString("base64");
  const { meshes } = await ask("import.mesh", { fileName: "plate.stl", data });
  const profile = await part.sketch("Outline", XY, { kind: "rectangle", x: -100, y: -100, width: 200, height: 200 });
  const { bodyId } = await part.step("extrude", "Plate", { profile, distance: 2 });
  ids = { bodyId, meshId: meshes[0].bodyId };
});

test("the stored check fails until a forgotten hole of 1 mm is there", async () => {
  const { result } = await ask("checks.add", { kind: "meshDeviation", params: { ...ids, max: 0.2 } });
  expect(result).toMatchObject({
    status: "fail",
    message: expect.stringMatching(/^Off by up to 1 mm \(score 100\) — allowed 0.2 mm$/u),
  });
  // The worst point is on the wall of the hole, 0.5 from the axis. Halfway through a plate 2 thick
  // it is 1 mm from either face of the solid body, which gives the 1 mm in the message.
  const [x, y] = result.locations[0].point;
  expect(Math.hypot(x, y)).toBeCloseTo(0.5, 1);
  await backgroundRunComesTo({ status: "fail" });

  const profile = await part.sketch("Bore", XY, { kind: "circle", cx: 0, cy: 0, radius: 0.5 });
  // A function, as the cut is made twice: first in a transaction that gets cancelled, then for
  // good. Its profile is sketched before the transaction and so outlives the cancel.
  const drill = () =>
    part.step("extrude", "Drill", { profile, distance: 2, operation: "cut", targetBodyId: ids.bodyId });
  await part.ask("transaction.begin", {});
  await drill();
  expect(await ask("checks.run", { scope: "staged" })).toMatchObject({ passed: true });
  expect(await ask("measure.compareMesh", { ...ids, scope: "staged" })).toMatchObject({ pass: true, score: 100 });
  expect(await ask("measure.compareMesh", { ...ids, scope: "committed" })).toMatchObject({ pass: false });
  await part.ask("transaction.cancel", {});
  expect(await ask("checks.run")).toMatchObject({ passed: false });
  await drill();
  await backgroundRunComesTo({ status: "pass" });
});

test("measure.compareMesh answers rounded numbers, and refuses what is no body or no mesh", async () => {
  // No tolerance is sent, so 0.2 is the default. The volume is that of the undrilled plate, 200 ×
  // 200 × 2 = 80 000.
  expect(await ask("measure.compareMesh", { ...ids, samples: 100, resolution: "current" })).toMatchObject({
    meshId: ids.meshId.replace("mesh:", ""),
    tolerance: 0.2,
    hausdorff: 1,
    meshToBody: { maxSigned: 1, samples: 100 },
    bodyVolume: 80_000,
    unit: "mm",
  });
  expect(await ask("measure.compareMesh", { ...ids, scanMode: true, tolerance: 1.1 })).toMatchObject({
    pass: true,
    coverage: 1,
    iou: null,
  });
  // Each entry overrides one id of a valid request. The last names something that exists but is a
  // mesh, hence a different code.
  const wrong = [{ meshId: "gone" }, { bodyId: "body:gone" }, { bodyId: ids.meshId }];
  const refusals = await Promise.all(wrong.map((change) => ask("measure.compareMesh", { ...ids, ...change })));
  expect(refusals.map(({ code }) => code)).toEqual(["notFound", "notFound", "invalidParams"]);
});

test("a ball is closed, though its mesh has collapsed triangles at the poles", async () => {
  const { bodyId } = await part.step("primitive", "Ball", { shape: "sphere", radius: 10 });
  expect(await ask("measure.compareMesh", { ...ids, bodyId, samples: 100 })).toMatchObject({ bodyClosed: true });
});
