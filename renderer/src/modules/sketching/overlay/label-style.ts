import type { CSSProperties } from "react";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

const within = (at: number, size: number): string => `clamp(0px, ${Math.round(at)}px - 50%, ${size}px - 100%)`;

/** Centres an element of the overlay on a place, but keeps it wholly inside the view, whatever its size. */
export function labelStyle(
  [x, y]: Vec2,
  { width, height }: { readonly width: number; readonly height: number },
): CSSProperties {
  return { translate: `${within(x, width)} ${within(y, height)}` };
}
