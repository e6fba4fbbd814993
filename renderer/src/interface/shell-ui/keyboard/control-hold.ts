/*
 * Opens the shortcut overlay when Control has been down for 700 ms without another key, click or
 * wheel turn, and closes it on release. One timer and one flag carry the state between the
 * listeners, and aborting the signal clears both.
 */
import { uiStore } from "../ui-store.ts";

const SHORTCUT_OVERLAY_HOLD_MS = 700;

/** Shows the list of shortcuts for as long as Ctrl is held alone. */
export function watchControlHold(signal: AbortSignal): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isHeld = false;
  const stopWaiting = (): void => clearTimeout(timer);
  const show = (): void => {
    // An overlay that was already open isn't claimed, so that letting go of Ctrl doesn't close it.
    isHeld ||= !uiStore.getState().shortcutOverlay;
    uiStore.getState().setShortcutOverlay(true);
  };
  const release = (): void => {
    stopWaiting();
    if (isHeld) uiStore.getState().setShortcutOverlay(false);
    isHeld = false;
  };
  const press = ({ key, repeat, shiftKey, altKey }: KeyboardEvent): void => {
    // Key repeat must not restart the timer, or it would never run out while the key is down.
    if (key === "Control" && repeat) return;
    stopWaiting();
    if (key === "Control" && !shiftKey && !altKey) timer = setTimeout(show, SHORTCUT_OVERLAY_HOLD_MS);
  };
  const first = { capture: true, signal };
  window.addEventListener("keydown", press, first);
  window.addEventListener("keyup", ({ key }) => key === "Control" && release(), first);
  window.addEventListener("pointerdown", stopWaiting, first);
  window.addEventListener("wheel", stopWaiting, { ...first, passive: true });
  window.addEventListener("blur", release, { signal });
  signal.addEventListener("abort", release);
}
