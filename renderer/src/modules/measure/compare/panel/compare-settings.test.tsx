/*
 * Types arrow keys into the rendered tolerance field and checks both the stored value and the
 * lower limit.
 */
import { render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, it } from "vitest";

import { useSelected } from "#store/use-selected.ts";

import { compareMeshStore } from "../compare-store.ts";

import { CompareSettings } from "./compare-settings.tsx";

/**
 * Subscribes to the real store, so that a committed value comes back into the field.
 */
const Settings = () => <CompareSettings state={useSelected(compareMeshStore, (state) => state)} />;

it("steps the tolerance with the arrow keys, but never down to nothing", async () => {
  render(<Settings />);
  const field = screen.getByLabelText("Deviation tolerance");
  await userEvent.type(field, "{ArrowUp}{Enter}");
  expect(compareMeshStore.getState().tolerance).toBe(0.25);
  // Six steps of 0.05 down from 0.25 would end at -0.05.
  await userEvent.type(field, "{ArrowDown>6/}");
  expect(field).toHaveProperty("value", "0.001");
});
