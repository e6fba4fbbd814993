/*
 * Measures in the running desktop window how soon the findings on an enclosure appear after a key,
 * and how long the page is kept busy while a perforated plate is analysed and its orientations are
 * ranked. Both tests write a project into a fresh app home, start the program on it and let the
 * view settle before they measure. The first takes its times inside the page, so messages between
 * test and browser do not count; the second takes the longest task that was recorded. Both report
 * milliseconds against a yardstick.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { onTestFinished, test } from "vitest";

import { ENCLOSURE } from "../headless/parts/enclosure.ts";
import { modelPart } from "../headless/parts/part.ts";
import { tasksDuring } from "../support/bench/page-tasks.ts";
import { reportAgainstYardstick } from "../support/bench/yardstick.ts";
import { PERFORATED_PLATE_STEPS } from "../support/kernel/print-parts.ts";
import { buildHeadless, HeadlessClient } from "../support/program/headless-program.ts";
import { createAppHome } from "../support/program/start-app.ts";
import { agentIn } from "../support/program/window-agent.ts";

import { projectText } from "./unsaved-work.ts";

/** Until the view has drawn the model. */
const SETTLING_MS = 5000;

async function open(project: object): Promise<Page> {
  const home = createAppHome();
  // The view state opens the items panel, since the wait below looks for a body's row; a view
  // state in the given project is replaced.
  writeFileSync(join(home.folder, "part.orvk"), JSON.stringify({ ...project, viewState: { panels: { items: true } } }));
  const { page } = await home.start(["part.orvk"]);
  page.setDefaultTimeout(180_000);
  await page.locator("[data-row-key^='body:']").first().waitFor();
  await page.waitForTimeout(SETTLING_MS);
  return page;
}

/** In the page, from the next key to the findings that it leads to. */
function timeFromKeyToFindings(): { readonly time: Promise<number> } {
  let start: number | undefined;
  let isUnderWay = false;
  // Caught on the way down, so that the clock starts before handlers deeper in the page see the
  // key; `once` keeps a later key from restarting it.
  addEventListener("keydown", () => (start = performance.now()), { capture: true, once: true });
  const time = new Promise<number>((resolve) => {
    new MutationObserver(() => {
      const states = [...document.querySelectorAll("[aria-live=polite]")].map(({ textContent }) => textContent);
      const isDone = states.some((text) => text.startsWith("Up to date"));
      // Just after the key the old text may still say "Up to date", so the end counts only after a
      // change at which it did not. Up to date, then busy, then up to date resolves at the third.
      if (start !== undefined && isDone && isUnderWay) resolve(performance.now() - start);
      isUnderWay = start !== undefined && !isDone;
    }).observe(document.body, { childList: true, subtree: true, characterData: true });
  });
  // Wrapped in an object, because evaluateHandle would wait for a bare promise, and the key that
  // settles it is pressed only afterwards.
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
  const ask = await agentIn(page, "part");
  const timeOf = async (key: string): Promise<number> => {
    const watch = await page.evaluateHandle(timeFromKeyToFindings);
    await page.keyboard.press(key);
    return watch.evaluate(({ time }) => time);
  };
  const afterOpening = await timeOf("p");
  const parameters = Object(await ask("parameters.list"));
  const play = parameters.find(({ name }: { readonly name: string }) => name === "play");
  await ask("parameter.edit", { parameterId: play.id, value: 0.3 });
  // Lets the findings on the edit arrive first, so that they do not run into the time of the undo.
  await page.waitForTimeout(SETTLING_MS);
  // Both count more than the wait for findings: one the start of the mode, the other the evaluation.
  reportAgainstYardstick("findings on the enclosure when Printability is switched on", afterOpening, 700);
  reportAgainstYardstick("findings on the enclosure after an edit was undone", await timeOf("Control+z"), 700);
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
  // The durations of trace events are in microseconds: 42,000 becomes 42 ms.
  const longest = Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000));
  reportAgainstYardstick("processor time of the page's longest task during analysis and ranking", longest, 50);
});
