import type { Page } from "playwright-core";

/** Drags files from outside over the middle of the window, and lets go, as the system tells the browser of it. */
export async function dropFiles(page: Page, ...files: string[]): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  const drag = { x: 400, y: 300, data: { items: [], files, dragOperationsMask: 1 } };
  await browser.send("Input.dispatchDragEvent", { type: "dragEnter", ...drag });
  await browser.send("Input.dispatchDragEvent", { type: "dragOver", ...drag });
  await page.getByText("Drop to import").waitFor();
  await browser.send("Input.dispatchDragEvent", { type: "drop", ...drag });
  await page.getByText("Drop to import").waitFor({ state: "detached" });
  await browser.detach();
}
