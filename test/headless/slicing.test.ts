/** An agent slices with the built program. */
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";

import { lacksJudge } from "../support/judges/judges.mjs";
import { buildHeadless, type HeadlessBuild, HeadlessClient } from "../support/program/headless-program.ts";
import { CHOICE, installOrca, PRINTER } from "../support/slicers/installed-orca.ts";

/**
 * Runs the built program against an installed slicer, from listing presets to the link that hands
 * over the sliced file. The build is made once and shared, while each test starts its own client
 * with its own installation and options. The first test follows the whole path and its failures;
 * the second shows what a client with reading rights may still ask.
 */
let build: HeadlessBuild;
beforeAll(() => {
  build = buildHeadless();
}, 120_000);
afterAll(() => build.remove());

/**
 * The variables point the program to the folders of this installation. The client is ended when
 * the test finishes, also if it fails, so no process is left running.
 */
function start({ folder, appData }: ReturnType<typeof installOrca>, options: readonly string[], orca: string) {
  const variables = { TMPDIR: folder, XDG_CONFIG_HOME: appData, VOVAROVAD_ORCA: orca };
  const client = new HeadlessClient(build.program, options, folder, variables);
  onTestFinished(async () => {
    await client.end();
  });
  return async (method: string, params: object = {}) => Object(await client.ask(method, params));
}

test.skipIf(lacksJudge("prusa-slicer"))("from the presets to the link", { timeout: 300_000 }, async () => {
  const installed = installOrca();
  installed.saveUserPreset("process", "Crashing", { inherits: CHOICE.process, stand_in: "crash" });
  const ask = start(installed, [], "");
  const { orcaPath } = installed;
  // Later parameters win over the preset choice, so a single call can swap the process or the
  // filament.
  const slice = (params = {}) => ask("slicer.slice", { ...CHOICE, orcaPath, ...params });

  expect(await ask("slicer.presets")).toMatchObject({ code: "unsupported" });
  expect(await ask("slicer.presets", { orcaPath, match: "ACME" })).toMatchObject({ printers: [{ name: PRINTER }] });
  expect(await slice()).toMatchObject({ message: "There are no bodies to slice" });
  const cylinder = (radius: number) =>
    ask("feature.create", { kind: "primitive", params: { shape: "cylinder", radius, height: 10 } });
  const bodyIds = [`body:${(await cylinder(10)).featureId}`];
  const pin = await cylinder(3);
  expect(await slice({ bodyIds: ["body:none"] })).toMatchObject({ code: "notFound" });
  // The preset makes the slicer crash, which must come back as an answer; the next request shows
  // that the program goes on working.
  expect(await slice({ bodyIds, process: "Crashing" })).toMatchObject({ code: "internal" });

  const sliced = await slice({ bodyIds, filament: "Overruled" });
  expect(sliced).toMatchObject({ line: expect.stringMatching(/^Sliced: \d+ m · 3\.9 g PETG$/u), mismatches: [] });
  // The cylinder holds π × 10² × 10 mm³ = π cm³, at 1.24 g/cm³ about 3.9 g. The pin would add 9 %,
  // so the 2 % allowed also shows that it was left out.
  expect(Math.abs(sliced.filamentGrams / (Math.PI * 1.24) - 1)).toBeLessThan(0.02);
  expect(sliced).not.toHaveProperty("errors");
  expect(await ask("printer.send", { target: "bambuConnect", sliceId: sliced.sliceId, orcaPath })).toMatchObject({
    opened: false,
    url: expect.stringContaining(encodeURIComponent(sliced.slicedPath)),
  });

  const top = { bodyId: `body:${pin.featureId}`, select: ">Z" };
  const { featureId: fillet } = await ask("feature.create", { kind: "fillet", params: { edges: [top], radius: 2 } });
  // A fillet of 2 fits a pin of radius 3 but not one of radius 1, so this edit breaks the later
  // step. Slicing and the parts list must both name that step in `errors`.
  await ask("feature.edit", { featureId: pin.featureId, params: { radius: 1 } });
  const errors = { [fillet]: expect.any(String) };
  expect([await slice(), await ask("bom.get")]).toMatchObject([{ errors }, { errors }]);
});

test("a client that may only read can't name a program or a folder", { timeout: 300_000 }, async () => {
  const installed = installOrca();
  const { orcaPath, folder } = installed;
  const ask = start(installed, ["--capabilities", "document.read"], orcaPath);
  expect(await ask("slicer.presets", { orcaPath })).toMatchObject({ code: "permissionDenied" });
  expect(await ask("slicer.presets", { profiles: [folder] })).toMatchObject({ code: "permissionDenied" });
  // Choosing a printer by name is still allowed, because the program's path comes from the
  // environment and not from the client.
  expect(await ask("slicer.presets", { printer: PRINTER })).toMatchObject({ filaments: [{ name: "Generic PETG" }] });
});
