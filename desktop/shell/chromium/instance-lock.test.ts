/*
 * Runs takeInstanceLock against real sockets in a temporary folder that each test gets anew.
 * Several starts are played by several calls within this one process, so owner and latecomers
 * share an event loop; only the last test uses a second process. The cases cover starts that race
 * for the lock, one that waits for an owner about to quit, and one that is gone before its reply
 * comes.
 */
import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { linkSync, mkdirSync, mkdtempSync, readdirSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import type { ProgramStart } from "../desktop-shell.ts";

import { takeInstanceLock } from "./instance-lock.ts";

const START: ProgramStart = { args: ["--flag", "Gehäuse 2.orvk"], folder: "/projects" };
const ignore = (): void => {};

let temporary = "";
beforeEach(() => {
  temporary = mkdtempSync(join(tmpdir(), "korvath-lock-"));
});
afterEach(() => rmSync(temporary, { recursive: true, force: true }));

function newFolder(name: string): string {
  const folder = join(temporary, name);
  mkdirSync(folder);
  return folder;
}

/** What a copy that was killed leaves behind. */
async function leaveDeadSocket(folder: string): Promise<void> {
  const server = createServer().listen(join(folder, "listening"));
  await once(server, "listening");
  linkSync(join(folder, "listening"), join(folder, "instance"));
  // Closing removes only the name the server was bound to. The hard link stays as a socket file on
  // which nobody listens, so connecting to it is refused.
  server.close();
  await once(server, "close");
}

it.each([
  { situation: "a new folder", name: "new", prepare: ignore },
  { situation: "a folder whose last owner was killed", name: "killed", prepare: leaveDeadSocket },
  { situation: "a folder with a long name", name: "n".repeat(200), prepare: ignore },
])("gives one of many starts at once the lock of $situation, and tells it of the others", async ({ name, prepare }) => {
  const folder = newFolder(name);
  await prepare(folder);
  const heard: ProgramStart[] = [];
  const starts = Array.from({ length: 12 }, () => takeInstanceLock(folder, START, (start) => heard.push(start)));
  const [owner, ...others] = (await Promise.all(starts)).filter((lock) => lock !== null);
  expect(others).toEqual([]);
  // Of 12 starts one gets the lock and the other 11 are each heard once, by whichever call won.
  expect(heard).toEqual(Array.from({ length: 11 }, () => START));
  owner?.release();
  expect(readdirSync(folder)).toEqual([]);
});

it("lets a start wait for a copy that is quitting, and then run itself", async () => {
  const folder = newFolder("quitting");
  const heard: ProgramStart[] = [];
  const quitting = await takeInstanceLock(folder, START, (start) => heard.push(start));
  quitting?.prepareRelease();
  let hasStarted = false;
  const next = takeInstanceLock(folder, START, ignore).finally(() => {
    hasStarted = true;
  });
  // These turns let the waiting start connect and be answered. Had it been told "heard", its
  // promise would have settled with null and set the flag.
  for (let turn = 0; turn < 50; turn += 1) await nextTurn();
  expect(hasStarted).toBe(false);
  quitting?.release();
  const lock = await next;
  expect(lock).not.toBeNull();
  expect(heard).toEqual([]);
  lock?.release();
});

it("gets over a start that gave up while it was frozen", async () => {
  const folder = newFolder("frozen");
  const onSecondStart = vi.fn<(start: ProgramStart) => void>();
  const lock = await takeInstanceLock(folder, START, onSecondStart);
  const impatient = `require("net").connect("instance").write(process.argv[1], () => process.exit())`;
  // The synchronous call blocks this process, and with it the owner's server, until the child has
  // written its line and exited. The child connects by a relative name from within the folder,
  // which keeps the socket's path short.
  execFileSync(process.execPath, ["-e", impatient, `${JSON.stringify(START)}\n`], { cwd: folder });
  // The reply finds nobody; an error that nothing handles would fail the run.
  await expect.poll(() => onSecondStart.mock.calls, { timeout: 20_000 }).toEqual([[START]]);
  expect(await takeInstanceLock(folder, START, ignore)).toBeNull();
  lock?.release();
});
