/*
 * Checks that the size presets survive the way into the settings and back, what pixels they
 * resolve to, and how picture names are built.
 */
import { expect, it } from "vitest";

import { parseImageExportSettings } from "#foundation/viewing/preferences/image-export-settings.ts";

import { imageFileName } from "./image-file-name.ts";
import { IMAGE_SIZE_PRESETS, resolveImageSize, sizePresetOf, withSizePreset } from "./image-size.ts";

it("resolves every size that is offered", () => {
  const settings = parseImageExportSettings({ width: 300, height: 200 });
  const sizes = IMAGE_SIZE_PRESETS.map(({ value }) => {
    const chosen = withSizePreset(settings, value);
    expect(sizePresetOf(chosen)).toBe(value);
    // The fractional width shows that rounding comes after scaling: 1000.4 × 2 is 2000.8 and gives
    // 2001, where rounding first would give 2000.
    return Object.values(resolveImageSize(chosen, { width: 1000.4, height: 600 })).join("x");
  });
  expect(sizes).toEqual([
    "1000x600",
    "2001x1200",
    "3001x1800",
    "4002x2400",
    "1920x1080",
    "2560x1440",
    "3840x2160",
    "300x200",
  ]);
});

it("names a picture after its project and the time", () => {
  // Months count from 0, so 2 is March. The constructor takes local time, as the name does, so the
  // result is the same in any time zone.
  const time = new Date(2026, 2, 7, 9, 5);
  expect([" a/b:c ", "  "].map((name) => imageFileName(name, time))).toEqual([
    "a_b_c 2026-03-07 09-05",
    "View 2026-03-07 09-05",
  ]);
});
