/*
 * Measures how long the page's script is busy with one click or key while a large project is open.
 * The project is written to a file before the start and opened from the command line; timing
 * begins once its last body is listed. Each kind of input is then timed inside the page and its
 * median is reported against the length of a frame.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "vitest";

import { reportAgainstYardstick } from "../support/bench/yardstick.ts";
import { extrudeStep, rectangle, sketchStep } from "../support/kernel/solid-steps.ts";
import { createAppHome } from "../support/program/start-app.ts";

import { projectText } from "./unsaved-work.ts";

const FRAME_MS = 16;

/** 300 sketches, of which 200 have become bodies. */
const STEPS = Array.from({ length: 300 }, (_, n) => {
  // A grid of 20 columns, 10 apart, with squares of 8, so that no two touch: n = 45 lies at (50,
  // 20).
  const sketch = sketchStep(`s${n}`, rectangle([(n % 20) * 10, Math.floor(n / 20) * 10], 8, 8));
  return n < 200 ? [sketch, extrudeStep(`e${n}`, sketch.id)] : [sketch];
}).flat();

/** In the page: the median time of script for a click on a row or a key in a field. React renders in a microtask. */
async function timeInput(selector: string): Promise<number> {
  const targets = document.querySelectorAll<HTMLElement>(selector);
  const times: number[] = [];
  for (let run = 0; run < 15; run += 1) {
    // Steps of 13 spread the runs over the list: with 200 rows they end at 14 × 13 = 182, so no
    // row comes twice.
    const target = targets[(run * 13) % targets.length];
    if (!target) throw new Error(`Nothing is ${selector}`);
    await new Promise((resolve) => setTimeout(resolve, 50));
    const startedAt = performance.now();
    if (target instanceof HTMLInputElement) {
      // This changes the text without the value setter that React watches, so React takes the
      // event below for a real change.
      target.setRangeText("1");
      target.dispatchEvent(new Event("input", { bubbles: true }));
    } else target.click();
    await Promise.resolve();
    times.push(performance.now() - startedAt);
  }
  // Of 15 sorted times, index 7 is the middle one, so a few slow runs don't count.
  return times.toSorted((a, b) => a - b)[7] ?? Infinity;
}

test("the panels of a project with 500 steps and 200 bodies", async () => {
  const home = createAppHome();
  const project = { features: STEPS, viewState: { panels: { items: true, history: true } } };
  writeFileSync(join(home.folder, "large.orvk"), JSON.stringify({ ...JSON.parse(projectText("Large")), ...project }));
  const { page } = await home.start(["large.orvk"]);
  await page.locator("[data-row-key^='body:']").nth(199).waitFor({ timeout: 90_000 });
  for (const [what, selector] of [
    ["select a body in Items", "[data-row-key^='body:']"],
    ["select and open a step", ".kor-step-title[data-row-key^='e']"],
    ["a key in a step's field", ".kor-step input"],
  ] as const) {
    reportAgainstYardstick(what, await page.evaluate(timeInput, selector), FRAME_MS);
  }
  await page.keyboard.press("Control+F");
  reportAgainstYardstick("a key in the search", await page.evaluate(timeInput, ".kor-search input"), FRAME_MS);
});
