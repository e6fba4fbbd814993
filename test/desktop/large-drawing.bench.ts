/*
 * Writes a large perforated sheet as a DXF file, drops it on the running program and imports it as
 * a sketch. Two stretches of work are then watched, the opening of that sketch and a round of
 * edits in it, and the tasks gathered in each are handed on for a report. Loading and zooming stay
 * outside both stretches, so they do not count.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "vitest";

import { writeDxf } from "#foundation/formats/dxf/write-dxf.ts";

import { reportLongestTask, tasksDuring } from "../support/bench/page-tasks.ts";
import { perforatedSheet } from "../support/files/perforated-sheet.ts";
import { dropFiles } from "../support/program/drop-files.ts";
import { sketcher } from "../support/program/sketcher.ts";
import { createAppHome } from "../support/program/start-app.ts";

test("the page answers while a drawing of 6,254 curves is edited", { timeout: 400_000 }, async () => {
  const home = createAppHome();
  const file = join(home.folder, "sheet.dxf");
  writeFileSync(file, writeDxf(perforatedSheet(50, 25), "R2000", 4));
  const { page } = await home.start();
  await page.waitForSelector("[data-kernel-status=ready]");
  await dropFiles(page, file);
  await page.getByRole("button", { name: "Import as sketch" }).click();
  await page.getByText(/curves and/u).waitFor();
  await page.getByRole("button", { name: "Toggle history panel" }).click();

  const sketch = sketcher(page);
  const freedom = (degrees: number) => page.getByText(`${degrees} degrees of freedom`).waitFor();
  const opening = await tasksDuring(page, async () => {
    await page.locator(".kor-step-title").dblclick();
    // The stretch ends only when the solved sketch shows its count, not when the double click
    // returns.
    await freedom(13_758);
  });
  reportLongestTask("it opens", opening);

  await page.mouse.move(...(await sketch.placeOf([252, 242])));
  for (let turn = 0; turn < 12; turn++) await page.mouse.wheel(0, -200);
  const editing = await tasksDuring(page, async () => {
    await sketch.tool("l");
    await sketch.click([251, 241], [259, 251]);
    await sketch.press("Escape");
    // Two free end points of two degrees each: 13,758 + 4 = 13,762. An end caught by existing
    // geometry would give less.
    await freedom(13_762);
    await sketch.tool("t");
    await sketch.click([255, 242]);
    await sketch.press("Escape");
    await sketch.drag([262, 242], [263, 243]);
    await sketch.finish();
  });
  reportLongestTask("a line is drawn, another trimmed and a point dragged", editing);
});
