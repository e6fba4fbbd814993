import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";

import type { DesktopBridge } from "#interface/host/desktop-bridge.ts";
import { writeAgentScript } from "#test/support/agents/agent-script.ts";
import { createAppHome } from "#test/support/program/start-app.ts";

/** Has the page send a message as the chat does, and answers the thread. */
async function sendMessage(page: Page, text: string, resumeThreadId?: string): Promise<string> {
  const bridge = await page.evaluateHandle<DesktopBridge>("korvath");
  return bridge.evaluate(
    async ({ assistant }, [message, thread]) => {
      const { harness } = Object(assistant);
      const discovery = { provider: "claude", executableNames: ["claude"], versionArgs: ["--version"] };
      const limits = { timeoutMs: 2000, maxOutputBytes: 65_536 };
      const { identity } = await harness.request({ kind: "discover", ...discovery, ...limits });
      const session = { identity, mode: "claudeJson", systemPrompt: "Help.", resumeThreadId: thread };
      const { hostSessionId, providerThreadId } = await harness.request({ kind: "openSession", ...session });
      const sessionId = String(hostSessionId);
      await harness.request({ kind: "sendTurn", sessionId, turnId: "1", prompt: message });
      return String(providerThreadId);
    },
    [text, resumeThreadId] as const,
  );
}

const isRunning = (pid: string): boolean => existsSync(`/proc/${pid}`);

it("ends the agent of a page that has gone, which then may go on with its thread", async () => {
  const home = createAppHome();
  const env = writeAgentScript(home.folder, { Wait: [{ wait: 100_000 }] });
  const { page, ended } = await home.start([], env);
  const threadId = await sendMessage(page, "Wait");
  const pidFile = join(home.dataFolder, "assistant", "threads", threadId, "pid");
  await expect.poll(() => existsSync(pidFile)).toBe(true);
  const first = readFileSync(pidFile, "utf8");
  expect(isRunning(first)).toBe(true);

  await page.evaluate(() => setTimeout(() => location.reload()));
  await expect.poll(() => isRunning(first)).toBe(false);
  await page.waitForSelector("[data-kernel-status]");
  expect(await sendMessage(page, "Wait", threadId)).toBe(threadId);
  await expect.poll(() => readFileSync(pidFile, "utf8")).not.toBe(first);
  const second = readFileSync(pidFile, "utf8");
  await page.click("[aria-label=Close]");
  expect(await ended).toBe(0);
  expect(isRunning(second)).toBe(false);
});
