import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import { extensionRegistry } from "./extension-registry.ts";

/** A tap, or a click without a drag, in logical pixels of the page. */
export interface ViewportTap {
  readonly clientX: number;
  readonly clientY: number;
  /** 2 for the second of a double tap. */
  readonly count: number;
  readonly pointerType: "mouse" | "pen" | "touch";
  readonly additive?: boolean;
}

/** From where the user began it to where it ended, in logical pixels of the view. */
export interface ViewportBox {
  readonly x0: number;
  readonly y0: number;
  readonly x1: number;
  readonly y1: number;
}

/** A module's own way to use the view, such as drawing a sketch. What it answers true to goes no further. */
export interface ViewportMode {
  readonly id: string;
  /** Steps of the history that the mode shows itself. */
  hiddenFeatureIds?(): readonly string[];
  ownsKeyboard?(): boolean;
  openOnDoubleClick?(item: SelectionItem): boolean;
  tap?(tap: ViewportTap): boolean;
  boxSelect?(box: ViewportBox, additive: boolean): boolean;
  /** While the user draws on a plane. */
  drawingPlaneNormal?(): Vec3 | null;
}

const modes = extensionRegistry<ViewportMode>("Viewport mode");

export const registerViewportMode = modes.register;

export const viewportModeHiddenFeatureIds = (): readonly string[] =>
  modes.all().flatMap((mode) => mode.hiddenFeatureIds?.() ?? []);

export const viewportModeOwnsKeyboard = (): boolean => modes.all().some((mode) => mode.ownsKeyboard?.());

export const viewportModeOpensOnDoubleClick = (item: SelectionItem): boolean =>
  modes.all().some((mode) => mode.openOnDoubleClick?.(item));

export const viewportModeTap = (tap: ViewportTap): boolean => modes.all().some((mode) => mode.tap?.(tap));

export const viewportModeBoxSelect = (box: ViewportBox, additive: boolean): boolean =>
  modes.all().some((mode) => mode.boxSelect?.(box, additive));

/** Null while nothing is drawn on a plane. */
export function drawingPlaneNormal(): Vec3 | null {
  for (const mode of modes.all()) {
    const normal = mode.drawingPlaneNormal?.();
    if (normal) return normal;
  }
  return null;
}
