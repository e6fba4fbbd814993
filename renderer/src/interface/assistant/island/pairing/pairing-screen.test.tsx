/*
 * Drives the pairing screen with a fake bridge and a fake clock. `show` renders it with a probe
 * that does or doesn't find the bridge, and `pass` moves the clock on. One test counts the probes
 * over time, the other goes through the form with a code that is refused.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import type { AssistantBridgeClient } from "#interface/host/assistant-bridge.ts";

import { PairingScreen } from "./pairing-screen.tsx";

beforeEach(() => {
  vi.useFakeTimers();
});
// Unmounting comes first, while the clock that holds the screen's timers is still in place.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function show(found: boolean) {
  const probe = vi.fn(() => Promise.resolve({ found }));
  const pair = vi.fn<AssistantBridgeClient["pair"]>(() => Promise.reject(new Error("Wrong pairing code.")));
  const bridge = { url: "http://127.0.0.1:1", probe, pair, forget: vi.fn(), restore: () => Promise.resolve(null) };
  render(<PairingScreen bridge={bridge} reason="" />);
  return { probe, pair };
}
/**
 * The async form also lets promises settle, so `pass(0)` is enough to see the answer of a probe.
 */
const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000));

it("looks for the bridge every three seconds, later every ten, and never in a hidden page", async () => {
  const { probe } = show(false);
  const looksIn = async (seconds: number): Promise<number> => {
    probe.mockClear();
    await pass(seconds);
    return probe.mock.calls.length;
  };
  await pass(0.5);
  expect(screen.getByText(/^No assistant bridge answers at http:\/\/127\.0\.0\.1:1 yet\./)).toBeTruthy();
  // Looks fall at 3, 6 and so on up to 30 seconds, within the window from 0.5 to 30.5.
  expect(await looksIn(30)).toBe(10);
  await pass(40);
  // From 70.5 to 130.5 seconds, looks fall at 80, 90 and so on up to 130.
  expect(await looksIn(60)).toBe(6);

  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  fireEvent(document, new Event("visibilitychange"));
  expect(await looksIn(60)).toBe(0);
  hidden.mockReturnValue(false);
  fireEvent(document, new Event("visibilitychange"));
  // Coming back looks at once, but `looksIn` clears that call before it counts, and the next is
  // ten seconds off.
  expect(await looksIn(1)).toBe(0);
  fireEvent.click(screen.getByRole("button", { name: "Look again" }));
  expect(probe).toHaveBeenLastCalledWith({ loud: true });
});

it("pairs with eight digits, and lets a wrong code be mended", async () => {
  const { pair } = show(true);
  await pass(0);
  const code = screen.getByLabelText<HTMLInputElement>("Pairing code");
  const connect = screen.getByRole<HTMLButtonElement>("button", { name: "Connect" });
  // Ten characters but only seven digits: spaces don't count.
  fireEvent.change(code, { target: { value: "1234 567  " } });
  expect(connect.disabled).toBe(true);
  fireEvent.change(code, { target: { value: "1234 5678" } });
  fireEvent.click(connect);
  await pass(0);
  expect(pair).toHaveBeenCalledWith("1234 5678");
  expect(screen.getByRole("alert").textContent).toBe("Wrong pairing code.");
  expect(code.value).toBe("1234 5678");
});
