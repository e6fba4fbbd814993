/*
 * Translates between the one list of sizes in the dialog and the settings, which keep `size`,
 * `scale`, `width` and `height` apart, and works out the final pixels. A preset goes into the
 * settings through withSizePreset, comes back through sizePresetOf, and resolveImageSize does the
 * sums.
 */
import type { ImageExportSettings } from "#foundation/viewing/preferences/image-export-settings.ts";

interface Size {
  readonly width: number;
  readonly height: number;
}

/** A size, or how many times that of the view. */
export const IMAGE_SIZE_PRESETS = [
  { value: "view:1", label: "View size" },
  { value: "view:2", label: "View size × 2" },
  { value: "view:3", label: "View size × 3" },
  { value: "view:4", label: "View size × 4" },
  { value: "1920x1080", label: "Full HD (1920 × 1080)" },
  { value: "2560x1440", label: "QHD (2560 × 1440)" },
  { value: "3840x2160", label: "4K (3840 × 2160)" },
  { value: "custom", label: "Custom…" },
] as const;
export type ImageSizePreset = (typeof IMAGE_SIZE_PRESETS)[number]["value"];

/**
 * A view size with scale 2 gives "view:2"; for the other sizes the scale is ignored.
 */
export const sizePresetOf = ({ size, scale }: ImageExportSettings): ImageSizePreset =>
  size === "view" ? `view:${scale}` : size;

const SCALES = { "view:1": 1, "view:2": 2, "view:3": 3, "view:4": 4 } as const;

export function withSizePreset(settings: ImageExportSettings, preset: ImageSizePreset): ImageExportSettings {
  // Spelled out one by one so that the type narrows to the keys of SCALES.
  if (preset === "view:1" || preset === "view:2" || preset === "view:3" || preset === "view:4") {
    return { ...settings, size: "view", scale: SCALES[preset] };
  }
  // Width, height and scale stay in the settings, so a custom 300 × 200 is still there after a
  // detour through Full HD.
  return { ...settings, size: preset };
}

/** In pixels; the view's size is in logical ones. */
export function resolveImageSize({ size, scale, width, height }: ImageExportSettings, view: Size): Size {
  if (size === "custom") return { width, height };
  if (size === "view") {
    // At least one pixel, even for a view of no width or height.
    const scaled = (length: number): number => Math.max(1, Math.round(scale * length));
    return { width: scaled(view.width), height: scaled(view.height) };
  }
  // "1920x1080" gives 1920 and 1080. The defaults of 1 are there for the type checker, as each
  // fixed size has both parts.
  const [fixedWidth = 1, fixedHeight = 1] = size.split("x").map(Number);
  return { width: fixedWidth, height: fixedHeight };
}
