/*
 * Runs both notice components against the real stores under fake timers. The stores are set up
 * directly, time is moved by hand, and the rendered text is compared.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { acquireLease, editLeaseStore } from "#store/edit-lease.ts";
import { useSelected } from "#store/use-selected.ts";

import { uiStore } from "../ui-store.ts";

import { AgentLockBar } from "./agent-lock-bar.tsx";
import { NoticeHost } from "./notice-host.tsx";

/**
 * `act` lets React render what the timers change before the next assertion reads it.
 */
const pass = (ms: number): void => act(() => void vi.advanceTimersByTime(ms));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // Unmounting comes first, while the timers that components may clear are still the fake ones.
  cleanup();
  vi.useRealTimers();
});

it("gives each notice its own six seconds, and keeps a failed save until it is dismissed", () => {
  const { notify, setHomeOpen } = uiStore.getState();
  setHomeOpen(true);
  projectFileStore.setState({ loadError: "Disk full" });
  notify("Again");
  const { container } = render(<NoticeHost />);
  pass(5000);
  act(() => notify("Again"));
  pass(5000);
  // At 10 s the first notice would have ended (6 s), but the second runs until 11 s. The failure
  // is absent because Home is open.
  expect(container.textContent).toBe("Again");
  act(() => setHomeOpen(false));
  pass(60_000);
  expect(container.textContent).toBe("Disk full");
  fireEvent.click(screen.getByRole("button", { name: "Dismiss" }));
  expect(container.textContent).toBe("");
});

/**
 * Subscribes to the lease, so the bar follows what Stop changes in the store.
 */
function Bar() {
  const lease = useSelected(editLeaseStore, (state) => state.lease);
  return lease && <AgentLockBar lease={lease} />;
}

it("counts an agent's time, and asks it to stop", () => {
  const onStop = vi.fn();
  acquireLease({ holder: "assistant", label: "Other name", onStop });
  const { container } = render(<Bar />);
  pass(59_000);
  expect(container.textContent).toContain("Assistant is working · 59 s");
  pass(6000);
  fireEvent.click(screen.getByRole("button", { name: "Stop Assistant" }));
  // 59 s and 6 s make 65 s, shown as 1:05.
  expect(container.textContent).toContain("Stopping assistant… · 1:05");
  expect(onStop).toHaveBeenCalledOnce();
});
