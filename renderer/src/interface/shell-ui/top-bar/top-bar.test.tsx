/*
 * Tests the top bar through the rendered page, with real stores and user events. Two commands are
 * registered for the whole run, and the Bar helper overlays chosen chrome values on those of
 * useChrome. The cases cover menu movement, renaming, the recent files list and the compact phone
 * menu. Stores are shared between tests, so each case sets the store values it relies on.
 */
import { cleanup, render, screen, waitFor } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import type { RecentFileEntry } from "#interface/host/desktop-bridge.ts";
import { getHost } from "#interface/host/get-host.ts";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { registerCommands } from "#store/commands/command-registry.ts";
import { ENABLED } from "#store/commands/command.ts";
import { documentStore } from "#store/document/document-store.ts";

import { useChrome, type Chrome } from "../frame/use-chrome.ts";
import { uiStore } from "../ui-store.ts";
import { updateStore } from "../updates/update-store.ts";

import { TopBar } from "./top-bar.tsx";

/**
 * Shared by both commands, so its call count also shows that the disabled one didn't run.
 */
const run = vi.fn();
registerCommands(
  1,
  [
    { id: "edit.go", label: "Go", group: "edit", availability: () => ENABLED, run },
    {
      id: "edit.stay",
      label: "Stay",
      group: "edit",
      // The reason should turn up as the item's description, since the menu passes it on as the
      // title.
      availability: () => ({ enabled: false, reason: "Not now." }),
      run,
    },
  ],
  "test",
);

/**
 * A component rather than a plain helper, because useChrome is a hook. Given values win over the
 * hook's, being spread last.
 */
const Bar = (given: Partial<Chrome>) => <TopBar chrome={{ ...useChrome(), ...given }} />;
/**
 * Throws unless exactly one item has the name, so a lookup is an assertion too.
 */
const item = (name: string): HTMLElement => screen.getByRole("menuitem", { name });
/**
 * Labels of the open menus in page order; an empty array means that all are closed.
 */
const openMenus = (): unknown[] => screen.queryAllByRole("menu").map((menu) => menu.getAttribute("aria-label"));
/** The numbers of the recent files. */
const listed = (): string =>
  screen
    .getAllByRole("group")
    .map((row) => row.getAttribute("aria-label")?.at(-1))
    .join("");

// An unsaved project would change what a click on a recent file does to the menu, so the tests
// start without one.
beforeEach(() => projectFileStore.setState({ dirty: false }));
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

it("moves between its menus by keys and pointer, and runs what is available", async () => {
  render(<Bar />);
  await userEvent.click(item("File"));
  // From File, the first menu, the move wraps round to Help, the last.
  await userEvent.keyboard("{ArrowLeft}");
  expect(openMenus()).toEqual(["Help"]);
  // Hovering switches menus here because one is already open.
  await userEvent.hover(item("Edit"));
  expect(openMenus()).toEqual(["Edit"]);
  expect(screen.getByRole("menuitem", { name: "Stay", description: "Not now." }).matches(":disabled")).toBe(true);
  await userEvent.keyboard("{Enter}");
  // Enter ran the enabled command once, closed the menu and gave focus back to its trigger.
  expect([run.mock.calls.length, openMenus(), document.activeElement]).toEqual([1, [], item("Edit")]);
});

it.each([
  [" Lid {Enter}", "Lid"],
  ["   {Enter}", "Box"],
  ["Lid{Escape}", "Box"],
])("renames the project on %j to %j", async (keys, name) => {
  documentStore.getState().setProjectName("Box");
  render(<Bar />);
  // Matched by its beginning, as the button adds a dot after the name when there are unsaved
  // changes.
  screen.getByRole("button", { name: /^Box/u }).focus();
  await userEvent.keyboard(`{Enter}${keys}`);
  expect(documentStore.getState().projectName).toBe(name);
  // The rename field isn't inside the h1, so this shows that focus returned to the name button.
  expect(document.activeElement?.closest("h1")).not.toBeNull();
});

it("lists the eight newest files, and marks one that is gone in the open menu", async () => {
  const entries = Array.from({ length: 10 }, (_, day): RecentFileEntry => {
    // The loop index becomes the last digit of the day, so Part 9 is the newest and Part 0 the
    // oldest.
    const openedAt = `2026-01-1${day}T00:00:00Z`;
    return { path: `/p/${day}`, name: `Part ${day}`, missing: false, openedAt, modifiedAt: null, thumbnail: null };
  });
  const remove = vi.fn(async () => {});
  const [confirmOpened, keep, locate, duplicate] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  const recentFiles = {
    list: async () => entries,
    // Opening yields null, which leads to the entry being marked as missing.
    openPath: async () => null,
    remove,
    confirmOpened,
    keep,
    locate,
    duplicate,
  };
  // The host exposes recentFiles through a getter, so the getter is what gets replaced;
  // restoreAllMocks undoes it.
  vi.spyOn(getHost(), "recentFiles", "get").mockReturnValue(recentFiles);
  render(<Bar />);
  await userEvent.click(item("File"));
  await userEvent.click(await screen.findByRole("menuitem", { name: "Open Recent" }));
  // Ten files are cut to eight, newest first, which leaves out 1 and 0.
  expect(listed()).toBe("98765432");
  await userEvent.keyboard("{ArrowRight}{Enter}");
  await waitFor(() => expect(item("Part 9 (missing)").matches(":disabled")).toBe(true), { timeout: 20_000 });
  await userEvent.keyboard("{Home}");
  // The file's own item is disabled by now, so Home lands on Locate, the first item that can be
  // used.
  expect(document.activeElement).toBe(item("Locate…"));
  await userEvent.keyboard("{ArrowDown}{Enter}");
  // Remove got the right path, the menu is still open, and Part 1 has moved up into the free
  // place.
  expect([remove.mock.calls, listed()]).toEqual([[["/p/9"]], "87654321"]);
});

it("keeps all menus behind one button while a tool runs on a phone", async () => {
  // A percent of 41.6 should read as 42 in the description below, and downloading leaves the item
  // enabled.
  updateStore.setState({ status: { phase: "downloading", currentVersion: "1.0", percent: 41.6 } });
  // Being busy and on a phone are both needed for the compact bar.
  render(<Bar isBusy phone="portrait" />);
  expect(screen.queryByRole("menubar")).toBeNull();
  await userEvent.click(screen.getByRole("button", { name: "App menu" }));
  expect(item("Workspaces").matches(":disabled")).toBe(true);
  await userEvent.click(item("Help"));
  const description = "Version 1.0 · downloading the new version (42 %)";
  expect(screen.getByRole("menuitem", { description }).textContent).toBe("Update now");
  await userEvent.click(item("Settings…"));
  expect([uiStore.getState().settingsOpen, openMenus()]).toEqual([true, []]);
});
