import type { ComponentType } from "react";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { extensionRegistry } from "#view/extensions/extension-registry.ts";
import type { ViewPort } from "#view/input/view-port.ts";

/** The 3D view, for what lies over it. Places are in logical pixels of the page. */
export interface ViewportHost extends ViewPort {
  /** Overlays stand inside it. */
  readonly element: HTMLElement;
  /** Hands fingers that the overlay doesn't want to the view, which goes on with them. */
  adoptTouches(touches: readonly { readonly id: number; readonly place: Vec2 }[]): void;
  openContextMenu(place: Vec2): void;
  /** For an overlay that keeps the pointer's moves to itself from now on. */
  endHover(): void;
}

/** Elements of the page that a module lays over the 3D view. */
export interface ViewportDomOverlay {
  readonly id: string;
  readonly order: number;
  /** Rendered again with every picture: `tick` counts them. */
  readonly component: ComponentType<{ readonly host: ViewportHost; readonly tick: number }>;
}

const overlays = extensionRegistry<ViewportDomOverlay>("Viewport DOM overlay");

export const registerViewportDomOverlay = overlays.register;
export const listViewportDomOverlays = overlays.all;
