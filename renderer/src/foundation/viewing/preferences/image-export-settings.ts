import { fieldsOf } from "#foundation/basics/values/fields-of.ts";

import { booleanOr, numberWithin, oneOf } from "./stored-values.ts";

const IMAGE_SIZES = ["view", "1920x1080", "2560x1440", "3840x2160", "custom"] as const;

/** What was chosen last for an exported picture. */
export type ImageExportSettings = ReturnType<typeof parseImageExportSettings>;

export function parseImageExportSettings(value: unknown) {
  const stored = fieldsOf(value);
  return {
    size: oneOf(stored.size, IMAGE_SIZES, "view"),
    /** How many times the view's size, for "view". */
    scale: oneOf(stored.scale, [1, 2, 3, 4], 2),
    /** In pixels, for "custom". */
    width: pixels(stored.width, 1920),
    height: pixels(stored.height, 1080),
    transparent: booleanOr(stored.transparent, false),
    grid: booleanOr(stored.grid, true),
  } as const;
}

const pixels = (value: unknown, fallback: number): number =>
  Number.isInteger(value) ? numberWithin(value, 16, 16_384, fallback) : fallback;
