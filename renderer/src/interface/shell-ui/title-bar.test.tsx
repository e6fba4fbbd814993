/*
 * Renders the title bar with and without a bridge to the window and reads the result from the
 * markup, from the recorded bridge calls and from the attribute and style on the root element.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";

import type { WindowBridge } from "#interface/host/desktop-bridge.ts";

import { TitleBar } from "./title-bar.tsx";

// Unmounting comes first, so the bar's effects are undone while the stubbed bridge is still in
// place.
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

const page = document.documentElement;

it("is left to the system where the program has no frame of its own", () => {
  const { container } = render(<TitleBar />);
  expect(container.innerHTML).toBe("");
  expect(page.hasAttribute("data-kor-titlebar")).toBe(false);
});

it("follows the window's size, and takes no double click on a button for one on the bar", async () => {
  const listeners: ((maximized: boolean) => void)[] = [];
  const calls: string[] = [];
  const note = (call: string) => async () => void calls.push(call);
  const frame: WindowBridge = {
    minimize: note("minimize"),
    maximizeToggle: note("toggle"),
    close: note("close"),
    // The answer arrives through a promise, so the test has to wait for "Restore" to appear.
    isMaximized: async () => true,
    onMaximizedChange(listener) {
      listeners.push(listener);
      return () => {};
    },
  };
  vi.stubGlobal("korvath", { window: frame });
  const { unmount } = render(<TitleBar />);
  expect(page.style.getPropertyValue("--kor-titlebar-h")).toBe("34px");

  fireEvent.click(await screen.findByRole("button", { name: "Restore" }));
  act(() => listeners[0]?.(false));
  fireEvent.doubleClick(screen.getByRole("button", { name: "Maximize" }));
  fireEvent.doubleClick(screen.getByText("Orvane:CAD Korvath"));
  // One toggle is from the click on "Restore" and one from the double click on the name; the
  // double click on "Maximize" adds none.
  expect(calls).toEqual(["toggle", "toggle"]);

  unmount();
  expect([page.hasAttribute("data-kor-titlebar"), page.style.length]).toEqual([false, 0]);
});
