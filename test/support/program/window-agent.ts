import type { Page } from "playwright-core";

import type { DesktopBridge } from "#interface/host/desktop-bridge.ts";

/** An outside agent for the window, whatever that shows. It answers the result, or what it is told instead. */
export async function windowAgent(page: Page) {
  const bridge = await page.evaluateHandle<DesktopBridge>("korvath");
  const { url, token } = await bridge.evaluate(({ automation }) => automation.setEnabled(true));
  return async (method: string, params: object = {}): Promise<unknown> => {
    const body = JSON.stringify({ jsonrpc: "2.0", id: 1, method, params });
    const response = await fetch(url ?? "", { method: "POST", headers: { Authorization: `Bearer ${token}` }, body });
    const { result, error } = Object(await response.json());
    return error ? error.data : result;
  };
}

/** One that waits until the window shows the project. */
export async function agentIn(page: Page, projectName: string) {
  await page.waitForSelector("[data-kernel-status=ready]");
  await page.waitForSelector(`role=heading[level=1][name='${projectName}']`);
  return windowAgent(page);
}
