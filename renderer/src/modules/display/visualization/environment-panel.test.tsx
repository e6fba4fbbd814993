/*
 * Checks two things that the environment controls must keep: a slider position at the end of its
 * range, and a focus pick that ends when its button is left or Escape is pressed.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, it } from "vitest";

import { focusPickStore, setEnvironment } from "../environment/environment-actions.ts";

import { EnvironmentPanel } from "./environment-panel.tsx";
import { VisualizationIsland } from "./visualization-island.tsx";
import { openVisualization } from "./workspace.ts";

afterEach(cleanup);

it("keeps the light where its slider ends", () => {
  // A negative azimuth is shown a full turn on: −90 + 360 = 270. The 360 set next must not wrap to
  // 0, or the thumb would jump to the other end.
  setEnvironment({ preset: "daylight", sunAzimuth: -90 });
  render(<EnvironmentPanel />);
  const direction = screen.getByRole("slider", { name: "Light direction" });
  expect(direction).toHaveProperty("value", "270");
  fireEvent.change(direction, { target: { value: "360" } });
  expect(direction).toHaveProperty("value", "360");
});

it.each([
  ["at Escape", () => userEvent.keyboard("{Escape}")],
  ["on the other tab", () => userEvent.click(screen.getByRole("tab", { name: "Materials" }))],
])("gives up the pick of a focus point %s", async (_, leave) => {
  // The workspace must be open before rendering, because the island draws nothing while it is
  // closed.
  openVisualization("environment");
  render(<VisualizationIsland />);
  await userEvent.click(screen.getByRole("button", { name: "Pick focus point" }));
  expect(focusPickStore.getState().isOn).toBe(true);
  await leave();
  expect(focusPickStore.getState().isOn).toBe(false);
});
