/*
 * Compares how long the program takes from launch to its first paint with how long the browser
 * alone takes for an almost empty page. The two are timed in turn, RUNS times each, and the
 * smallest time of each goes to the report with a limit of 1.5. The empty page announces its paint
 * by a request to a short-lived local server, while the program's paint is read from the
 * performance entries of its own page.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import { join } from "node:path";
import { test } from "vitest";

import { startBrowser } from "../../desktop/shell/chromium/browser-process.ts";
import { findBrowser } from "../../desktop/shell/chromium/find-browser.ts";
import { report } from "../support/bench/report.ts";
import { type AppHome, createAppHome } from "../support/program/start-app.ts";

const RUNS = 5;

/**
 * With buffered set, the observer also gets a paint that happened before it was registered.
 */
const EMPTY_PAGE = `<!doctype html>Empty<script>
new PerformanceObserver(() => fetch("/painted")).observe({ type: "paint", buffered: true });
</script>`;

/** How long the browser alone takes to paint a page, in milliseconds. */
async function timeEmptyPage(profile: string): Promise<number> {
  const server = createServer((_, response) => response.setHeader("Content-Type", "text/html").end(EMPTY_PAGE));
  // Port 0 lets the system pick a free port, so the address can only be read once the server
  // listens.
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  const address = server.address();
  const startedAt = performance.now();
  const browser = startBrowser(findBrowser("") ?? "", [
    "--headless=new",
    `--user-data-dir=${profile}`,
    `--app=http://127.0.0.1:${typeof address === "object" ? address?.port : 0}/`,
  ]);
  const time = await new Promise<number>((resolve) => {
    // Nothing is awaited between the browser's start and this listener, so no request can slip by.
    // Requests for other paths, such as the page itself, do not end the wait.
    server.on("request", ({ url }) => url === "/painted" && resolve(performance.now() - startedAt));
  });
  await browser.close();
  server.close();
  return time;
}

async function timeProgram(home: AppHome): Promise<number> {
  // Wall clock time, because the page's timeOrigin counts from the same epoch while
  // performance.now() differs between processes.
  const startedAt = Date.now();
  const { page, ended } = await home.start();
  const paintedAt = await page.evaluate(() => {
    const [paint] = performance.getEntriesByName("first-contentful-paint");
    // A run without a paint entry counts as Infinity, so it can never become the minimum.
    return performance.timeOrigin + (paint?.startTime ?? Infinity);
  });
  await page.waitForSelector("[data-kernel-status=ready]");
  await page.click("[aria-label=Close]");
  // The next run shares this home, so the program has to be gone first.
  await ended;
  return paintedAt - startedAt;
}

test("start to first paint", async () => {
  const home = createAppHome();
  const profile = join(home.folder, "empty");
  const times: { empty: number[]; program: number[] } = { empty: [], program: [] };
  for (let run = 0; run < RUNS; run += 1) {
    times.empty.push(await timeEmptyPage(profile));
    times.program.push(await timeProgram(home));
  }
  const [empty, program] = [Math.min(...times.empty), Math.min(...times.program)];
  report({ what: "start to first paint", ours: program, reference: empty, referenceIs: "an empty page", limit: 1.5 });
});
