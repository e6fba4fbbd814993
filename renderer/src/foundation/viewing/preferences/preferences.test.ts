/*
 * Checks how stored preferences are read back: bad values give way to defaults one by one, good
 * ones survive, and some defaults win over stored values that the user never chose. A separate
 * group of cases checks which stored texts count as damaged, which is not the same as being
 * changed by reading.
 */
import { expect, it } from "vitest";

import {
  arePreferencesDamaged,
  DEFAULT_PREFERENCES,
  parsePreferences,
  twistRollEnabled,
  type Preferences,
} from "./preferences.ts";

/**
 * Goes through JSON text, since that is what the parser takes.
 */
const read = (stored: unknown): Preferences => parsePreferences(JSON.stringify(stored));

// Covers nothing stored, broken JSON, and valid JSON that isn't an object of settings.
it.each([null, "{", "[]", "null", "3"])("starts with the defaults when %j is stored", (text) => {
  expect(parsePreferences(text)).toEqual(DEFAULT_PREFERENCES);
  expect(DEFAULT_PREFERENCES).toMatchObject({ units: "mm", theme: "dark", fov: 45, snaps: { farEdges: true } });
});

// Without its flag, a stored "perspective" or "blender" doesn't count as a choice, but "adaptive"
// or "fusion" does. A flag that is stored as false wins over this, and a flag set to true can't
// save an unknown id.
it.each<[stored: object, expected: Partial<Preferences>]>([
  [{ projection: "perspective" }, { projection: "orthographic", projectionChosen: false }],
  [{ projection: "perspective", projectionChosen: true }, { projection: "perspective" }],
  [{ projection: "adaptive" }, { projection: "adaptive", projectionChosen: true }],
  [
    { projection: "adaptive", projectionChosen: false },
    { projection: "orthographic", projectionChosen: false },
  ],
  [{ navigationPreset: "fusion" }, { navigationPreset: "fusion", navigationPresetChosen: true }],
  [{ navigationPreset: "blender" }, { navigationPreset: "vovarovad", navigationPresetChosen: false }],
  [{ navigationPreset: "gone", navigationPresetChosen: true }, { navigationPreset: "vovarovad" }],
  [{ labels: "icons" }, { labels: "icons", labelsChosen: true }],
  [{ renderQuality: "standard" }, { renderQuality: "standard", renderQualityChosen: true }],
])("follows the default of today where the user never chose: %j", (stored, expected) => {
  expect(read(stored)).toMatchObject(expected);
});

// Values out of range go back to the default and aren't moved to the nearest limit: a grid step of
// 0.005 becomes 5, while 0.01 is kept. One bad coordinate discards the whole position, but lists
// and shortcuts lose only their bad entries. An empty shortcut is kept.
it.each<[stored: object, expected: Partial<Preferences>]>([
  [
    { fov: 9.5, gridStep: 0.005, units: "km" },
    { fov: 45, gridStep: 5, units: "mm" },
  ],
  [
    { fov: "60", gridStep: 0.01, units: "ft" },
    { fov: 45, gridStep: 0.01, units: "ft" },
  ],
  [{ measurePanelPosition: { x: 3, y: 20_001 } }, { measurePanelPosition: null }],
  [{ measurePanelPosition: { x: 3, y: 0 } }, { measurePanelPosition: { x: 3, y: 0 } }],
  [{ shortcuts: { a: "", b: "x".repeat(41), ["c".repeat(81)]: "C", d: 1 } }, { shortcuts: { a: "" } }],
  [{ shortcuts: ["a"] }, { shortcuts: {} }],
  [{ collapsedPanels: ["a", "b".repeat(41), "a", 1, "c"] }, { collapsedPanels: ["a", "c"] }],
  [{ snaps: { points: false, midpoints: "no" } }, { snaps: { ...DEFAULT_PREFERENCES.snaps, points: false } }],
  [
    { imageExport: { size: "custom", scale: 5, width: 15, height: 720, grid: false } },
    { imageExport: { size: "custom", scale: 2, width: 1920, height: 720, transparent: false, grid: false } },
  ],
])("keeps what is good of %j", (stored, expected) => {
  // Compares the whole object, so a bad field that disturbed its neighbours would fail.
  expect(read(stored)).toEqual({ ...DEFAULT_PREFERENCES, ...expected });
});

// An unknown field isn't damage, and neither is a "perspective" without its flag, although reading
// replaces it.
it.each([
  ["{", true],
  ["[]", true],
  ['{"theme":"pink"}', true],
  ['{"gridStep":-1}', true],
  ['{"shortcuts":7}', true],
  ['{"projection":"perspective","fromLaterVersion":1}', false],
  [JSON.stringify({ ...DEFAULT_PREFERENCES, units: "in", measurePanelPosition: { x: 1, y: 2 } }), false],
])("tells damage from what is only old or new (%#)", (text, isDamaged) => {
  expect(arePreferencesDamaged(text)).toBe(isDamaged);
});

// Too long a list is cut, not refused.
it("keeps the first 40 ids of a list", () => {
  const ids = Array.from({ length: 50 }, (_, number) => `panel-${number}`);
  expect(read({ collapsedPanels: ids }).collapsedPanels).toEqual(ids.slice(0, 40));
});

it("rolls the view by touch only when the horizon may tilt", () => {
  // With nothing stored the horizon stays level, so the twist is off.
  expect([twistRollEnabled(read({})), twistRollEnabled(read({ keepZUp: false }))]).toEqual([false, true]);
});
