/*
 * Runs the protocol log against a real temporary folder and reads back what reached the disk. Each
 * test has its own folder, console spies that collect into `output`, and a clock that stands
 * still; all of it is undone afterwards. The folder `logs` is left for the logger to create,
 * unless a test puts something there first.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { createProtocolLog } from "./protocol-log.ts";

const MEBIBYTE = 1024 ** 2;

let dataFolder = "";
const logFile = (name = "korvath.log"): string => join(dataFolder, "logs", name);
const read = (name?: string): string => readFileSync(logFile(name), "utf8");
const output: Record<string, unknown[]> = {};

beforeEach(() => {
  dataFolder = mkdtempSync(join(tmpdir(), "korvath-log-"));
  for (const level of ["debug", "info", "warn", "error"] as const) {
    const lines = (output[level] = [] as unknown[]);
    vi.spyOn(console, level).mockImplementation((line) => void lines.push(line));
  }
  // Month 11 is December. These parts are local time, as in the log, so the expected lines don't
  // depend on the time zone.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2026, 11, 7, 9, 5, 3, 42) });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  rmSync(dataFolder, { recursive: true, force: true });
});

it("writes one line for each event, and tells the terminal of all but details", () => {
  const sourceLogger = createProtocolLog(dataFolder);
  sourceLogger("main").info("started\r\non\nlinux");
  const updater = sourceLogger("updater");
  updater.debug("a detail");
  updater.warn(new TypeError("no feed"));
  updater.error("x".repeat(4000));
  // One character over the limit of 4000: it is cut and marked, while the line before just fits.
  updater.error(`${"x".repeat(4000)}y`);
  expect(read().split("\n")).toEqual([
    "2026-12-07 09:05:03.042 INFO  main      started ⏎ on ⏎ linux",
    "2026-12-07 09:05:03.042 DEBUG updater   a detail",
    "2026-12-07 09:05:03.042 WARN  updater   TypeError: no feed",
    `2026-12-07 09:05:03.042 ERROR updater   ${"x".repeat(4000)}`,
    `2026-12-07 09:05:03.042 ERROR updater   ${"x".repeat(4000)} …`,
    "",
  ]);
  expect(output).toMatchObject({
    debug: [],
    info: ["[main] started\r\non\nlinux"],
    warn: ["[updater] TypeError: no feed"],
  });
});

it("begins a new file before one grows beyond 2 MiB, and keeps the last two", () => {
  const log = createProtocolLog(dataFolder)("main");
  mkdirSync(join(dataFolder, "logs"));
  writeFileSync(logFile("korvath.1.log"), "older");
  writeFileSync(logFile("korvath.2.log"), "oldest");
  // The next line takes 52 bytes: 23 for the time, 5 for the level, 9 for the source, 11 for the
  // text, 3 spaces and the line break. That fills the file to exactly 2 MiB, which is still
  // allowed.
  writeFileSync(logFile(), "x".repeat(2 * MEBIBYTE - 52));
  log.info("52 in bytes");
  expect([read().length, read("korvath.1.log")]).toEqual([2 * MEBIBYTE, "older"]);
  log.info("next");
  expect(read()).toMatch(/^.{23} INFO {2}main {6}next\n$/u);
  expect([read("korvath.1.log").length, read("korvath.2.log")]).toEqual([2 * MEBIBYTE, "older"]);
});

it("goes on without a file, and says so once", () => {
  const complaints = vi.spyOn(process.stderr, "write").mockReturnValue(true);
  // Creating the folder now fails for both lines, but the terminal has its text before that.
  writeFileSync(join(dataFolder, "logs"), "a file where the folder should be");
  const log = createProtocolLog(dataFolder)("main");
  log.info("one");
  log.info("two");
  expect(complaints.mock.calls).toEqual([[expect.stringContaining(`[log] cannot write ${logFile()}: Error: EEXIST`)]]);
  expect(output["info"]).toEqual(["[main] one", "[main] two"]);
});
