/*
 * Checks how stored settings are read and how a part's size is matched to a build volume. Each
 * settings row lists only the fields that should differ from the defaults, so `{}` expects the
 * plain defaults.
 */
import { expect, it } from "vitest";

import { defaultPrintSettings, parsePrintSettings } from "./print-settings.ts";
import { fitsBuildVolume } from "./printer-volumes.ts";

// " Doubloons! " is trimmed to ten characters and then cut to eight, which leaves "Doubloon".
it.each([
  [null, {}],
  [{ overhangAngleDeg: 90, minWallMm: Number.NaN, process: "cnc", currency: "  ", customVolume: "big", x: 1 }, {}],
  [
    { overhangAngleDeg: 89, minWallMm: 0 },
    { overhangAngleDeg: 89, minWallMm: 0 },
  ],
  [
    { material: "PETG", density: 0 },
    { material: "PETG", density: 1.27, costPerKg: 22 },
  ],
  [
    { material: "custom", density: 0 },
    { material: "custom", density: 1.24 },
  ],
  [{ currency: " Doubloons! " }, { currency: "Doubloon" }],
  [{ customVolume: [300, "a", 0] }, { customVolume: [300, 200, 200] }],
])("reads the stored settings %j", (stored, changed) => {
  expect(parsePrintSettings(stored)).toEqual({ ...defaultPrintSettings, ...changed });
});

// 1e-7 over 250 lies within the slack of 1e-6. A depth of 240 exceeds 210, so that part fits only
// when turned.
it.each([
  [[250 + 1e-7, 210, 220], true, false],
  [[205, 240, 100], false, true],
  [[260, 200, 100], false, false],
  [[10, 10, 221], false, false],
] as const)("tells whether %j fits straight or turned", (size, fits, fitsRotated) => {
  expect(fitsBuildVolume(size, [250, 210, 220])).toEqual({ fits, fitsRotated });
});
