/*
 * Records the page's tasks while it exports a large mesh and reports the longest, which is how
 * long the page could leave a user waiting. The mesh is a generated torus, dropped as an STL file
 * and exported as STL again.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "vitest";

import { reportLongestTask, tasksDuring } from "../support/bench/page-tasks.ts";
import { binaryStl, torusTriangles } from "../support/files/sample-meshes.ts";
import { dropFiles } from "../support/program/drop-files.ts";
import { createAppHome } from "../support/program/start-app.ts";

test("the page answers while it exports a mesh of 605,000 triangles", async () => {
  const home = createAppHome();
  const file = join(home.folder, "ring.stl");
  // The count in the title comes from 2 · 550² = 605,000.
  writeFileSync(file, binaryStl(torusTriangles(550)));
  const { page } = await home.start();
  await page.waitForSelector("[data-kernel-status=ready]");
  await dropFiles(page, file);
  await page.getByText(/^Imported /u).waitFor();
  await page.getByRole("menuitem", { name: "File", exact: true }).click();
  await page.getByRole("menuitem", { name: "Export Model…" }).click();
  // Import, menu and dialog are done before the recording starts, so that the tasks are those of
  // the export alone.
  home.answerDialog(join(home.folder, "copy.stl"));

  const tasks = await tasksDuring(page, async () => {
    await page.getByRole("button", { name: "Export", exact: true }).click();
    await page.getByText("STL exported.").waitFor();
  });
  reportLongestTask("exporting a mesh of 605,000 triangles", tasks);
});
