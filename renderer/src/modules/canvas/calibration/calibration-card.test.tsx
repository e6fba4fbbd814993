/*
 * Drives the calibration card through the real canvas and document stores, with a scripted kernel
 * behind them. Every test begins with two points 20 mm apart on an image 100 mm wide, so the card
 * is already asking for the distance. The tests type without clicking first, since the field takes
 * the focus when it appears. Results are read from the stores: whether calibration has ended, and
 * how wide the image step is.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeEach, expect, it } from "vitest";

import { documentStore } from "#store/document/document-store.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { referenceImageOf } from "#test/support/values/reference-images.ts";

import { addCalibrationPoint, canvasStore, startCalibration } from "../canvas-store.ts";

import { CalibrationCard } from "./calibration-card.tsx";

const IMAGE = referenceImageOf("photo", { name: "Photo" });
const width = (): unknown => Object(documentStore.getState().features[0]).width;

beforeEach(() => {
  documentStore.getState().attachKernel(new ScriptedKernel());
  documentStore.getState().loadDocument([IMAGE]);
  startCalibration("photo");
  addCalibrationPoint([0, 0]);
  addCalibrationPoint([20, 0]);
  render(<CalibrationCard />);
});
afterEach(cleanup);

it("takes back what was typed with the first Escape, and ends with the second", async () => {
  await userEvent.keyboard("55{Escape}");
  expect(screen.getByRole("spinbutton")).toHaveProperty("value", "20.00");
  await userEvent.keyboard("{Escape}");
  expect([canvasStore.getState().calibration, width()]).toEqual([null, 100]);
});

it("applies no distance but the one that can be read", async () => {
  const apply = screen.getByRole("button", { name: "Apply" });
  await userEvent.keyboard("40 cm");
  await userEvent.click(apply);
  expect([canvasStore.getState().calibration?.points.length, width()]).toEqual([2, 100]);
  // Three Backspaces leave "40" of "40 cm". That is twice the picked 20 mm, so the width doubles
  // from 100 to 200.
  await userEvent.type(screen.getByRole("spinbutton"), "{Backspace>3/}");
  await userEvent.click(apply);
  expect([canvasStore.getState().calibration, width()]).toEqual([null, 200]);
});
