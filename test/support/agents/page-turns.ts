/*
 * Drives a whole session from inside the window: it finds the agent, opens or resumes a session,
 * subscribes, and sends one message. It returns the thread's id, with which a later call can
 * resume the conversation. Waiting for the agent's end is optional, and only then is there a
 * duration.
 */
import type { Page } from "playwright-core";

import type { DesktopBridge } from "#interface/host/desktop-bridge.ts";

interface PageTurn {
  readonly threadId: string;
  /** Milliseconds from the message to the end of the agent; null where that wasn't waited for. */
  readonly duration: number | null;
}

/** Has the window's page send a message to the scripted agent, as the chat does. */
export async function sendFromPage(
  page: Page,
  prompt: string,
  { threadId, untilEnd = false }: { readonly threadId?: string; readonly untilEnd?: boolean } = {},
): Promise<PageTurn> {
  const bridge = await page.evaluateHandle<DesktopBridge>("korvath");
  // Playwright runs this function in the page, where nothing of this module exists. All that it
  // needs must come through the second argument.
  return bridge.evaluate(
    async ({ assistant }, message) => {
      const { harness } = Object(assistant);
      const discovery = { provider: "claude", executableNames: ["claude"], versionArgs: ["--version"] };
      const limits = { timeoutMs: 2000, maxOutputBytes: 65_536 };
      const { identity } = await harness.request({ kind: "discover", ...discovery, ...limits });
      const session = { identity, mode: "claudeJson", systemPrompt: "Help.", resumeThreadId: message.threadId };
      const { hostSessionId: sessionId, providerThreadId } = await harness.request({ kind: "openSession", ...session });
      const ending = new EventTarget();
      // Listens before the message is sent, so even an agent that ends at once isn't missed.
      const ended = new Promise((resolve) => ending.addEventListener("end", resolve));
      await harness.subscribe(sessionId, (payload: object) => {
        // Only the record with an exit code counts as the end; other payloads are ignored.
        if ("exit_code" in payload) ending.dispatchEvent(new Event("end"));
      });
      const startedAt = performance.now();
      await harness.request({ kind: "sendTurn", sessionId, turnId: "1", prompt: message.prompt });
      if (message.untilEnd) await ended;
      const duration = message.untilEnd ? performance.now() - startedAt : null;
      return { threadId: String(providerThreadId), duration };
    },
    { prompt, threadId, untilEnd },
  );
}
