import { readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import type { DesktopBridge } from "#interface/host/desktop-bridge.ts";
import { createAppHome } from "#test/support/program/start-app.ts";

it("lets an agent work in the window, also after the page was loaded again, and keeps its token secret", async () => {
  const home = createAppHome();
  const { page, ended, output } = await home.start();
  await page.waitForSelector("[data-kernel-status=ready]");
  const bridge = await page.evaluateHandle<DesktopBridge>("korvath");
  const { url, token } = await bridge.evaluate(({ automation }) => automation.setEnabled(true));
  const ask = async (method: string, params: object = {}): Promise<unknown> => {
    const body = JSON.stringify({ jsonrpc: "2.0", id: 1, method, params });
    const response = await fetch(url ?? "", { method: "POST", headers: { Authorization: `Bearer ${token}` }, body });
    return response.json();
  };
  expect(await ask("project.new", { name: "Lamp" })).toMatchObject({ result: { projectName: "Lamp" } });
  await page.waitForSelector("role=heading[level=1][name='Lamp']");

  await page.evaluate(() => setTimeout(() => location.reload()));
  await page.waitForSelector("[data-chrome=home]");
  await page.waitForSelector("[data-kernel-status=ready]");
  expect(await ask("document.get")).toMatchObject({ result: { projectName: "Untitled" } });

  await page.click("[aria-label=Close]");
  expect(await ended).toBe(0);
  await expect(ask("document.get")).rejects.toThrow("fetch failed");
  const log = readFileSync(join(home.dataFolder, "logs", "korvath.log"), "utf8");
  expect(log + output()).not.toContain(token);
});
