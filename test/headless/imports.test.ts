/** An agent brings every kind of file into the built program. */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";

import { greyPng } from "../support/files/grey-png.ts";
import {
  binaryStl,
  boxMarkup,
  boxTriangles,
  drilledPlate,
  modelMarkup,
  package3mf,
  PLATE_DXF,
} from "../support/files/sample-meshes.ts";
import { REAL_FILES } from "../support/judges/real-files.ts";
import { headlessForTests } from "../support/program/headless-for-tests.ts";

const { folder, ask } = headlessForTests();

vi.setConfig({ testTimeout: 120_000, hookTimeout: 120_000 });

/**
 * Gives the contents inside the request, as base64, in place of a path that the program would read
 * itself.
 */
const sent = (fileName: string, content: Uint8Array | string) => ({
  fileName,
  data: Buffer.from(content).toString("base64"),
});

// A fresh project restarts the numbering of names and empties the provenance list, on both of
// which the expectations below rely.
beforeEach(() => ask("project.new"));

test("imports an assembly as its parts or as one body, and an IGES file", async () => {
  const path = `${REAL_FILES.importer}/cax-if/as1-tu-203.stp`;
  const { parts, featureId } = await ask("import.step", { path, provenance: { license: "CC BY 4.0" } });
  expect(parts).toHaveLength(18);
  // A path longer than one entry shows that parts inside subassemblies keep the levels above them.
  // With the structure "single" the whole file becomes one part, whose path is empty.
  expect(Math.max(...parts.map(({ itemPath }: { itemPath: string[] }) => itemPath.length))).toBeGreaterThan(1);
  expect((await ask("import.step", { path, structure: "single" })).parts).toMatchObject([{ itemPath: [] }]);
  const iges = await ask("import.iges", { path: `${REAL_FILES.importer}/cube-10x10mm/Cube 10x10.igs` });
  // The two STEP imports before it took the numbers 1 and 2.
  expect(iges).toMatchObject({ name: "Import 3", format: "iges", parts: [{ name: "Solid1" }] });
  expect(await ask("import.step", sent("bad.step", "ISO-10303-21;"))).toMatchObject({ code: "featureFailed" });

  // Of the three imports that succeeded, the first alone was given a provenance, and its licence
  // is one that asks for attribution. Setting null afterwards removes the record altogether,
  // whereas an empty object is refused, as the drawing test shows.
  expect((await ask("provenance.list")).records).toMatchObject([{ featureId, attribution: true }]);
  expect(await ask("provenance.set", { featureId, provenance: null })).toMatchObject({
    provenance: null,
    committed: true,
  });
  expect(await ask("provenance.list")).toEqual({ records: [] });
});

test("turns an STL in inches into a solid that can be filleted", async () => {
  const file = sent("plate.stl", binaryStl(drilledPlate(2, 0.5, 0.25)));
  // Without a unit the answer merely hints at inches. The scale of 25.4 is applied once the caller
  // names the unit, as the next call does.
  expect((await ask("import.mesh", file)).unitHint).toEqual({ hint: "in", scaleToMm: 25.4 });
  const { meshes, ...rest } = await ask("import.mesh", { ...file, unit: "in" });
  expect(rest).toEqual({ format: "stl", declaredUnit: null, unitScale: 25.4, warnings: [] });
  const meshId = meshes[0].bodyId;
  await ask("provenance.set", { meshId, provenance: { author: "Ada" } });

  const { bodyId, summary } = await ask("mesh.toSolid", { meshId });
  // The seven faces are the six sides of the plate and one true cylinder, which replaces the many
  // flat strips of the hole.
  expect(summary).toBe("256 triangles → 7 faces, 1 round hole made exact");
  const { bodies } = await ask("feature.create", {
    kind: "fillet",
    params: { edges: [{ bodyId, select: "|Z and %LINE" }], radius: 3 },
  });
  // In millimetres the plate is 50.8 square and 12.7 thick, with a hole of radius 6.35. Rounding
  // four corners by 3 takes (4 − π) · 3², about 7.73 mm², off the area. That leaves 2446.24 mm²
  // and so about 31067 mm³.
  const volume = 12.7 * (50.8 ** 2 - Math.PI * 6.35 ** 2 - (4 - Math.PI) * 9);
  expect(bodies).toContainEqual(expect.objectContaining({ id: bodyId, volume: expect.closeTo(volume, 1) }));
  // The solid has inherited the author from its mesh, though provenance was set for the mesh
  // alone.
  const records = [meshId, bodyId].map((id) => ({ bodyIds: [id], provenance: { author: "Ada" }, attribution: false }));
  expect((await ask("provenance.list")).records).toMatchObject(records);
});

test("shows a mesh again when its conversion into a solid is undone", async () => {
  const [{ bodyId: meshId }] = (await ask("import.mesh", sent("box.stl", binaryStl(boxTriangles(9))))).meshes;
  // The export serves as a question here: the bodies it reports are the ones visible at that
  // moment, meshes included.
  const shown = async () => (await ask("export.stl", { includeMeshes: true, visibleOnly: true })).bodyIds;
  const { bodyId } = await ask("mesh.toSolid", { meshId });
  expect(await shown()).toEqual([bodyId]);
  await ask("history.undo");
  // Undoing has to do two things at once, take the solid away and show the mesh that the
  // conversion had hidden.
  expect(await shown()).toEqual([meshId]);
  await ask("history.redo");
  expect(await shown()).toEqual([bodyId]);
});

test("believes the unit of a 3MF, and says why it refuses a mesh", async () => {
  const red = `<basematerials id="2"><base displaycolor="#f00"/></basematerials><object id="1" pid="2">${boxMarkup(2)}</object>`;
  const file = sent("red.3mf", package3mf(modelMarkup(red, '<item objectid="1"/>')));
  // The corner stays at 2 although the request says metres, because the unit in a 3MF goes before
  // the one in the call. The short colour #f00 comes back as #FF0000.
  expect((await ask("import.mesh", { ...file, unit: "m" })).meshes).toMatchObject([
    { color: "#FF0000", max: [2, 2, 2] },
  ]);
  // The face refers to vertices that the file never defines.
  expect(await ask("import.mesh", sent("a.obj", "f 1 2 3"))).toMatchObject({ code: "invalidParams" });
  // Keeping ten triangles leaves the box open. With repair switched off nothing may close it, so
  // it can't become a solid.
  const [{ meshId }] = (await ask("import.mesh", sent("cup.stl", binaryStl(boxTriangles(9).slice(0, 10))))).meshes;
  expect(await ask("mesh.toSolid", { meshId, repair: false })).toMatchObject({ code: "unsupported" });
  expect(await ask("mesh.toSolid", { meshId: "none" })).toMatchObject({ code: "notFound" });
});

test("imports a drawing onto a plane, and as a DWG of any name onto a face", async () => {
  const { featureId, ...answer } = await ask("import.dxf", {
    ...sent("plate.dxf", PLATE_DXF),
    plane: "XZ",
    unitScale: 2,
  });
  expect(answer).toMatchObject({ curves: 5, regions: 2, skipped: { TEXT: 1 }, units: { source: "override" } });
  expect(await ask("provenance.set", { featureId, provenance: {} })).toMatchObject({ code: "invalidParams" });
  const { bodies } = await ask("feature.create", {
    kind: "extrude",
    params: { profile: { kind: "sketch", featureId }, distance: 3 },
  });
  // The scale of 2 has turned a drawing of 40 by 30 into 80 by 60. On the XZ plane the extrusion
  // runs along Y, which is why its 3 mm stand in the middle.
  expect(bodies).toMatchObject([{ bbox: { size: [80, 3, 60] } }]);

  const { data } = await ask("export.drawing", { sketchId: featureId, format: "dwg" });
  const face = { bodyId: bodies[0].id, select: ">Z" };
  // The name ends in .bak, so the DWG has to be recognised by its contents. The same five curves
  // and two regions show that nothing was lost on the way out and back.
  expect(await ask("import.dxf", { data, fileName: "plate.bak", face })).toMatchObject({ curves: 5, regions: 2 });
});

test("imports a height map", async () => {
  // Of the four pixels just the one at x = 1, y = 0 is white. The file lies in the program's
  // folder, so the request can name it without a directory.
  writeFileSync(
    join(folder, "hill.png"),
    greyPng(2, 2, (x, y) => (x > y ? 255 : 0)),
  );
  const relief = await ask("import.heightmap", { path: "hill.png", widthMm: 50, reliefDepthMm: 6 });
  expect(relief).toMatchObject({ name: "hill", triangles: 14, max: [50, 50, 10], bitDepth: 8 });
  // The name promises a PNG, but the bytes aren't one.
  expect(await ask("import.heightmap", { ...sent("a.png", "GIF"), widthMm: 1 })).toMatchObject({
    code: "invalidParams",
  });
});
