import type { DOMAttributes, PointerEvent, SyntheticEvent } from "react";

import { samplePointer } from "#interface/viewport/pointer-sample.ts";

import type { SketchPointer } from "./gesture.ts";
import type { GizmoHandle } from "./gizmo-gesture.ts";
import type { SketchInput } from "./sketch-input.ts";

const readPointer = (event: PointerEvent): SketchPointer => ({
  ...samplePointer(event),
  pressure: event.pressure,
  sizePx: Math.max(event.width, event.height),
});

/** A pen reports far more often than the page draws. */
function readTrail(event: PointerEvent, newest: SketchPointer): readonly SketchPointer[] {
  const samples = event.nativeEvent.getCoalescedEvents?.() ?? [];
  const earlier = ({ clientX, clientY, timeStamp, pressure }: globalThis.PointerEvent): SketchPointer => ({
    ...newest,
    place: [clientX, clientY],
    time: timeStamp,
    pressure,
  });
  return [...samples.slice(0, -1).map(earlier), newest];
}

function gizmoHandleAt({ target }: SyntheticEvent): GizmoHandle | undefined {
  if (!(target instanceof Element)) return undefined;
  if (target.matches("[data-text-gizmo-move]")) return "move";
  return target.matches("[data-text-gizmo-rotate]") ? "rotate" : undefined;
}

/** A text can still be written while its handles move or turn it. */
const isTextWritten = (): boolean => document.activeElement?.matches("[data-written-text]") ?? false;

/** Leaves whatever has the focus, so that what was typed counts first. Answers whether a tool got by that what the click would give it. */
function leaveField(): boolean {
  const field = document.activeElement;
  const givesValue = field instanceof HTMLInputElement && field.matches("[data-tool-value]") && field.value !== "";
  if (field instanceof HTMLElement) field.blur();
  return givesValue;
}

/** For the overlay's element. What the sketch uses doesn't reach the view around it, which would take the pointer. */
export const pointerHandlers = (input: SketchInput): DOMAttributes<HTMLElement> => ({
  onPointerDown(event) {
    const handle = gizmoHandleAt(event);
    const endsTyping = !(handle && isTextWritten()) && leaveField() && event.button === 0;
    if (!endsTyping && !input.press(readPointer(event), handle)) return;
    event.stopPropagation();
    event.currentTarget.setPointerCapture(event.pointerId);
  },
  // The page would take the focus from a field that the press has just opened, or left open.
  onMouseDown: (event) => (event.target === event.currentTarget || gizmoHandleAt(event)) && event.preventDefault(),
  onPointerMove(event) {
    const pointer = readPointer(event);
    if (input.move(pointer, readTrail(event, pointer))) event.stopPropagation();
  },
  onPointerUp: (event) => input.release(readPointer(event)) && event.stopPropagation(),
  onPointerCancel: (event) => input.cancel({ id: event.pointerId }) && event.stopPropagation(),
  // A finger leaves whenever it is lifted; the place of its tap still gives typed values their direction.
  onPointerLeave: ({ pointerType }) => pointerType === "mouse" && input.leave(),
  onDoubleClick: ({ clientX, clientY }) => input.doubleClick([clientX, clientY]),
});
