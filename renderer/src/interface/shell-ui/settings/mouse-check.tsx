import { useEffect, useRef, useState, type ReactNode } from "react";

import { isWheelZoomReversed, MIDDLE_BUTTON, navigationPresetById } from "#foundation/viewing/input/navigation.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { describeWheelEvent } from "./describe-wheel-event.ts";

const MOUSE_BUTTON_NAMES = ["Left", "Middle", "Right", "Back", "Forward"];

/** Shows what the browser reports, for people whose wheel or buttons don't do what they expect. */
export function MouseCheck(): ReactNode {
  const [text, setText] = useState("Turn the wheel or press a button here");
  const area = useRef<HTMLDivElement>(null);
  useEffect(() => (area.current ? listenToMouse(area.current, setText) : undefined), []);
  return (
    <div ref={area} role="status" aria-live="polite" aria-label="Mouse check" data-mouse-check="">
      {text}
    </div>
  );
}

/** The middle button would scroll, and the back button would leave the page. */
function holdBack(event: MouseEvent): void {
  if (event.button >= MIDDLE_BUTTON) event.preventDefault();
}

/** React's wheel listeners are passive, and couldn't keep the dialog from scrolling. */
function listenToMouse(area: HTMLElement, show: (text: string) => void): () => void {
  const listening = new AbortController();
  const options = { passive: false, signal: listening.signal };
  const turn = (event: WheelEvent): void => {
    event.preventDefault();
    const preferences = preferencesStore.getState();
    show(
      describeWheelEvent(event, isWheelZoomReversed(navigationPresetById(preferences.navigationPreset), preferences)),
    );
  };
  const press = ({ pointerType, button, type }: PointerEvent): void => {
    const name = MOUSE_BUTTON_NAMES[button] ?? `Button ${button}`;
    if (pointerType === "mouse") show(`${name} button ${type === "pointerdown" ? "down" : "up"}`);
  };
  area.addEventListener("wheel", turn, options);
  for (const type of ["pointerdown", "pointerup"] as const) area.addEventListener(type, press, options);
  for (const type of ["mousedown", "mouseup", "auxclick"] as const) area.addEventListener(type, holdBack, options);
  area.addEventListener("contextmenu", (event) => event.preventDefault(), options);
  return () => listening.abort();
}
