/*
 * Holds the slider to its Escape rule with simulated pointer, change and key events: during a grab
 * Escape restores the starting value and goes no further, and after it the key is free for others.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";

import { installEscapeRouting, registerEscapeHandler } from "../layers/escape-chain.ts";

import { Slider } from "./slider.tsx";

afterEach(cleanup);

it("goes back to where it was grabbed on Escape, which reaches nothing else", () => {
  const tell = vi.fn();
  const close = vi.fn(() => true);
  const remove = [installEscapeRouting(window), registerEscapeHandler("fieldRevert", close, { order: -1 })];
  render(<Slider defaultValue={5} onValueChange={tell} />);
  const slider = screen.getByRole("slider");
  const moveTo = (value: number) => fireEvent.change(slider, { target: { value } });
  fireEvent.pointerDown(slider);
  moveTo(8);
  fireEvent.keyDown(slider, { key: "Escape" });
  // Stands for the browser still reporting moves after Escape; this 9 must not reach the callback.
  moveTo(9);
  fireEvent.pointerUp(slider);
  expect([tell.mock.calls.flat(), slider]).toEqual([[8, 5], expect.objectContaining({ value: "5" })]);
  moveTo(7);
  // Nothing holds the knob now, so the 7 stays and the other handler gets its single call.
  fireEvent.keyDown(slider, { key: "Escape" });
  expect([tell.mock.lastCall, close.mock.calls.length]).toEqual([[7], 1]);
  for (const stop of remove) stop();
});
