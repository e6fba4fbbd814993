import { isInTextField, isKeyForControl, watchFocusOrigin } from "#interface/kit/key-for-control.ts";
import { installEscapeRouting } from "#interface/kit/layers/escape-chain.ts";
import { isOffered } from "#interface/ui-modules/offered-commands.ts";
import { currentCameraPose, sendCameraCommand } from "#store/camera-channel.ts";
import { registerHotkeyRevertProbe, type HotkeyRevertProbe } from "#store/commands/hotkey-revert.ts";
import { isBarePress, isLetter, shortcutCharacter, shortcutKeyFromEvent } from "#store/commands/key-strings.ts";
import { commandForKey } from "#store/commands/shortcuts.ts";
import { documentStore } from "#store/document/document-store.ts";
import { isSketchSessionOpen } from "#store/document/sketch-session-probe.ts";
import { notify } from "#store/notices.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { uiStore } from "../ui-store.ts";

import { watchControlHold } from "./control-hold.ts";
import { registerEscapeSteps } from "./escape-steps.ts";
import { PendingLetter } from "./letter-sequence.ts";
import { windowActionFor } from "./window-keys.ts";

function cameraProbe(): HotkeyRevertProbe {
  const pose = currentCameraPose();
  return {
    // A camera that glides hasn't left its place yet when the next key comes.
    changed: () => pose !== null,
    revertible: () => true,
    revert() {
      if (pose) sendCameraCommand({ kind: "pose", pose });
    },
  };
}

/**
 * The browser would mark the text of the whole page, or undo what was last typed into a field, wherever that is: with
 * nothing to undo in a sketch, a size in the History went back to its former value.
 */
const KEYS_FOR_TEXT: ReadonlySet<string | null> = new Set(["Ctrl+A", "Ctrl+Z", "Ctrl+Shift+Z", "Ctrl+Y"]);

/** Takes every key of the window that no control has used. Answers the function that ends this. */
export function bindGlobalKeys(): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let pending: PendingLetter | null = null;
  const flush = (): void => {
    pending?.flush();
    pending = null;
  };

  function takeKey(event: KeyboardEvent): void {
    const { timeStamp } = event;
    const key = shortcutCharacter(event);
    if (key === "Escape" || event.defaultPrevented || event.isComposing) return;
    if (KEYS_FOR_TEXT.has(shortcutKeyFromEvent(event)) && !isInTextField(event)) event.preventDefault();
    const { homeOpen, setCommandSearch } = uiStore.getState();
    const hotkeys = preferencesStore.getState().singleKeyHotkeys;
    const isForControl = isKeyForControl(event);
    const isBareLetter = isBarePress(event) && isLetter(key);
    const isHotkey = isBareLetter && hotkeys && !isForControl && !homeOpen;
    if (isHotkey && event.repeat) return;

    // Asked whatever tool runs: the pending letter may have started it.
    const query = isHotkey ? (pending?.continuedBy(key, timeStamp) ?? null) : null;
    flush();
    if (query !== null) {
      event.preventDefault();
      return setCommandSearch({ query });
    }
    if (isForControl) return;
    if (homeOpen) return runFileCommand(event);
    const action = windowActionFor(event);
    if (action) {
      event.preventDefault();
      return action();
    }
    if (isHotkey && !documentStore.getState().activeTool) pending = new PendingLetter(key, timeStamp);
    if (hotkeys || !isBareLetter) runCommand(event, pending);
  }

  window.addEventListener("keydown", takeKey, { signal });
  window.addEventListener("pointerdown", flush, { capture: true, signal });
  watchFocusOrigin(signal);
  watchControlHold(signal);
  registerEscapeSteps(signal);
  for (const stop of [installEscapeRouting(window), registerHotkeyRevertProbe(cameraProbe, { last: true }), flush]) {
    signal.addEventListener("abort", stop);
  }
  return () => listening.abort();
}

function runFileCommand(event: KeyboardEvent): void {
  const state = documentStore.getState();
  const command = commandForKey(shortcutKeyFromEvent(event) ?? "", "model");
  if (command?.group !== "file" || !command.availability(state).enabled) return;
  event.preventDefault();
  command.run(state);
}

function runCommand(event: KeyboardEvent, letter: PendingLetter | null): void {
  const state = documentStore.getState();
  const key = shortcutKeyFromEvent(event);
  // The 3D view takes the space bar, and a tool the keys of its number.
  if (key === null || key === "Space" || (isBarePress(event) && state.activeTool?.phase === "numericEditing")) return;
  const command = commandForKey(key, isSketchSessionOpen() ? "sketch" : "model");
  if (!command || !isOffered(command)) return;
  const { enabled, reason } = command.availability(state);
  if (!enabled) {
    if (reason === undefined || event.repeat || !isBarePress(event) || !isLetter(shortcutCharacter(event))) return;
    const notice = `${command.label}: ${reason}`;
    return letter ? letter.refuse(notice) : notify(notice, "warning");
  }
  event.preventDefault();
  if (letter) return letter.run(command);
  command.run(state);
  state.pushRecentCommand(command.id);
}
