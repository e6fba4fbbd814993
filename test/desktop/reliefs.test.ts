import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";

import type { DesktopBridge } from "#interface/host/desktop-bridge.ts";
import { lacksJudge } from "#test/support/judges/judges.mjs";
import { makeMedallion } from "#test/support/program/medallion.ts";
import { createAppHome } from "#test/support/program/start-app.ts";

import { projectText } from "./unsaved-work.ts";

async function agentIn(page: Page) {
  await page.waitForSelector("[data-kernel-status=ready]");
  await page.waitForSelector("role=heading[level=1][name='Medallion']");
  const bridge = await page.evaluateHandle<DesktopBridge>("korvath");
  const { url, token } = await bridge.evaluate(({ automation }) => automation.setEnabled(true));
  return async (method: string, params: object = {}): Promise<unknown> => {
    const body = JSON.stringify({ jsonrpc: "2.0", id: 1, method, params });
    const response = await fetch(url ?? "", { method: "POST", headers: { Authorization: `Bearer ${token}` }, body });
    const { result, error } = Object(await response.json());
    return error ? error.data : result;
  };
}

it.skipIf(lacksJudge("admesh", "prusa-slicer"))(
  "an agent carves a medallion, which opens again unchanged",
  { timeout: 300_000 },
  async () => {
    const home = createAppHome();
    const file = join(home.folder, "medallion.orvk");
    writeFileSync(file, projectText("Medallion"));
    const first = await home.start([file]);
    const ask = await agentIn(first.page);
    await makeMedallion(ask);
    expect(first.page.workers().filter((worker) => worker.url().includes("relief.worker"))).toHaveLength(1);
    const reliefs = await ask("relief.list");
    await first.page.click("[aria-label=Close]");
    await first.page.click("button:text-is('Save')");
    expect(await first.ended).toBe(0);

    const { page } = await home.start([file]);
    const askAgain = await agentIn(page);
    expect(await askAgain("relief.list")).toEqual(reliefs);
    await page.getByText("Rosette").waitFor();
    // Agents may not discard unsaved changes.
    const text = Object(await askAgain("project.save")).text;
    expect(await askAgain("project.open", { text })).toMatchObject({ projectName: "Medallion" });
    await askAgain("relief.delete", { reliefId: "relief-1" });
    expect(await askAgain("project.new")).toMatchObject({ code: "confirmationRequired" });
  },
);
