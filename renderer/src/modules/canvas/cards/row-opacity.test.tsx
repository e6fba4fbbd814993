/*
 * Follows the opacity slider in the Items panel through selection, dragging and deselection, with
 * the canvas module's own row parts registered. Fake timers step over the 500 ms that a row waits
 * before its slider comes or goes. Two images are loaded, so the test can see the slider move from
 * one row to the other.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { ItemsPanel } from "#interface/shell-ui/items/items-panel.tsx";
import { registerItemRowPart } from "#interface/ui-modules/item-row-parts.ts";
import { documentStore } from "#store/document/document-store.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { referenceImageOf } from "#test/support/values/reference-images.ts";

import { canvasStore } from "../canvas-store.ts";
import { canvasUiModule } from "../canvas-ui-module.ts";

/**
 * The label starts with the name of the step, so it tells whose row has the slider.
 */
const sliders = (): readonly (string | null)[] =>
  screen.queryAllByRole("slider").map((slider) => slider.getAttribute("aria-label"));

beforeEach(() => {
  vi.useFakeTimers();
  documentStore.getState().attachKernel(new ScriptedKernel());
  documentStore.getState().loadDocument([referenceImageOf("Top"), referenceImageOf("Side")]);
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

it("has the opacity of the selected image in its row, and moves no row during a double click", () => {
  for (const part of canvasUiModule.itemRowParts ?? []) registerItemRowPart(part);
  render(<ItemsPanel />);
  fireEvent.click(screen.getByText("Top"));
  act(() => void vi.advanceTimersByTime(600));
  expect(sliders()).toEqual(["Top opacity"]);
  fireEvent.click(screen.getByText("Side"));
  // After 300 ms the old slider must still be in place, or the rows would shift between the two
  // clicks of a double click. Another 300 ms pass the 500.
  act(() => void vi.advanceTimersByTime(300));
  expect(sliders()).toEqual(["Top opacity"]);
  act(() => void vi.advanceTimersByTime(300));
  expect(sliders()).toEqual(["Side opacity"]);
  const slider = screen.getByRole("slider");
  fireEvent.change(slider, { target: { value: "40" } });
  // Letting go stores the value: 40 % becomes 0.4 on the second image, and the first keeps its 1.
  fireEvent.pointerUp(slider);
  expect(documentStore.getState().features).toMatchObject([{ opacity: 1 }, { opacity: 0.4 }]);
  // This drag is never let go. Clearing the selection removes the slider in the middle of it, and
  // the preview must go with it.
  fireEvent.change(slider, { target: { value: "5" } });
  act(() => documentStore.getState().clearSelection());
  act(() => void vi.advanceTimersByTime(600));
  expect([sliders(), canvasStore.getState().opacityPreview]).toEqual([[], null]);
});
