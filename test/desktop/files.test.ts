/*
 * Runs the desktop program and checks what is left after saving goes wrong or is hurried. The
 * tests call window.korvath, the page's bridge, instead of clicking through the interface, and
 * then compare files or entries with what should have survived. Each has an app home of its own.
 */
import { spawnSync } from "node:child_process";
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";

import { createAppHome } from "../support/program/start-app.ts";

import { projectText } from "./unsaved-work.ts";

it("keeps the saved version when the disk is full, and opens again what it saved later", async ({ skip }) => {
  const home = createAppHome();
  const disk = join(home.folder, "disk");
  mkdirSync(disk);
  // On a tmpfs of 256 KiB the space really runs out. Mounting takes privileges, so a refusal skips
  // the test.
  const { status } = spawnSync("mount", ["-t", "tmpfs", "-o", "size=256k", "tmpfs", disk]);
  if (status !== 0) skip("needs the right to mount a small disk");
  onTestFinished(() => void spawnSync("umount", ["--lazy", disk]));
  const file = join(disk, "bracket.orvk");
  const saved = projectText("Bracket");
  writeFileSync(file, saved);

  const { page, ended } = await home.start([file]);
  await page.waitForSelector("role=heading[level=1][name='Bracket']");
  const save = (text: string) =>
    page.evaluate(([path = "", content = ""]) => window.korvath?.project.save(path, content), [file, text]);
  // A million spaces can't fit into 256 KiB. Afterwards the old text must be there whole, with no
  // partial file beside it.
  await expect(save(saved + " ".repeat(1e6))).rejects.toThrow("ENOSPC");
  expect([readFileSync(file, "utf8"), readdirSync(disk)]).toEqual([saved, ["bracket.orvk"]]);
  await save(projectText("Bracket, wider"));
  await page.click("[aria-label=Close]");
  expect(await ended).toBe(0);

  const again = await home.start([file]);
  await again.page.waitForSelector("role=heading[level=1][name='Bracket, wider']");
  // The save that succeeded leaves a backup; the failed one left none.
  expect(readdirSync(disk).toSorted()).toEqual(["bracket.orvk", "bracket.orvk.bak1"]);
});

it("loses none of many quick changes to the recent list", async () => {
  const home = createAppHome();
  const paths = Array.from({ length: 12 }, (_, index) => join(home.folder, `part${index}.orvk`));
  const entries = paths.map((path) => ({ path, name: "Part", openedAt: "2026-01-01T00:00:00.000Z", kept: true }));
  mkdirSync(home.dataFolder, { recursive: true });
  writeFileSync(join(home.dataFolder, "korvath-recent-files.json"), JSON.stringify({ version: 1, entries }));
  const { page } = await home.start();
  const kept = await page.evaluate(async (all) => {
    const recent = window.korvath?.recentFiles;
    if (!recent) throw new Error("The page has no bridge");
    // No call waits for the one before. Even indices stay kept, odd ones don't, and 8 to 11 are
    // removed, which leaves 0, 2, 4 and 6.
    const changes = all.map((path, index) => recent.keep(path, index % 2 === 0));
    await Promise.all([...changes, ...all.slice(8).map((path) => recent.remove(path))]);
    return (await recent.list()).filter((entry) => entry.kept).map((entry) => entry.path);
  }, paths);
  expect(kept.toSorted()).toEqual([0, 2, 4, 6].map((index) => paths[index]));
});
