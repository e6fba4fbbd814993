/*
 * Measures how long the page is kept busy while files of four kinds are imported. Each run starts
 * the program afresh, imports a small mesh to get one-time work out of the way, and only then
 * records the page's tasks, from the drop of the file until some seconds after the result is
 * announced. The longest of those tasks is reported.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "vitest";

import { writeDxf } from "#foundation/formats/dxf/write-dxf.ts";

import { reportLongestTask, tasksDuring } from "../support/bench/page-tasks.ts";
import { perforatedSheet } from "../support/files/perforated-sheet.ts";
import { binaryStl, torusTriangles } from "../support/files/sample-meshes.ts";
import { REAL_FILES } from "../support/judges/real-files.ts";
import { dropFiles } from "../support/program/drop-files.ts";
import { createAppHome } from "../support/program/start-app.ts";

/** Until the view has drawn what came, and its recovery copy is begun. */
const AFTERMATH_MS = 3000;

/**
 * Each group is one triangle, at x = n. Negative indices count back from the latest vertex, so -1
 * to -3 are the three just written.
 */
const groups = (count: number): string =>
  Array.from({ length: count }, (_, n) => `v ${n} 0 0\nv ${n} 9 0\nv ${n} 0 9\ng g${n}\nf -1 -2 -3\n`).join("");

test.for([
  { what: "an STL of 605,000 triangles", name: "ring.stl", content: () => binaryStl(torusTriangles(550)) },
  { what: "an OBJ of 1,000 groups", name: "groups.obj", content: () => groups(1000) },
  { what: "a STEP assembly", name: `${REAL_FILES.importer}/cax-if/as1-tu-203.stp`, content: null },
  { what: "a DXF of 6,254 curves", name: "sheet.dxf", content: () => writeDxf(perforatedSheet(50, 25), "R2000", 4) },
])("the page answers while it imports $what", async ({ what, name, content }) => {
  const home = createAppHome();
  const path = content ? join(home.folder, name) : name;
  // Without content, the name is already the path of a file.
  if (content) writeFileSync(path, content());
  const { page } = await home.start();
  await page.waitForSelector("[data-kernel-status=ready]");
  // The first thing in the view makes it compile its programs.
  writeFileSync(join(home.folder, "first.obj"), groups(30).replaceAll(/^g.*$/gmu, ""));
  await dropFiles(page, join(home.folder, "first.obj"));
  await page.getByRole("button", { name: "Dismiss" }).click();
  await page.waitForTimeout(AFTERMATH_MS);

  const tasks = await tasksDuring(page, async () => {
    await dropFiles(page, path);
    // A DXF asks first; the other kinds are imported without a question.
    if (name.endsWith(".dxf")) await page.getByRole("button", { name: "Import as sketch" }).click();
    await page.getByText(/^Imported |curves and/u).waitFor();
    await page.waitForTimeout(AFTERMATH_MS);
  });
  reportLongestTask(`importing ${what}`, tasks);
});
