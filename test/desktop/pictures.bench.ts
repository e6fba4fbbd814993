/*
 * Checks that saving a large photo for recovery doesn't block the page. A picture of noise is
 * dropped into the window, and the test waits until a recovery file large enough to hold it
 * appears. Then an edit sets off another copy while the page's tasks are recorded, and the longest
 * of them is reported against a limit.
 */
import { readdirSync, statSync, writeFileSync, type Stats } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { encodePng } from "#foundation/formats/pictures/encode-png.ts";

import { tasksDuring } from "../support/bench/page-tasks.ts";
import { reportAgainstYardstick } from "../support/bench/yardstick.ts";
import { dropFiles } from "../support/program/drop-files.ts";
import { createAppHome } from "../support/program/start-app.ts";

/** Of noise, which no packing makes smaller. */
const SIDE = 2250;
/**
 * Four bytes a pixel: 2250 × 2250 × 4 = 20,250,000. As noise doesn't shrink, a smaller recovery
 * file can't contain the photo.
 */
const PHOTO_BYTES = SIDE * SIDE * 4;
const LONGEST_TASK_MS = 50;
const PATIENCE_MS = 60_000;

test("the page answers while the recovery copy with a photo of 20 MB is written", async () => {
  const home = createAppHome();
  const random = seededRandom(1);
  const noise = Uint8Array.from({ length: PHOTO_BYTES }, () => 256 * random());
  writeFileSync(join(home.folder, "photo.png"), await encodePng(noise, SIDE, SIDE));
  const { page } = await home.start();
  await page.waitForSelector("[data-kernel-status=ready]");
  const loaded = await page.evaluate(() => performance.getEntriesByType("resource").map(({ name }) => name));
  expect(loaded.filter((name) => /pdf|tiff/iu.test(name))).toEqual([]);

  const copies = (): readonly Stats[] =>
    readdirSync(home.dataFolder)
      .filter((name) => name.startsWith("korvath-recovery"))
      .map((name) => statSync(join(home.dataFolder, name)));
  const copySince = (time: number): boolean =>
    copies().some(({ size, mtimeMs }) => size > PHOTO_BYTES && mtimeMs > time);
  await dropFiles(page, join(home.folder, "photo.png"));
  await vi.waitUntil(() => copySince(0), PATIENCE_MS);

  const tasks = await tasksDuring(page, async () => {
    // Taken before the edit, so that the copy written earlier doesn't end the wait. Delete and
    // undo change the project twice and leave the photo in it.
    const editedAt = Date.now();
    await page.keyboard.press("Delete");
    await page.keyboard.press("Control+Z");
    await vi.waitUntil(() => copySince(editedAt), PATIENCE_MS);
  });
  // The recorded times are in microseconds. "dur" includes waiting for a processor and is only
  // printed; "tdur" is the time spent computing, which a busy machine distorts less.
  const longest = (time: "dur" | "tdur"): number => Math.max(...tasks.map((task) => (task[time] ?? 0) / 1000));
  console.log(`with all waiting: ${Math.round(longest("dur"))} ms`);
  reportAgainstYardstick(
    "processor time of the longest task while the copy with a photo of 20 MB is written",
    longest("tdur"),
    LONGEST_TASK_MS,
  );
});
