/*
 * Supplies the picture under the strokes: the live view drawn afresh without its grid, or a plain
 * light area if there is no view or drawing it fails.
 */
import { liveViewportSize, renderViewPixels } from "#view/capture/view-capture.ts";

import type { Pixels } from "./compose-markup.ts";

const LONGEST_SIDE = 1280;
const SHORTEST_SIDE = 16;
const NO_VIEW = { width: 960, height: 640 };
const BLANK = [245, 246, 248, 255] as const;

/** What the user sees, as they begin to draw over it. */
export async function captureMarkupBackground(): Promise<Pixels> {
  const view = liveViewportSize();
  const size = view ?? NO_VIEW;
  // Only ever shrinks: 2560 × 1440 is halved to 1280 × 720, while a smaller view keeps its size.
  const scale = Math.min(1, LONGEST_SIDE / Math.max(size.width, size.height));
  const width = Math.max(SHORTEST_SIDE, Math.round(size.width * scale));
  const height = Math.max(SHORTEST_SIDE, Math.round(size.height * scale));
  if (view) {
    try {
      // The await is needed: without it a rejected promise would leave the function past the
      // catch.
      return await renderViewPixels({ width, height, transparent: false, grid: false });
    } catch {
      // The strokes still tell something.
    }
  }
  const rgba = new Uint8ClampedArray(4 * width * height);
  for (let at = 0; at < rgba.length; at += 4) rgba.set(BLANK, at);
  return { rgba, width, height };
}
