import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { onTestFinished, test } from "vitest";

import { tasksDuring } from "#test/support/bench/page-tasks.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { PERFORATED_PLATE_STEPS } from "#test/support/kernel/print-parts.ts";
import { buildHeadless, HeadlessClient } from "#test/support/program/headless-program.ts";
import { createAppHome } from "#test/support/program/start-app.ts";

import { ENCLOSURE } from "../headless/parts/enclosure.ts";
import { modelPart } from "../headless/parts/part.ts";

import { projectText } from "./unsaved-work.ts";

/** Until the view has drawn the model. */
const SETTLING_MS = 5000;

async function open(project: object): Promise<Page> {
  const home = createAppHome();
  writeFileSync(join(home.folder, "part.orvk"), JSON.stringify({ ...project, viewState: { panels: { items: true } } }));
  const { page } = await home.start(["part.orvk"]);
  page.setDefaultTimeout(180_000);
  await page.locator("[data-row-key^='body:']").first().waitFor();
  await page.waitForTimeout(SETTLING_MS);
  return page;
}

/** In the page. The key starts the same wait as a new evaluation, and the worker besides. */
function timeFromKeyToFindings(): { readonly time: Promise<number> } {
  let start = 0;
  addEventListener("keydown", () => (start = performance.now()), { capture: true, once: true });
  const time = new Promise<number>((resolve) => {
    new MutationObserver(() => {
      if (document.querySelector("[aria-label=Summary]")) resolve(performance.now() - start);
    }).observe(document.body, { childList: true, subtree: true });
  });
  return { time };
}

test("the findings on an enclosure come soon", { timeout: 300_000 }, async () => {
  const build = buildHeadless();
  onTestFinished(build.remove);
  const client = new HeadlessClient(build.program);
  await modelPart(client, ENCLOSURE);
  const { text } = Object(await client.ask("project.save", {}));
  await client.end();

  const page = await open(JSON.parse(text));
  const watch = await page.evaluateHandle(timeFromKeyToFindings);
  await page.keyboard.press("p");
  reportAgainstYardstick("findings on the enclosure", await watch.evaluate(({ time }) => time), 700);
});

test("the page stays free while a plate with 400 holes is analysed and ranked", { timeout: 300_000 }, async () => {
  const page = await open({ ...JSON.parse(projectText("Plate")), features: PERFORATED_PLATE_STEPS });
  await page.locator("[data-row-key^='body:']").click();
  await page.waitForTimeout(SETTLING_MS);
  const tasks = await tasksDuring(page, async () => {
    await page.keyboard.press("p");
    await page.locator("[aria-label=Summary]").waitFor();
    await page.getByText("Auto Orient", { exact: true }).click();
    await page.locator("[aria-label='Orientation candidates']").waitFor();
    await page.waitForTimeout(SETTLING_MS);
  });
  const longest = Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000));
  reportAgainstYardstick("processor time of the page's longest task during analysis and ranking", longest, 50);
});
