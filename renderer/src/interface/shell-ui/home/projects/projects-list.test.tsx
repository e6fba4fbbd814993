import { act, render, screen } from "@testing-library/react";
import { it, vi } from "vitest";

import type { RecentFileEntry } from "#interface/host/desktop-bridge.ts";
import { getHost } from "#interface/host/get-host.ts";

import { projectFileStore } from "../../project-file/project-file-store.ts";

import { ProjectsList } from "./projects-list.tsx";

it("lists a project whose save ends while Home is open", async () => {
  const openedAt = "2026-01-10T00:00:00Z";
  const shelf = {
    path: "/p/Shelf.orvk",
    name: "Shelf.orvk",
    missing: false,
    openedAt,
    modifiedAt: null,
    thumbnail: null,
  };
  const list = vi.fn<() => Promise<readonly RecentFileEntry[]>>(async () => []);
  const others = { openPath: vi.fn(), remove: vi.fn(), confirmOpened: vi.fn(), keep: vi.fn(), locate: vi.fn() };
  vi.spyOn(getHost(), "recentFiles", "get").mockReturnValue({ ...others, duplicate: vi.fn(), list });
  projectFileStore.setState({ saving: true });
  render(<ProjectsList />);
  await screen.findByText("No recent projects");
  list.mockResolvedValue([shelf]);
  act(() => projectFileStore.setState({ saving: false }));
  await screen.findByRole("button", { name: "Shelf" });
});
