/*
 * Reads the scene's colours from CSS custom properties, so that the style sheet stays their one
 * source. `PROPERTIES` maps each colour to its property, and `readSceneColours` reads them as they
 * stand at the call; after a change of theme it has to be called again.
 */
import { rgbOfHex } from "#view/scene/hex-colour.ts";
import type { SceneColours } from "#view/scene/scene-inputs.ts";

import "./scene-colours.css";

/**
 * `satisfies` makes a colour of `SceneColours` without a property here a type error. `light` is
 * left out because it is worked out from the background.
 */
const PROPERTIES = {
  background: "--ov-bg-void",
  gridMinor: "--ov-fg-subtle",
  gridMajor: "--ov-fg-muted",
  axisX: "--ov-axis-x",
  axisY: "--ov-axis-y",
  axisZ: "--ov-axis-z",
  bodyEdge: "--ov-geometry-edge-ink",
  selection: "--ov-geometry-selection",
  support: "--ov-geometry-support",
  hover: "--ov-geometry-hover",
  activePreview: "--ov-geometry-active-preview",
  sketchOutline: "--ov-accent-base",
  error: "--ov-error",
  wire: "--ov-fg-default",
} as const satisfies Readonly<Record<Exclude<keyof SceneColours, "light">, string>>;

/** The colours of the page's theme, for what isn't drawn by the page. */
export function readSceneColours(page: Element): SceneColours {
  const style = getComputedStyle(page);
  // The value of a custom property can carry white space around it, which would keep `longHex`
  // from matching.
  const read = (key: keyof typeof PROPERTIES) => rgbOfHex(longHex(style.getPropertyValue(PROPERTIES[key]).trim()));
  const background = read("background");
  // Green weighs most in `light`: parts 0, 1, 0 give 0.7152, above 0.5, while 1, 0, 0 give 0.2126.
  const [red, green, blue] = background;
  return {
    light: 0.2126 * red + 0.7152 * green + 0.0722 * blue > 0.5,
    background,
    gridMinor: read("gridMinor"),
    gridMajor: read("gridMajor"),
    axisX: read("axisX"),
    axisY: read("axisY"),
    axisZ: read("axisZ"),
    bodyEdge: read("bodyEdge"),
    selection: read("selection"),
    support: read("support"),
    hover: read("hover"),
    activePreview: read("activePreview"),
    sketchOutline: read("sketchOutline"),
    error: read("error"),
    wire: read("wire"),
  };
}

/** Style sheets that were made smaller write #abc for #aabbcc. */
const longHex = (text: string): string => text.replace(/^#(.)(.)(.)$/u, "#$1$1$2$2$3$3");
