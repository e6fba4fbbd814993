import type { Page } from "playwright-core";

/** Resolves once the page is in a loop that never ends. */
export async function hang(page: Page): Promise<void> {
  const hanging = page.waitForEvent("console", (message) => message.text() === "hanging");
  page.evaluate("console.log('hanging'); for (;;);").catch(() => {});
  await hanging;
}
