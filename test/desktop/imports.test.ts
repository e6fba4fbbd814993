/*
 * Imports files into the running program and reads from the page what has become of them. Small
 * files are composed here as text or bytes and written into the app home, while a STEP assembly
 * comes from the collection of real files. The first test keeps one window for all its drops, so
 * names and history steps build up in order; the second makes a request to the worker vanish and
 * cancels the import that waits for it.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import { writeDrawingFile } from "#foundation/formats/drawings/write-drawing-file.ts";
import { readDxfBytes } from "#foundation/formats/dxf/read-dxf.ts";

import {
  binaryStl,
  boxMarkup,
  drilledPlate,
  modelMarkup,
  package3mf,
  PLATE_DXF,
  utf8,
} from "../support/files/sample-meshes.ts";
import { REAL_FILES } from "../support/judges/real-files.ts";
import { dropFiles } from "../support/program/drop-files.ts";
import { createAppHome } from "../support/program/start-app.ts";

/**
 * The object refers to material 2, which is red; the Designer entry is what the Author field must
 * show later.
 */
const KIT = modelMarkup(
  `<basematerials id="2"><base displaycolor="#f00"/></basematerials><object id="1" name="Red" pid="2">${boxMarkup(9)}</object>`,
  '<item objectid="1"/>',
  '><metadata name="Designer">Ada</metadata>',
);
const OBJ = "v 0 0 0\nv 50 0 0\nv 0 50 0\nf 1 2 3\n";
const PLY = `ply\nformat ascii 1.0\nelement vertex 3\nproperty float x\nproperty float y\nproperty float z
element face 1\nproperty list uchar int vertex_index\nend_header\n0 0 0\n50 0 0\n0 0 50\n3 0 1 2\n`;

async function openWindow() {
  const home = createAppHome();
  const { page } = await home.start();
  await page.waitForSelector("[data-kernel-status=ready]");
  return {
    page,
    file: (name: string, content: string | Uint8Array): string => {
      writeFileSync(join(home.folder, name), content);
      return join(home.folder, name);
    },
    press: (name: string) => page.getByRole("button", { name, exact: true }).click(),
    row: (name: string) => page.getByRole("treeitem", { name, exact: true }),
    // The same text may also stand in a hidden element, so only visible ones count.
    sees: (text: string | RegExp) => page.getByText(text).filter({ visible: true }).first().waitFor(),
    steps: () => page.locator(".kor-step-title").allInnerTexts(),
  };
}

it("takes every kind of file that is dropped on it", { timeout: 400_000 }, async () => {
  const { page, file, press, row, sees, steps } = await openWindow();

  // 2, 0.5 and 0.25 are read as inches: 2 × 25.4 = 50.8 mm, 0.5 × 25.4 = 12.7 mm, and the hole of
  // radius 0.25 is 12.7 mm across.
  await dropFiles(page, file("plate.stl", binaryStl(drilledPlate(2, 0.5, 0.25))));
  await sees("No unit in the file; it looks like inches.");
  await press("Rescale to millimetres");
  await sees("50.8 mm × 50.8 mm × 12.7 mm");
  await press("Convert Mesh to Solid…");
  await sees("Exact: 1 round hole (Ø 12.7 mm)");
  await press("Convert");
  await sees('Converted "plate" to a solid: 256 triangles → 7 faces, 1 round hole made exact.');

  await press("Toggle items panel");
  await dropFiles(page, file("kit.3mf", package3mf(KIT)), file("sail.obj", OBJ), file("scan.ply", PLY));
  await Promise.all(["Red", "sail", "scan"].map((name) => row(name).waitFor()));
  await press("Source and licence of Red");
  expect(await page.getByLabel("Author").inputValue()).toBe("Ada");
  await page.getByLabel("Licence", { exact: true }).fill("CC BY 4.0");
  await page.keyboard.press("Enter");
  await press("Source and licence of Red");
  await sees(/^Recognised as CC-BY-4.0.$/u);
  await press("Cancel");

  await dropFiles(page, file("plate.dxf", PLATE_DXF));
  await sees("1 polyline · 1 circle");
  await press("Import as sketch");
  await sees("Not imported: 1 × TEXT.");
  await press("OK");
  // The same drawing as DWG. Its 5 curves are the circle and four from the polyline.
  const dwg = await writeDrawingFile(readDxfBytes(utf8(PLATE_DXF)).entities, { format: "dwg" });
  await dropFiles(page, file("plate.dwg", dwg));
  await press("Import as sketch");
  await sees('5 curves and 0 points in "Sketch 2"');

  await dropFiles(page, `${REAL_FILES.importer}/cax-if/dm1-id-214.stp`);
  await sees(/Imported 7 parts into \d+ Items folder/u);
  await page.locator("[data-row-key^='folder:']").first().waitFor();
  // Nothing but the opening line of a STEP file, so there is nothing to import and no step is
  // added.
  await dropFiles(page, file("broken.step", "ISO-10303-21;"));
  await sees('Could not import "broken.step"');
  await press("OK");
  await press("Toggle history panel");
  // Only the converted plate, the two drawings and the assembly make a step; Red, sail and scan
  // come as meshes without one.
  await expect.poll(steps).toEqual(["Mesh to Solid 1", "Sketch 1", "Sketch 2", "Import 1"]);
});

it("stops a worker that doesn't answer, and imports the chosen file afterwards", { timeout: 200_000 }, async () => {
  const { page, file, press, row, sees } = await openWindow();
  const path = file("sail.obj", OBJ);
  await page.evaluate(() => {
    // Only the first request for a mesh is lost, so that Cancel can't come too late.
    const post: unknown = Reflect.get(Worker.prototype, "postMessage");
    // Swallows the first mesh request and in the same moment puts the native method back, so that
    // later requests get through.
    Worker.prototype.postMessage = function (...request: [message: { readonly type?: string }]) {
      if (request[0].type === "mesh") Reflect.set(Worker.prototype, "postMessage", post);
      else if (typeof post === "function") post.apply(this, request);
    };
  });
  await dropFiles(page, file("lost.obj", OBJ), file("next.obj", OBJ));
  await page.getByRole("progressbar", { name: "Reading the file" }).waitFor();
  // The text of a built-in function contains "native", so this holds as soon as the request is
  // lost.
  await page.waitForFunction(() =>
    Function.prototype.toString.call(Reflect.get(Worker.prototype, "postMessage")).includes("native"),
  );
  await press("Toggle items panel");
  await press("Cancel");
  await sees("Import cancelled; the document is unchanged.");

  // Waited for before the click, or the event could pass unnoticed.
  const picker = page.waitForEvent("filechooser");
  await page.getByText("File", { exact: true }).click();
  await page.getByRole("menuitem", { name: "Import…", exact: true }).click();
  await (await picker).setFiles(path);
  await row("sail").waitFor();
  // Cancel has dropped next.obj too, not just the file that was being read.
  expect(await page.getByRole("treeitem").count()).toBe(1);
});
