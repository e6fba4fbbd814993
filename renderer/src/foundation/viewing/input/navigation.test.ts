/*
 * Checks how presses, held keys, second buttons and wheel turns become camera actions under the
 * different schemes. Most cases look a scheme up by its id and compare the outcome with a small
 * table, so a changed binding shows up here as a changed row.
 */
import { expect, it } from "vitest";

import { NAVIGATION_PRESET_IDS } from "../preferences/preferences.ts";

import {
  chordAction,
  describeNavigationPreset,
  isSelectBinding,
  isWheelZoomReversed,
  leftButtonNavigates,
  modifierDragAction,
  mouseBindingAction,
  NAVIGATION_PRESETS,
  navigationPresetById,
  presetForPointer,
  wheelZoomFactor,
} from "./navigation.ts";

/**
 * Each letter stands for one held key: "sc" is Shift with Ctrl, and "" is none.
 */
const keys = (held: string) => ({ shift: held.includes("s"), ctrl: held.includes("c"), alt: held.includes("a") });

it("offers a scheme for every setting", () => {
  expect(NAVIGATION_PRESETS.map(({ id }) => id)).toEqual(NAVIGATION_PRESET_IDS);
  // An unknown id gives the default scheme instead of failing.
  expect(navigationPresetById("gone").id).toBe("vovarovad");
});

// The third row has no binding for Shift with Ctrl, although each key alone has one: modifiers
// must match exactly.
it.each([
  ["vovarovad", 0, "", "orbit"],
  ["vovarovad", 0, "c", "orbit"],
  ["vovarovad", 0, "sc", null],
  ["vovarovad", 2, "s", "select"],
  ["alias", 2, "sa", "zoom"],
  ["solidworks", 1, "s", "zoom"],
  ["redov3eClassic", 0, "a", "zoom"],
] as const)("in %s, button %i with the keys “%s” means %s", (id, button, held, action) => {
  expect(mouseBindingAction(navigationPresetById(id), button, keys(held))).toBe(action);
});

it("lets a pen's tip select, and navigate with one key", () => {
  // Only the default scheme is exchanged for a pen; any other choice stays.
  const chosen = ["vovarovad", "fusion"].map((id) => presetForPointer(navigationPresetById(id), "pen").id);
  expect(chosen).toEqual(["redov3e", "fusion"]);
  expect(["s", "c", "a", "", "sa"].map((held) => modifierDragAction(keys(held)))).toEqual([
    "orbit",
    "pan",
    "zoom",
    null,
    null,
  ]);
});

it("tells a sketch which presses it may take", () => {
  const schemes = ["vovarovad", "redov3e"].map(navigationPresetById);
  // With no key held, the right button selects in the first scheme and orbits in the second; the
  // left button does the reverse.
  expect(schemes.map((scheme) => isSelectBinding(scheme, 2, keys("")))).toEqual([true, false]);
  expect(schemes.map((scheme) => leftButtonNavigates(scheme, keys("")))).toEqual([true, false]);
  expect(schemes.map((scheme) => leftButtonNavigates(scheme, keys("sc")))).toEqual([false, false]);
});

it("switches a drag while a second button is held", () => {
  // Bits of the set of held buttons, in which right comes before middle, unlike the button
  // numbers.
  const [left, right, middle] = [1, 2, 4];
  const scheme = navigationPresetById("nx");
  expect([middle | right, middle | left, middle].map((held) => chordAction(scheme, 1, held))).toEqual([
    "pan",
    "zoom",
    null,
  ]);
  // The chords of this scheme start from the middle button, so a drag begun with the left one has
  // none.
  expect(chordAction(scheme, 0, left | middle)).toBeNull();
});

// Three lines are 100 pixels, and 100 · 0.0012 = 0.12. The pinch would reach 100 · 0.01 = 1 and is
// cut to 0.2; nine pages would reach −1.08 and are cut to −0.5.
it.each([
  ["three lines towards the user", { deltaY: 3, deltaMode: 1 }, false, Math.exp(0.12)],
  ["the same, reversed", { deltaY: 3, deltaMode: 1 }, true, Math.exp(-0.12)],
  ["a pinch, which is never reversed", { deltaY: 100, ctrlKey: true }, true, Math.exp(0.2)],
  ["a page and more", { deltaY: -9, deltaMode: 2 }, false, Math.exp(-0.5)],
  ["a turn to the side", { deltaX: 50 }, false, 1],
  ["a turn that Shift made one to the side", { deltaX: 50, shiftKey: true }, false, Math.exp(0.06)],
  ["nonsense", { deltaY: Number.NaN }, false, 1],
])("zooms for %s", (_turn, event, reversed, factor) => {
  const still = { deltaX: 0, deltaY: 0, deltaMode: 0, shiftKey: false, ctrlKey: false };
  expect(wheelZoomFactor({ ...still, ...event }, reversed)).toBeCloseTo(factor, 12);
});

// This scheme zooms in towards the user, so the setting turns it back to the usual direction.
it("reverses a wheel that is reversed already", () => {
  const reversed = [false, true].map((reverseWheelZoom) =>
    isWheelZoomReversed(navigationPresetById("nx"), { reverseWheelZoom }),
  );
  expect(reversed).toEqual([true, false]);
});

const told = (id: string) =>
  describeNavigationPreset(navigationPresetById(id)).map(({ gesture, action }) => `${gesture}: ${action}`);

it("tells the gestures worth knowing", () => {
  expect(told("vovarovad")).toEqual([
    "Left drag: Orbit",
    "Shift + Left drag: Pan",
    "Middle drag: Pan",
    "Right drag: Box select",
    "Wheel away from you: Zoom in",
  ]);
  expect(told("nx").slice(-3)).toEqual([
    "Middle held + Right drag: Pan",
    "Middle held + Left drag: Zoom",
    "Wheel towards you: Zoom in",
  ]);
  // The middle button alone pans already, so the longer gesture is left out.
  expect(told("alias")).not.toContain("Shift + Alt + Middle drag: Pan");
});
