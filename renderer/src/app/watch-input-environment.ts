/*
 * Works out from media queries, touch points and preferences which pointers the page has, and
 * keeps that in the input store and in attributes of the root element. Changed media queries and
 * changed preferences both lead to the same `update`, which computes everything anew. Pen events
 * join in by way of a preference: the first pen sets `penSeen`, and that change triggers an
 * update.
 */
import { classifyInputEnvironment, type InputEnvironment } from "#foundation/viewing/input/input-environment.ts";
import type { Preferences } from "#foundation/viewing/preferences/preferences.ts";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { palmRejector } from "#view/input/palm-rejector.ts";

const COARSE_POINTER = "(pointer: coarse)";
const ANY_COARSE_POINTER = "(any-pointer: coarse)";
const HOVER = "(hover: hover)";

/**
 * The preferences that `update` reads, `penSeen` by way of `readInputEnvironment`. One that is
 * read there but missing here would take effect only at the next update for another reason.
 */
const INPUT_PREFERENCES = [
  "tabletLayout",
  "numericKeypad",
  "handedness",
  "penSeen",
] as const satisfies readonly (keyof Preferences)[];

/**
 * A cancelled pointer counts as lifted, since no `pointerup` follows it.
 */
const PEN_PHASES = [
  ["pointerdown", "down"],
  ["pointermove", "move"],
  ["pointerup", "up"],
  ["pointercancel", "up"],
] as const;

export function readInputEnvironment(page: Window): InputEnvironment {
  const isCoarse = page.matchMedia(COARSE_POINTER).matches;
  const isFine = page.matchMedia("(pointer: fine)").matches;
  // `pointer` asks about the primary device and `any-pointer` about all of them: a laptop with
  // mouse and touch screen can be "fine" here and still have `anyCoarse`.
  return classifyInputEnvironment({
    maxTouchPoints: page.navigator.maxTouchPoints,
    primaryPointer: isCoarse ? "coarse" : isFine ? "fine" : "none",
    anyCoarse: page.matchMedia(ANY_COARSE_POINTER).matches,
    hover: page.matchMedia(HOVER).matches,
    penSeen: preferencesStore.getState().penSeen,
  });
}

/** Keeps the store and the page's layout in step with the pointers that are there. Answers the function that ends it. */
export function watchInputEnvironment(page: Window): () => void {
  const update = (): void => {
    const environment = readInputEnvironment(page);
    const { tabletLayout, numericKeypad, handedness } = preferencesStore.getState();
    // An explicit "on" wins over what was detected, and "auto" follows it. The keypad's "auto"
    // follows the resulting layout, not the hardware: with the tablet layout "on" and the keypad
    // on "auto", a machine without touch gets both.
    const tablet = tabletLayout === "on" || (tabletLayout === "auto" && environment.touch === "primary");
    const keypad = numericKeypad === "on" || (numericKeypad === "auto" && tablet);
    inputEnvironmentStore.setState({ environment, tablet, keypad });
    const { documentElement } = page.document;
    documentElement.toggleAttribute("data-ov-touch", tablet);
    if (handedness === "left") documentElement.setAttribute("data-ov-hand", "left");
    else documentElement.removeAttribute("data-ov-hand");
  };

  // One signal ends the media query and pen listeners together; the subscription to the
  // preferences has its own function for that.
  const stop = new AbortController();
  const { signal } = stop;
  for (const condition of [COARSE_POINTER, ANY_COARSE_POINTER, HOVER]) {
    page.matchMedia(condition).addEventListener("change", update, { signal });
  }
  installPenTracking(page, signal);
  const stopPreferences = preferencesStore.subscribe((preferences, previous) => {
    // Other preferences change too, and need no new layout.
    if (INPUT_PREFERENCES.some((key) => preferences[key] !== previous[key])) update();
  });
  // The listeners tell of changes only, so the present state has to be worked out once here.
  update();
  return () => {
    stop.abort();
    stopPreferences();
  };
}

/** Before anybody else hears of it, since a pen anywhere in the window makes a palm of the hand beside it. */
function installPenTracking(page: Window, signal: AbortSignal): void {
  // A pen seen in an earlier session counts from the start, before it touches the screen again.
  if (preferencesStore.getState().penSeen) palmRejector.assumePenSeen();
  for (const [type, phase] of PEN_PHASES) {
    const notePen = ({ pointerType, timeStamp }: PointerEvent): void => {
      if (pointerType !== "pen") return;
      palmRejector.notePen(phase, timeStamp);
      const preferences = preferencesStore.getState();
      // Written once, though pens send many events; the rejector above hears of each of them.
      if (!preferences.penSeen) preferences.setPreference("penSeen", true);
    };
    // Capturing on the window comes before the handlers of the elements inside it; passive, since
    // the event is never cancelled here.
    page.addEventListener(type, notePen, { capture: true, passive: true, signal });
  }
}
