/*
 * Checks atomicWrite and keepBackup against real files in a temporary folder that each test gets
 * anew. The tests save through one helper that asks for backups, then compare what the files hold.
 * Where a test also lists the folder, a leftover temporary file or a surplus backup fails it as
 * surely as wrong content.
 */
import { execFileSync, spawnSync } from "node:child_process";
import {
  chmodSync,
  chownSync,
  existsSync,
  lstatSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it } from "vitest";

import { atomicWrite } from "./atomic-write.ts";
import { keepBackup } from "./backup-rotation.ts";

let folder = "";
const at = (name: string): string => join(folder, name);
const read = (name: string): string | null => (existsSync(at(name)) ? readFileSync(at(name), "utf8") : null);
const save = (name: string, content: Parameters<typeof atomicWrite>[1]): Promise<void> =>
  atomicWrite(at(name), content, { keepsBackups: true });
const versions = (): (string | null)[] => ["a", "a.bak1", "a.bak2", "a.bak3"].map(read);

/**
 * The first piece reaches the temporary file before the error, so the save fails half written.
 */
function* fillingTheDisk(): Generator<string> {
  yield "5";
  throw new Error("No space left on device");
}

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "korvath-write-"));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

it("keeps the three versions before", async () => {
  await save("a", "1");
  expect(readdirSync(folder)).toEqual(["a"]);
  for (const text of ["2", "3", "4", "5"]) await save("a", text);
  expect(versions()).toEqual(["5", "4", "3", "2"]);
  // With .bak1 and .bak3 gone, the next save moves "3" from .bak2 to .bak3, finds no .bak1 to
  // move, and puts "5" there. The gap ends up at .bak2.
  rmSync(at("a.bak1"));
  rmSync(at("a.bak3"));
  await save("a", "6");
  expect(versions()).toEqual(["6", "5", null, "3"]);
  expect(readdirSync(folder)).toHaveLength(3);
});

it("loses no version, and leaves nothing behind, however often a save fails", async () => {
  for (const text of ["1", "2", "3", "4"]) await save("a", text);
  // If a failed attempt moved the backups on, three rounds would push the older versions out. The
  // first failure comes while writing, the second in the replacing step itself.
  for (let attempt = 0; attempt < 3; attempt += 1) {
    await expect(save("a", fillingTheDisk())).rejects.toThrow("No space left on device");
    const inUse = keepBackup(at("a"), () => Promise.reject(new Error("Another program uses the file")));
    await expect(inUse).rejects.toThrow("Another program uses the file");
  }
  expect(versions()).toEqual(["4", "3", "2", "1"]);
  expect(readdirSync(folder)).toHaveLength(4);
});

it("follows links and keeps permissions, also those that new files don't get", async () => {
  writeFileSync(at("shared"), "1", { mode: 0o600 });
  // The umask may strip bits from the mode given at creation; chmod sets them regardless.
  chmodSync(at("shared"), 0o666);
  const user = process.getuid?.() ?? 0;
  // Only root may give a file to an arbitrary group; other users must pick one of their own.
  chownSync(at("shared"), user, user === 0 ? 4321 : (process.getgroups?.().at(-1) ?? 0));
  const { mode, gid } = statSync(at("shared"));
  symlinkSync("shared", at("link"));
  symlinkSync("not-yet", at("early-link"));
  await Promise.all([save("link", "2"), save("early-link", "3")]);
  expect(["shared", "shared.bak1", "not-yet"].map(read)).toEqual(["2", "1", "3"]);
  expect([lstatSync(at("link")).isSymbolicLink(), lstatSync(at("early-link")).isSymbolicLink()]).toEqual([true, true]);
  expect(statSync(at("shared"))).toMatchObject({ mode, gid });
});

it("writes files with the longest names, and texts of any length", async () => {
  // 250 characters leave room for ".bak1" within the usual limit of 255, but not for ".tmp-" and a
  // process id, so the temporary file is named by its suffix alone.
  const name = "n".repeat(250);
  // Wherever it is cut, there is half a character on one side.
  const text = `${"😀".repeat(600_000)}é${"😀".repeat(600_000)}`;
  await save(name, text);
  await save(name, `${text}!`);
  expect(readdirSync(folder)).toEqual([name, `${name}.bak1`]);
  expect([read(name) === `${text}!`, read(`${name}.bak1`) === text]).toEqual([true, true]);
});

it.skipIf(process.platform === "win32")("never replaces a pipe, nor what a link to one names", async () => {
  execFileSync("mkfifo", [at("pipe")]);
  symlinkSync("pipe", at("link"));
  await expect(save("pipe", "1")).rejects.toThrow("is not an ordinary file");
  await expect(save("link", "1")).rejects.toThrow("is not an ordinary file");
  expect([statSync(at("pipe")).isFIFO(), readdirSync(folder).length]).toEqual([true, 2]);
});

it("clears away what a killed save has left, and nothing else", async () => {
  const { pid: killed } = spawnSync("true");
  // Three names must survive: one whose writer still runs, one without a process id, and one that
  // belongs to another file.
  const kept = [`a.tmp-${process.ppid}-17`, "a.tmp-notes", `b.tmp-${killed}-17`];
  for (const name of [...kept, `a.tmp-${killed}-17`, `a.tmp-${killed}`]) writeFileSync(at(name), "half");
  await save("a", "1");
  expect(readdirSync(folder).toSorted()).toEqual(["a", ...kept]);
});
