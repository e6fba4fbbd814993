/*
 * Puts statuses straight into the update store and reads the text that the toast then shows, with
 * no host involved. The cases cover which statuses are shown at all, and how long a dismissal
 * lasts.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import type { UpdateStatus } from "#interface/host/desktop-bridge.ts";

import { updateStore } from "./update-store.ts";
import { UpdateToast } from "./update-toast.tsx";

// The store outlives a test, so a dismissal would otherwise hide the notices of the next one.
beforeEach(() => updateStore.setState({ status: null, dismissedReady: null, dismissedNote: null }));
afterEach(cleanup);

/**
 * Answers undefined when no toast is on the page.
 */
const show = (status: Omit<UpdateStatus, "currentVersion">): string | undefined => {
  act(() => updateStore.setState({ status: { currentVersion: "1", ...status } }));
  return document.querySelector("[data-update-toast] span")?.textContent ?? undefined;
};

it("speaks of what the user asked for, and otherwise only of what is ready", () => {
  render(<UpdateToast />);
  expect(show({ phase: "checking" })).toBeUndefined();
  expect(show({ phase: "current" })).toBeUndefined();
  expect(show({ phase: "failed", message: "no network" })).toBeUndefined();
  // The one phase here that is shown without having been requested.
  expect(show({ phase: "ready", version: "2" })).toBe("Korvath 2 is ready.");

  const requested = true;
  expect(show({ phase: "checking", requested })).toBe("Looking for updates…");
  expect(show({ phase: "downloading", version: "2", percent: 40, requested })).toBe("Downloading Korvath 2");
  expect(screen.getByRole("progressbar").getAttribute("aria-valuenow")).toBe("40");
  expect(show({ phase: "installing" })).toBe("Installing The new version…");
  // An installation can be neither dismissed nor restarted from the toast.
  expect(screen.queryByRole("button")).toBeNull();
  expect(show({ phase: "unsupported", requested })).toBe("This build does not update itself.");
  expect(show({ phase: "failed", requested })).toBe("Update failed: unknown error");
});

it("stays away once dismissed, until there is something new", () => {
  render(<UpdateToast />);
  show({ phase: "ready", version: "2" });
  fireEvent.click(screen.getByRole("button", { name: "Dismiss" }));
  expect(show({ phase: "ready", version: "2" })).toBeUndefined();
  // Version 2 was dismissed, and the dismissal does not cover version 3.
  expect(show({ phase: "ready", version: "3" })).toBe("Korvath 3 is ready.");

  // Fake timers must be in place before the toast appears, or its closing would wait on a real
  // timer.
  vi.useFakeTimers();
  try {
    expect(show({ phase: "current", requested: true })).toBe("Korvath 1 is up to date.");
    act(() => void vi.advanceTimersByTime(6000));
    // Closing by itself counts as a dismissal, so the same status stays hidden.
    expect(show({ phase: "current", requested: true })).toBeUndefined();
  } finally {
    vi.useRealTimers();
  }
});
