/*
 * Shows the strokes over the view and records new ones. Pointer events become fractions of the
 * layer's size and go to quickEditStore, whose state is drawn back as polylines. While the user is
 * drawing, the layer also takes the undo key before other listeners. Apart from drawing, it
 * reports each release of the main button over the view to the store.
 */
import { useEffect, type PointerEvent, type ReactNode } from "react";

import { clamp } from "#foundation/basics/math/clamp.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { useWindowKeys } from "#interface/kit/use-window-keys.ts";
import type { ViewportHost } from "#interface/ui-modules/page-overlays.ts";
import { shortcutKeyFromEvent } from "#store/commands/key-strings.ts";
import { commandForKey } from "#store/commands/shortcuts.ts";
import { useSelected } from "#store/use-selected.ts";

import { strokeWidth } from "./compose-markup.ts";
import { noteViewPointerUp, quickEditActions, quickEditStore } from "./quick-edit-store.ts";

import "./quick-edit.css";

/**
 * With a left edge at 100 and a width of 800, a pointer at 300 gives 0.25. Clamping keeps a stroke
 * on the edge when the captured pointer leaves the view.
 */
const placeIn = ({ clientX, clientY, currentTarget }: PointerEvent): Vec2 => {
  const { left, top, width, height } = currentTarget.getBoundingClientRect();
  return [clamp((clientX - left) / width, 0, 1), clamp((clientY - top) / height, 0, 1)];
};

/** Whoever draws means the last stroke, not a step of the History. */
function takeUndo(event: KeyboardEvent): void {
  const { drawing, strokes } = quickEditStore.getState();
  // In a text field, undo belongs to the text, even while drawing is on.
  const isTyping = event.target instanceof Element && event.target.matches("input, textarea, [contenteditable]");
  if (!drawing || strokes.length === 0 || isTyping) return;
  // The key is looked up among the commands, not compared with a fixed one, so it follows whatever
  // shortcut undo has.
  if (commandForKey(shortcutKeyFromEvent(event) ?? "", "model")?.id !== "edit.undo") return;
  event.preventDefault();
  event.stopPropagation();
  quickEditActions.eraseLastStroke();
}

/** What the user draws over the view. */
export function MarkupInkLayer({ host: { element } }: { readonly host: Pick<ViewportHost, "element"> }): ReactNode {
  const { open, drawing, strokes } = useSelected(quickEditStore, (state) => state);
  // It must come first: stopping the event is of no use once the History has acted on it.
  useWindowKeys(takeUndo, { first: true });
  useEffect(() => {
    const note = ({ button, target }: globalThis.PointerEvent): void => {
      if (button === 0 && target instanceof Node && element.contains(target)) noteViewPointerUp();
    };
    const listening = new AbortController();
    // Listening on the window in the capture phase sees the release even if an element below stops
    // the event.
    window.addEventListener("pointerup", note, { capture: true, signal: listening.signal });
    return () => listening.abort();
  }, [element]);
  // Strokes stay visible after the card is closed, until they are cleared.
  if (!open && strokes.length === 0) return null;

  const { clientWidth: width, clientHeight: height } = element;
  return (
    <svg
      className="ov-markup-ink"
      aria-hidden
      data-drawing={drawing || undefined}
      strokeWidth={strokeWidth(width, height)}
      onPointerDown={(event) => {
        // Without drawing, the press is left to the view. A mouse must use its main button; touch
        // and pen are taken as they come.
        if (!drawing || (event.pointerType === "mouse" && event.button !== 0)) return;
        event.stopPropagation();
        // Capture keeps the moves coming when the pointer leaves the layer, and it is also the
        // mark by which onPointerMove tells a stroke from mere hovering.
        event.currentTarget.setPointerCapture(event.pointerId);
        quickEditActions.beginStroke(placeIn(event));
      }}
      onPointerMove={(event) => {
        if (event.currentTarget.hasPointerCapture(event.pointerId)) quickEditActions.extendStroke(placeIn(event));
      }}
    >
      {strokes.map(({ points }, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- strokes are only added at the end
        <polyline key={index} points={polylineOf(points, width, height)} />
      ))}
    </svg>
  );
}

/** A dot needs a second point to be drawn. */
const polylineOf = (points: readonly Vec2[], width: number, height: number): string =>
  [...points, ...points.slice(0, points.length === 1 ? 1 : 0)]
    .map(([x, y]) => `${(x * width).toFixed(1)},${(y * height).toFixed(1)}`)
    .join(" ");
