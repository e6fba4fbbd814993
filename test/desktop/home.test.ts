/*
 * Goes through the Home screen as a user does: one test takes a project from a template through
 * folders, a move and a search, the other sees whether a folder outlives a killed program. The
 * answer to a file dialog is handed to the app home before the click or key that asks for it.
 */
import type { ChildProcess } from "node:child_process";
import { existsSync, readFileSync, readlinkSync, renameSync, rmSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import { createAppHome } from "../support/program/start-app.ts";

it("starts from a template, and files, copies and finds the saved project on Home", { timeout: 300_000 }, async () => {
  const home = createAppHome();
  const [saved, moved] = [join(home.folder, "Shelf.orvk"), join(home.folder, "Moved.orvk")];
  const { page } = await home.start();
  page.setDefaultTimeout(90_000);
  const dialog = page.locator("[data-home-screen]");
  const button = (name: string) => dialog.getByRole("button", { name, exact: true });
  const choose = (name: string) => page.getByRole("menuitem", { name, exact: true }).click();
  // The shortcut may only come once the dialog is gone, or a later wait could find the old one.
  const showHome = async (): Promise<void> => {
    await dialog.waitFor({ state: "detached" });
    await page.keyboard.press("Control+Shift+H");
  };

  await button("Bracket").click();
  await dialog.waitFor({ state: "detached" });
  home.answerDialog(saved);
  await page.keyboard.press("Control+S");
  const recentList = join(home.dataFolder, "korvath-recent-files.json");
  // The list on the disk tells that the save has got through.
  await expect.poll(() => existsSync(recentList), { timeout: 30_000 }).toBe(true);
  await showHome();
  await button("Shelf").locator("img").waitFor();

  // Escape ends the innermost thing only.
  await button("New folder").click();
  // Typed and given up, so the folder is still called New folder below.
  await page.keyboard.type("Never");
  await page.keyboard.press("Escape");
  await button("More for folder New folder").click();
  await page.keyboard.press("Escape");
  await button("More for folder New folder").click();
  await choose("Rename");
  await page.keyboard.type("Workshop");
  await page.keyboard.press("Enter");

  await button("Shelf").dragTo(button("Workshop Empty"));
  // Which shows the folder, and doesn't open the project that then lies under the pointer.
  await button("Workshop 1 project").dblclick();
  await button("More for Shelf").click();
  await choose("Duplicate");
  await expect.poll(() => dialog.locator("[data-home-projects] li").count(), { timeout: 60_000 }).toBe(2);

  // The file moves while the program runs, so Home still lists Shelf until a click finds it
  // missing.
  renameSync(saved, moved);
  await button("Shelf").click();
  await button("Shelf, missing").waitFor();
  home.answerDialog(moved);
  await button("Locate…").click();
  await showHome();
  await button("Workshop 2 projects").waitFor();
  const search = dialog.getByLabel("Search projects");
  // One word is in the folder's name, the other in the project's new one.
  await search.fill("workshop moved");
  await button("Moved").waitFor();
  await search.press("Escape");
  await button("Workshop 2 projects").waitFor();
});

it("keeps folders through a power cut", async () => {
  const home = createAppHome();
  const copy = join(home.dataFolder, "korvath-storage.json");
  const powerCut = (program: ChildProcess): void => {
    // The lock is a symbolic link whose target ends in the browser's process id. Both processes
    // get SIGKILL, which can't be handled, so neither can write anything on its way out.
    const browser = /\d+$/.exec(readlinkSync(join(home.dataFolder, "browser", "SingletonLock")))?.[0];
    program.kill("SIGKILL");
    process.kill(Number(browser), "SIGKILL");
  };
  const first = await home.start();
  await first.page.getByRole("button", { name: "New folder", exact: true }).click();
  await first.page.keyboard.type("Workshop");
  await first.page.keyboard.press("Enter");
  // Killing any sooner could come before the folder is on the disk.
  await expect.poll(() => existsSync(copy) && readFileSync(copy, "utf8")).toContain("Workshop");
  powerCut(first.process);

  const second = await home.start();
  await second.page.getByRole("button", { name: "Workshop Empty" }).waitFor();
  await second.page.click("[aria-label=Close]");
  await second.ended;

  // As an earlier version leaves it.
  rmSync(copy);
  const third = await home.start();
  await third.page.getByRole("button", { name: "Workshop Empty" }).waitFor();
});
