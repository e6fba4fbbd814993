/*
 * Checks the gallery in a real browser, since contrast, focus and positions depend on actual
 * styles and layout. One test computes contrast from the theme's colour tokens, another runs axe
 * with popups closed and open, and the last follows a popover by keyboard in a narrow window.
 * Theme and accent are set directly on the page, without the preferences store.
 */
import { cleanup, render, screen } from "@testing-library/react";
import axe from "axe-core";
import { afterEach, expect, it } from "vitest";
import { page, userEvent } from "vitest/browser";

import { applyAccent, applyTheme } from "../apply-theme.ts";

import { Gallery } from "./gallery.tsx";

afterEach(cleanup);

const THEMES = ["dark", "light"] as const;

/**
 * Painting one pixel lets the browser turn whatever notation the token uses into sRGB bytes. These
 * are made linear and weighted as WCAG defines it. The 0.05 of the contrast formula is already
 * added, so two results can simply be divided: white over black gives 1.05 / 0.05 = 21.
 */
function luminance(token: string): number {
  const context = new OffscreenCanvas(1, 1).getContext("2d");
  if (!context) throw new Error("No canvas");
  context.fillStyle = getComputedStyle(document.documentElement).getPropertyValue(`--ov-${token}`);
  context.fillRect(0, 0, 1, 1);
  const [r = 0, g = 0, b = 0] = [...context.getImageData(0, 0, 1, 1).data].map((byte) =>
    byte <= 10 ? byte / 255 / 12.92 : ((byte / 255 + 0.055) / 1.055) ** 2.4,
  );
  return 0.2126 * r + 0.7152 * g + 0.0722 * b + 0.05;
}

const SURFACES = ["bg-void", "bg-chrome", "bg-panel", "bg-control", "bg-hover"];
/**
 * Every ink of a row is tested on every ground of that row, so the first row alone makes 8 × 5 =
 * 40 pairs. Text needs 4.5, lines and marks need 3.
 */
const PAIRS: readonly [inks: string[], grounds: string[], least: number][] = [
  [
    ["fg-strong", "fg-default", "fg-muted", "fg-subtle", "accent-text", "error-text", "warning", "success"],
    SURFACES,
    4.5,
  ],
  [["fg-strong", "fg-default"], ["bg-pressed", "accent-tint"], 4.5],
  [["fg-on-fill"], ["accent-aa-fill", "danger-fill"], 4.5],
  [["error-text"], ["error-tint"], 4.5],
  [["line-strong", "error"], SURFACES, 3],
];

it.each(THEMES)("has enough contrast with every accent in the %s theme", (theme) => {
  applyTheme(theme);
  for (const accent of ["teal", "violet", "green", "pink", "blue"] as const) {
    applyAccent(accent, theme);
    for (const [inks, grounds, least] of PAIRS) {
      for (const [ink, ground] of inks.flatMap((one) => grounds.map((other) => [one, other] as const))) {
        // Ink may be lighter or darker than its ground, so the larger of the ratio and its inverse
        // counts.
        const ratio = luminance(ink) / luminance(ground);
        expect(Math.max(ratio, 1 / ratio), `${accent}: ${ink} on ${ground}`).toBeGreaterThanOrEqual(least);
      }
    }
  }
});

async function seriousViolations(): Promise<string[]> {
  // Half faded in, nothing has its contrast.
  for (const animation of document.getAnimations()) animation.cancel();
  const { violations } = await axe.run(document.body);
  return violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}

it.each(THEMES)("is accessible in the %s theme, also with popups open", async (theme) => {
  await page.viewport(1400, 900);
  applyTheme(theme);
  render(<Gallery />);
  await userEvent.click(screen.getByRole("button", { name: "Menu" }));
  // Down skips the disabled Paste and reaches Display; right enters its submenu.
  await userEvent.keyboard("{ArrowDown}{ArrowRight}");
  expect(document.activeElement?.textContent).toBe("Edges");
  expect(await seriousViolations()).toEqual([]);
  // Choosing an entry in the submenu has to close the whole menu and return focus to its button.
  await userEvent.keyboard("{Enter}");
  expect(screen.queryByRole("menu")).toBeNull();
  expect(document.activeElement?.textContent).toBe("Menu");
  await userEvent.click(screen.getByRole("button", { name: "Dialog" }));
  expect(await seriousViolations()).toEqual([]);
});

it("keeps a popover in a narrow window, and open while its list is used", async () => {
  await page.viewport(320, 600);
  render(<Gallery />);
  await userEvent.click(screen.getByRole("button", { name: "Popover" }));
  await userEvent.keyboard("{ArrowDown}");
  await userEvent.click(screen.getByRole("option", { name: "Close fit" }));
  // The window is 320 wide, which leaves a margin of at least 8.
  expect(screen.getByRole("dialog").getBoundingClientRect().right).toBeLessThanOrEqual(312);
  // Up from "Close fit" skips the disabled entry. The first Escape closes just the reopened list,
  // the second the popover.
  await userEvent.keyboard("{ArrowDown}{ArrowUp}{Enter}{ArrowDown}{Escape}");
  expect(screen.getByRole("combobox", { name: "Hole fit" }).textContent).toBe("Loose fit");
  await userEvent.keyboard("{Escape}");
  expect(screen.queryByRole("dialog")).toBeNull();
});
