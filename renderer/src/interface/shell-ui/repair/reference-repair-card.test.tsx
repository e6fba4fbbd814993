/*
 * Follows the repair card through one session: it shows once a session is open, gives way while a
 * sketch is being drawn, and comes back when the sketch is finished, without a second start.
 */
import { act, cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, it } from "vitest";

import { extrudeStep } from "#test/support/kernel/solid-steps.ts";
import { drawPlate, model, sketching, withSketching } from "#test/support/sketch/open-sketch.ts";

import { ReferenceRepairCard } from "./reference-repair-card.tsx";
import { referenceRepairStore } from "./repair-store.ts";

withSketching();
afterEach(cleanup);

const isShown = (): boolean => screen.queryByText("Fix Extrude 1") !== null;

it("makes room for the sketch that is to be the replacement, and asks for that again afterwards", async () => {
  model().loadDocument([extrudeStep("e", "gone")]);
  const missing = { kind: "profile", label: "sketch profile", path: ["profile"], ghost: null } as const;
  referenceRepairStore.getState().start({ featureId: "e", featureName: "Extrude 1", missing, total: 1 });
  render(<ReferenceRepairCard />);
  // Each reading is taken at its own moment, as the later steps change the screen; the assertion
  // then compares the whole sequence.
  const shown = [isShown()];
  act(() => void sketching().begin({ plane: "XY" }));
  shown.push(isShown());
  await act(drawPlate);
  await act(() => sketching().finish());
  expect([...shown, isShown()]).toEqual([true, false, true]);
});
