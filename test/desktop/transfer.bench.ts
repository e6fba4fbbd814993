/*
 * Measures how long the page needs to hand 50 MB of text to the program, and how long either of
 * them stalls meanwhile. Two loops run beside the transfer, one timing the page's own timers and
 * one timing small requests to the program, until a shared flag stops them. The best of three runs
 * is held against a yardstick.
 */
import { test } from "vitest";

import { reportAgainstYardstick } from "../support/bench/yardstick.ts";
import { createAppHome } from "../support/program/start-app.ts";

const SIZE = 50 * 1024 ** 2;

test("50 MB from the page to the program", async () => {
  const { page } = await createAppHome().start();
  await page.waitForSelector("[data-kernel-status=ready]");

  const runs = await page.evaluate(async (size) => {
    const project = window.korvath?.project;
    const timeTransfer = async () => {
      const longest = { page: 0, program: 0 };
      const watch = { isOver: false };
      const watchPage = async (): Promise<void> => {
        for (let last = performance.now(); !watch.isOver; last = performance.now()) {
          // A timer without a delay returns within milliseconds unless something blocks the page's
          // thread, so a long lap is a stall.
          await new Promise((resolve) => setTimeout(resolve));
          longest.page = Math.max(longest.page, performance.now() - last);
        }
      };
      const watchProgram = async (): Promise<void> => {
        while (!watch.isOver) {
          const asked = performance.now();
          // Any answer will do, as fetch does not reject for a missing page.
          await fetch("/missing");
          longest.program = Math.max(longest.program, performance.now() - asked);
        }
      };
      // One line is 22 characters long, and repeat rounds the count down: 52,428,800 / 22 gives
      // 2,383,127 lines.
      const text = '{"text":"\\"quoted\\""}\n'.repeat(size / 22);
      const watching = [watchPage(), watchProgram()];
      const start = performance.now();
      // The program refuses the place once it has the text.
      await project?.save("/anywhere", text).catch(() => {});
      const total = performance.now() - start;
      watch.isOver = true;
      // Both loops finish their last lap first, so a stall at the very end still counts.
      await Promise.all(watching);
      return { total, ...longest };
    };
    return [await timeTransfer(), await timeTransfer(), await timeTransfer()];
  }, SIZE);

  reportAgainstYardstick("50 MB from the page to the program", Math.min(...runs.map(({ total }) => total)), 2000);
  reportAgainstYardstick(
    "the longest stall meanwhile",
    Math.min(...runs.map((run) => Math.max(run.page, run.program))),
    300,
  );
});
