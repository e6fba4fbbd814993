/*
 * Renders the display group as a menu and checks that the active mode alone is ticked, while a
 * toggle that is on, such as the grid, tells its state by its label "Hide grid" instead.
 */
import { render, screen } from "@testing-library/react";
import { expect, it } from "vitest";

import { CommandGroupItems } from "#interface/shell-ui/top-bar/command-items.tsx";
import { installModules } from "#store/modules/install-modules.ts";

import { displayModule } from "../display-module.ts";

it("ticks the display mode, and nothing whose name says what a click does", () => {
  installModules([displayModule]);
  render(<CommandGroupItems group="display" />);
  expect(screen.getByText("Hide grid")).toBeDefined();
  expect(screen.getAllByRole("menuitemcheckbox", { checked: true }).map(({ textContent }) => textContent)).toEqual([
    expect.stringMatching(/^Shaded/u),
  ]);
});
