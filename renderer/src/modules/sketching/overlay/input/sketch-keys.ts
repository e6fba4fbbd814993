import { isKeyForControl } from "#interface/kit/key-for-control.ts";
import { isCoveredByDialog, registerEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { uiStore } from "#interface/shell-ui/ui-store.ts";
import { isBarePress } from "#store/commands/key-strings.ts";

import { currentSketchSession, sketchSessionStore } from "../../session/store.ts";
import { toolHasPendingInput } from "../../tools/sketch-tools.ts";
import { boxFilterForKey } from "../box-select.ts";
import type { SketchSurface } from "../sketch-surface.ts";

import { startTyping, typeAhead, typeDigit } from "./tool-input.ts";

const stepBack = (): boolean => !isCoveredByDialog() && sketchSessionStore.getState().escape();

const isMeant = (event: KeyboardEvent): boolean =>
  isBarePress(event) && !event.defaultPrevented && !uiStore.getState().homeOpen;

/** The keys of an open sketch. Answers the function that ends this. */
export function listenToSketchKeys(surface: SketchSurface): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  const takes = (take: (surface: SketchSurface, event: KeyboardEvent) => boolean) => (event: KeyboardEvent) => {
    if (!isMeant(event) || !take(surface, event)) return;
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener("keydown", takes(takeBoxKey), { capture: true, signal });
  document.addEventListener("keydown", (event) => isMeant(event) && goOnWriting(event), { signal });
  // After menus and panels, which have their own use for these keys, and before the window's shortcuts.
  document.addEventListener("keydown", takes(takeKey), { signal });
  // As leaving the field would.
  window.addEventListener("pointerdown", () => typeAhead(surface, "Enter"), { capture: true, signal });
  signal.addEventListener("abort", registerEscapeHandler("tool", stepBack, { order: 10 }));
  signal.addEventListener(
    "abort",
    registerEscapeHandler("drag", () => dropMarks(surface) || sketchSessionStore.getState().dropDrag()),
  );
  return () => listening.abort();
}

/** A value that waits for its field, a box that is being drawn, or a label on its way: their pointers find them gone. */
function dropMarks({ marks }: SketchSurface): boolean {
  const { typing, box, movedLabel } = marks.getState();
  const isAhead = typing?.field === null;
  if (!isAhead && !box && !movedLabel) return false;
  marks.setState({ box: null, movedLabel: null, ...(isAhead && { typing: null }) });
  return true;
}

function takeBoxKey({ marks }: SketchSurface, { key, shiftKey }: KeyboardEvent): boolean {
  const { box } = marks.getState();
  const filter = box && boxFilterForKey(box, key, shiftKey);
  if (filter) marks.setState({ box: { ...box, filter } });
  return Boolean(filter);
}

/**
 * A text that has begun gets its letters also after a click on another of its options or in the view: as shortcuts they
 * would start another tool, and the text would be lost.
 */
function goOnWriting(event: KeyboardEvent): void {
  const tool = currentSketchSession()?.tool;
  if (tool?.kind !== "text" || !toolHasPendingInput(tool) || isKeyForControl(event)) return;
  // It is just being placed.
  if (sketchSessionStore.getState().isBehind()) return;
  if (!/^(?:\S|Backspace|Delete)$/u.test(event.key)) return;
  // What has the focus by now gets the letter.
  document.querySelector<HTMLElement>("[data-written-text]")?.focus();
  event.stopImmediatePropagation();
}

function takeKey(surface: SketchSurface, event: KeyboardEvent): boolean {
  const [session, store] = [currentSketchSession(), sketchSessionStore.getState()];
  if (!session || isKeyForControl(event)) return false;
  const { key } = event;
  if (typeAhead(surface, key)) return true;
  if (/^[\d.]$/u.test(key)) return typeDigit(surface, key);
  if (key === "Tab") return event.target === document.body && startTyping(surface, "");
  if (key === "Delete" || key === "Backspace") {
    // Also without anything selected here: what is selected behind the sketch, as by an import that ends now, isn't meant.
    if (session.selection.length > 0) void store.deleteSelection();
    return true;
  }
  if (key !== "Enter") return false;
  // A key that is held would go on from the value to the chain, and to the whole sketch.
  if (event.repeat) return true;
  if (session.tool.kind === "text") void store.commitText();
  else if (toolHasPendingInput(session.tool)) void store.dispatch({ type: "finish" });
  else void store.finish();
  return true;
}
