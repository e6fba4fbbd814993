/*
 * Presses a button and the view behind it in turn, and counts the presses that reach the view's
 * own handler.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it, onTestFinished, vi } from "vitest";

import { ignoreSecondHalves } from "./ignore-second-halves.ts";

afterEach(cleanup);

it("keeps the second half of a double click on a button from the view behind it, and no other press", () => {
  const press = vi.fn<() => void>();
  render(
    <>
      <main onPointerDown={press} />
      <button type="button">Place</button>
    </>,
  );
  const [view, button] = [screen.getByRole("main"), screen.getByRole("button")];
  // The listener sits on the window and would outlast this test if it weren't removed.
  onTestFinished(ignoreSecondHalves(view));
  const at = { clientX: 50, clientY: 20 };
  fireEvent.pointerDown(button, at);
  fireEvent.pointerDown(view, at);
  // The press on the button came first at the same place, so this one on the view counts as its
  // second half.
  expect(press).not.toHaveBeenCalled();
  // A double click on the view itself, and one press elsewhere.
  fireEvent.pointerDown(view, at);
  fireEvent.pointerDown(view, at);
  fireEvent.pointerDown(button, at);
  fireEvent.pointerDown(view, { clientX: 90, clientY: 20 });
  // Two from the double click that began on the view, and one that is 40 pixels away from the
  // press on the button.
  expect(press).toHaveBeenCalledTimes(3);
});
