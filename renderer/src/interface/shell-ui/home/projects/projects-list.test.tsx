/*
 * Renders the list of projects against a mocked host and checks two courses of events that depend
 * on timing. The first follows a project from the end of its save to a failed opening; the second
 * checks when the host is told to stop keeping projects whose folder was deleted. The stores are
 * the real ones, so the tests drive them directly, inside act.
 */
import { act, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, it, vi } from "vitest";

import type { RecentFileEntry } from "#interface/host/desktop-bridge.ts";
import { getHost } from "#interface/host/get-host.ts";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";

import { addFolder, deleteFolder, fileProject } from "../folders/filing.ts";

import { ProjectsList } from "./projects-list.tsx";

it("lists a project whose save ends while Home is open, and shows that it is being opened", async () => {
  const openedAt = "2026-01-10T00:00:00Z";
  const shelf = {
    path: "/p/Shelf.orvk",
    name: "Shelf.orvk",
    missing: false,
    openedAt,
    modifiedAt: null,
    thumbnail: null,
  };
  // The host has nothing at first, so the project can only come from a second call of list, after
  // the save.
  const list = vi.fn<() => Promise<readonly RecentFileEntry[]>>(async () => []);
  const others = { openPath: vi.fn(), remove: vi.fn(), confirmOpened: vi.fn(), keep: vi.fn(), locate: vi.fn() };
  vi.spyOn(getHost(), "recentFiles", "get").mockReturnValue({ ...others, duplicate: vi.fn(), list });
  projectFileStore.setState({ saving: true });
  render(<ProjectsList />);
  await screen.findByText("No recent projects");
  list.mockResolvedValue([shelf]);
  // The change of saving from true to false is what makes the hook fetch the list again.
  act(() => projectFileStore.setState({ saving: false }));
  const tile = await screen.findByRole("button", { name: "Shelf" });

  // Answers null after a second: long enough for the status to be seen, and then the tile turns to
  // missing.
  others.openPath.mockReturnValue(new Promise((resolve) => void setTimeout(resolve, 1000, null)));
  await userEvent.click(tile);
  await screen.findByRole("status", { name: "Opening Shelf" });
  await screen.findByRole("button", { name: "Shelf, missing" });
  expect(screen.queryByRole("status")).toBeNull();
});

it("keeps projects of a deleted folder listed while Home shows them, and those that are filed again", async () => {
  const keep = vi.fn(async () => {});
  const others = { openPath: vi.fn(), remove: vi.fn(), confirmOpened: vi.fn(), locate: vi.fn(), duplicate: vi.fn() };
  vi.spyOn(getHost(), "recentFiles", "get").mockReturnValue({ ...others, keep, list: async () => [] });
  const { unmount } = render(<ProjectsList />);
  await screen.findByText("No recent projects");
  act(() => {
    const [first, second] = [addFolder(null), addFolder(null)];
    for (const path of ["/p/A.orvk", "/p/B.orvk"]) fileProject(path, first);
    deleteFolder(first ?? "");
    fileProject("/p/B.orvk", second);
  });
  expect(keep).not.toHaveBeenCalledWith(expect.anything(), false);
  unmount();
  // Leaves out the first three calls, as many as there are calls of fileProject above. Only A is
  // released after that, since B was filed again before the list went away.
  expect(keep.mock.calls.slice(3)).toEqual([["/p/A.orvk", false]]);
});
