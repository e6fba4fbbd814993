/*
 * Follows an agent's process through its pid file and `/proc`. A reload of the page must end the
 * first process, the same thread must then get a second one, and closing the window must end that
 * as well.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import { writeAgentScript } from "../support/agents/agent-script.ts";
import { sendFromPage } from "../support/agents/page-turns.ts";
import { createAppHome } from "../support/program/start-app.ts";

/**
 * Needs Linux, where a process has a folder under `/proc` until it is reaped. The text of the pid
 * file goes into the path as it is.
 */
const isRunning = (pid: string): boolean => existsSync(`/proc/${pid}`);

it("ends the agent of a page that has gone, which then may go on with its thread", async () => {
  const home = createAppHome();
  const env = writeAgentScript(home.folder, { Wait: [{ wait: 100_000 }] });
  const { page, ended } = await home.start([], env);
  const { threadId } = await sendFromPage(page, "Wait");
  const pidFile = join(home.dataFolder, "assistant", "threads", threadId, "pid");
  await expect.poll(() => existsSync(pidFile)).toBe(true);
  const first = readFileSync(pidFile, "utf8");
  expect(isRunning(first)).toBe(true);

  // The timer lets `evaluate` return before the reload destroys the context it runs in.
  await page.evaluate(() => setTimeout(() => location.reload()));
  await expect.poll(() => isRunning(first)).toBe(false);
  await page.waitForSelector("[data-kernel-status]");
  expect(await sendFromPage(page, "Wait", { threadId })).toMatchObject({ threadId });
  // The file may still hold the first pid for a while, so its existence alone would prove nothing
  // here.
  await expect.poll(() => readFileSync(pidFile, "utf8")).not.toBe(first);
  const second = readFileSync(pidFile, "utf8");
  await page.click("[aria-label=Close]");
  expect(await ended).toBe(0);
  expect(isRunning(second)).toBe(false);
});
