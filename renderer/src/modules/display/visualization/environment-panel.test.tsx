import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, it } from "vitest";

import { setEnvironment } from "../environment/environment-actions.ts";

import { EnvironmentPanel } from "./environment-panel.tsx";
import { VisualizationIsland } from "./visualization-island.tsx";
import { openVisualization } from "./workspace.ts";

afterEach(cleanup);

it("keeps the light where its slider ends", () => {
  setEnvironment({ preset: "daylight", sunAzimuth: -90 });
  render(<EnvironmentPanel />);
  const direction = screen.getByRole("slider", { name: "Light direction" });
  expect(direction).toHaveProperty("value", "270");
  fireEvent.change(direction, { target: { value: "360" } });
  expect(direction).toHaveProperty("value", "360");
});

it("gives up the pick of a focus point at Escape", async () => {
  openVisualization("environment");
  render(<VisualizationIsland />);
  await userEvent.click(screen.getByRole("button", { name: "Pick focus point" }));
  expect(screen.getByRole("button", { name: "Click a body…" })).toBeTruthy();
  await userEvent.keyboard("{Escape}");
  expect(screen.getByRole("button", { name: "Pick focus point" })).toBeTruthy();
});
