import type { PointerEvent } from "react";

import type { PointerSample } from "#view/input/pointer-event.ts";

/** What the view needs to know of an event of the page. */
export const samplePointer = (event: PointerEvent): PointerSample => ({
  id: event.pointerId,
  type: event.pointerType === "pen" || event.pointerType === "touch" ? event.pointerType : "mouse",
  place: [event.clientX, event.clientY],
  button: event.button,
  buttons: event.buttons,
  modifiers: { shift: event.shiftKey, ctrl: event.ctrlKey || event.metaKey, alt: event.altKey },
  time: event.timeStamp,
});
