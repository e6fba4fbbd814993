// oxlint-disable no-await-in-loop -- one request after the other, as an agent would
/** Every way out of the built program that has no window. */
import { readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { beforeAll, expect, test } from "vitest";

import { readDwgDrawing } from "#foundation/formats/dwg/read-dwg.ts";
import { readDxfBytes } from "#foundation/formats/dxf/read-dxf.ts";

import { headlessForTests } from "../support/program/headless-for-tests.ts";

const { folder, ask } = headlessForTests();

beforeAll(async () => {
  await ask("project.open", { path: resolve("examples/gearbox-cover.orvk") });
});

/**
 * The keys are also the expected list of formats: `toMatchObject` compares arrays by length and
 * position, so their order here must be that of `interop.formats`. Where a pattern holds a unit,
 * it is the inch that the test asks for, such as 0.0254 metres for USDZ.
 */
const SIGNS = {
  step: /^ISO-10303-21/u,
  iges: /^.{72}S/u,
  stl: /^[^]{1000}/u,
  "3mf": /<model unit="inch"/u,
  obj: /Units: inches/u,
  glb: /^glTF/u,
  usdz: /metersPerUnit = 0.0254/u,
  dxf: /\$INSUNITS\s+70\s+1\s/u,
  dwg: /^AC1032/u,
  svg: /width="[\d.]+in"/u,
  pdf: /^%PDF/u,
};

test("writes every format that it lists", async () => {
  const formats = await ask("interop.formats");
  expect(formats.export).toMatchObject(Object.keys(SIGNS).map((format) => ({ format, available: true })));
  const [{ featureId: sketchId }] = await ask("sketches.list");
  for (const [format, sign] of Object.entries(SIGNS)) {
    // The four drawing formats share one method, which needs a sketch. Each of the others has a
    // method of its own.
    const isDrawing = ["dxf", "dwg", "svg", "pdf"].includes(format);
    const params = { path: `out.${format}`, unit: "in", ...(isDrawing && { sketchId }) };
    const { path } = await ask(isDrawing ? "export.drawing" : `export.${format}`, params);
    // Latin-1 turns each byte into one character, so text patterns can be matched against binary
    // files too.
    expect(readFileSync(path, "latin1")).toMatch(sign);
  }
  const { entities } = await readDwgDrawing(readFileSync(join(folder, "out.dwg")));
  expect(entities).toHaveLength(readDxfBytes(readFileSync(join(folder, "out.dxf"))).entities.length);
});

test("draws a face, and says what it can't draw or arrange", async () => {
  await ask("feature.create", { kind: "primitive", params: { shape: "cylinder", radius: 4, height: 3 } });
  const bodyId = (await ask("bodies.list")).at(-1).id;
  // Without a path the file comes back as base64 in `data`. The radius of 4 mm reads 0.4 because
  // the unit is cm.
  const { data, ...answer } = await ask("export.dxf", { face: { bodyId, select: ">Z" }, version: "R12", unit: "cm" });
  expect(answer).toMatchObject({ mediaType: "image/vnd.dxf", entities: 1, version: "R12", unit: "cm" });
  expect(readDxfBytes(Buffer.from(data, "base64")).entities).toMatchObject([{ kind: "circle", radius: 0.4 }]);

  // The hole reaches from 2.5 to 3.5 along u, inside the radius of 4. Once the radius is 2 its
  // centre at 3 is off the face, yet the export still answers with the outline and reports the
  // hole under its feature id.
  const hole = { face: { bodyId, select: ">Z" }, placements: [{ kind: "point", u: 3, v: 0 }], diameter: 1 };
  const { featureId } = await ask("feature.create", { kind: "hole", params: hole });
  await ask("feature.edit", { featureId: bodyId.replace("body:", ""), params: { radius: 2 } });
  expect(await ask("export.dxf", { face: { bodyId, select: ">Z" } })).toMatchObject({
    entities: 1,
    errors: { [featureId]: "The hole lies outside the face" },
  });

  const side = { bodyId, select: "%CYLINDER" };
  // Two of these requests give both of two alternatives, a sketch with a face and an explode with
  // a study. The refusals without a message check the code alone.
  const refusals = [
    ["export.dxf", { face: side }, "invalidParams: Only planar faces"],
    ["export.drawing", { sketchId: "none" }, 'notFound: No sketch "none"'],
    ["export.drawing", { sketchId: "none", face: side }, "invalidParams"],
    ["export.glb", { animation: { explode: "a", study: "b" } }, "invalidParams: animation needs either"],
    ["export.glb", { animation: { study: "b" } }, 'invalidParams: No motion study "b"'],
    ["export.3mf", { explode: { view: "a" } }, "invalidParams"],
  ] as const;
  for (const [method, params, refusal] of refusals) {
    const { code, message } = await ask(method, params);
    expect(`${code}: ${message}`).toContain(refusal);
  }
});
