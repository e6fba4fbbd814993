/*
 * Follows one agent connection through the life of a window: it makes a project, outlives a reload
 * of the page and fails once the program has ended. The token is read early and looked for at the
 * end, when the log and the output are complete.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import type { DesktopBridge } from "#interface/host/desktop-bridge.ts";

import { createAppHome } from "../support/program/start-app.ts";
import { windowAgent } from "../support/program/window-agent.ts";

it("lets an agent work in the window, also after the page was loaded again, and keeps its token secret", async () => {
  const home = createAppHome();
  const { page, ended, output } = await home.start();
  await page.waitForSelector("[data-kernel-status=ready]");
  const ask = await windowAgent(page);
  const bridge = await page.evaluateHandle<DesktopBridge>("korvath");
  const { token } = await bridge.evaluate(({ automation }) => automation.status());
  expect(await ask("project.new", { name: "Lamp" })).toMatchObject({ projectName: "Lamp" });
  await page.waitForSelector("role=heading[level=1][name='Lamp']");

  // Put off by a timer, so that evaluate can return before the reload destroys the page it runs
  // in.
  await page.evaluate(() => setTimeout(() => location.reload()));
  await page.waitForSelector("[data-chrome=home]");
  await page.waitForSelector("[data-kernel-status=ready]");
  // The same connection answers, but the project Lamp is gone with the old page.
  expect(await ask("document.get")).toMatchObject({ projectName: "Untitled" });

  await page.click("[aria-label=Close]");
  expect(await ended).toBe(0);
  await expect(ask("document.get")).rejects.toThrow("fetch failed");
  const log = readFileSync(join(home.dataFolder, "logs", "korvath.log"), "utf8");
  expect(log + output()).not.toContain(token);
});
