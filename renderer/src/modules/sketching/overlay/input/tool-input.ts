import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { typedValue } from "#interface/kit/fields/number-text.ts";
import { NO_NUMBER } from "#interface/kit/fields/unit-value-field.tsx";
import { notify } from "#store/notices.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import type { PointerType } from "#view/input/pointer-event.ts";

import type { SketchSession } from "../../session/sketch-session.ts";
import { currentSketchSession, sketchSessionStore } from "../../session/store.ts";
import { sketchSnapScale } from "../../snapping/tolerances.ts";
import type { ValueChip } from "../../tools/sketch-tool-preview.ts";
import { mmPerPixel } from "../plane-view.ts";
import type { SketchSurface } from "../sketch-surface.ts";
import { hitForTool, snapForTool, snapWishes, toolAim } from "../tool-aim.ts";

import { giveDimensionValue, requestedDimension } from "./typed-dimension.ts";

const NOTHING_TO_SIZE = "Nothing takes a value yet: click first, then type it";

// Input is snapped when its turn comes: a quick hand is ahead of the solver, and the tool's anchor is yet to move.

export function clickTool(surface: SketchSurface, raw: Vec2, pointer: PointerType): void {
  const session = currentSketchSession();
  if (!session) return;
  const wishes = snapWishes(session.frame, mmPerPixel(surface.view(), raw) * sketchSnapScale(pointer));
  void sketchSessionStore.getState().dispatch((sketch, tool) => ({
    type: "click",
    snap: snapForTool(sketch, tool, raw, wishes),
    hit: hitForTool(sketch, tool, raw, wishes.mmPerPx),
    raw,
  }));
}

/** Of one of the tool's quantities. */
export const unitOf = (field: string): "mm" | "°" | "" =>
  field === "angle" ? "°" : field.startsWith("count") ? "" : "mm";

/** A line that was clicked with the Dimension tool needs no second click, for the label, before its length is typed. */
function measurePickedLine(surface: SketchSurface, session: SketchSession, pointer: Vec2): void {
  const wishes = snapWishes(session.frame, mmPerPixel(surface.view(), pointer));
  void sketchSessionStore.getState().dispatch((sketch, tool) => {
    const picked = tool.kind === "dimension" ? sketch.entities.find(({ id }) => id === tool.first) : undefined;
    if (picked?.kind !== "line") return null;
    const hit = { kind: "curve", id: picked.id } as const;
    return { type: "click", snap: snapForTool(sketch, tool, pointer, wishes), hit, raw: pointer };
  });
}

/** The first quantity that hasn't been typed yet. */
function nextChip(surface: SketchSurface, pointer: Vec2): ValueChip | undefined {
  const session = currentSketchSession();
  const chips = session ? toolAim(session, surface.view(), pointer).preview.chips : [];
  return chips.find(({ typed }) => !typed) ?? chips[0];
}

/**
 * For the quantity `field`, or else for the dimension that the tool has just made, or its next quantity. The pointer gives
 * the value its direction or side.
 */
export function giveToolValue(surface: SketchSurface, text: string, field?: string): void {
  const [session, { pointer }] = [currentSketchSession(), surface.marks.getState()];
  if (!session || !pointer) return;
  const wishes = snapWishes(session.frame, mmPerPixel(surface.view(), pointer));
  void sketchSessionStore.getState().dispatch((sketch, tool) => {
    const dimension = field === undefined && requestedDimension();
    if (dimension) {
      sketchSessionStore.getState().closeDimensionEditor();
      giveDimensionValue(dimension, text);
      return null;
    }
    const asked = field ?? nextChip(surface, pointer)?.field;
    if (asked === undefined) {
      // A refused dimension has told why it takes no value.
      if (!currentSketchSession()?.problem) notify(NOTHING_TO_SIZE, "warning");
      return null;
    }
    const value = typedValue(text, unitOf(asked), preferencesStore.getState().units);
    if (value !== undefined)
      return { type: "value", field: asked, value, snap: snapForTool(sketch, tool, pointer, wishes) };
    notify(NO_NUMBER, "warning");
    return null;
  });
}

/** A digit that no field has taken. Answers whether the tool has a use for it. */
export function typeDigit(surface: SketchSurface, digit: string): boolean {
  const [session, { pointer }] = [currentSketchSession(), surface.marks.getState()];
  if (session?.tool.kind === "dimension" && pointer) measurePickedLine(surface, session, pointer);
  return startTyping(surface, digit);
}

/**
 * Opens the field of the next quantity. Answers whether the tool has one. Where the pointer is still on the tool's
 * button, the middle of the view gives the value its direction or side.
 */
export function startTyping(surface: SketchSurface, text: string): boolean {
  const { marks } = surface;
  const { width, height, toPlane } = surface.view();
  const pointer = marks.getState().pointer ?? toPlane([width / 2, height / 2]);
  if (!pointer) return false;
  const { isBehind, whenCaughtUp } = sketchSessionStore.getState();
  if (isBehind()) {
    marks.setState({ pointer, typing: { field: null, text } });
    void whenCaughtUp().then(() => openWaitingField(surface));
    return true;
  }
  const chip = nextChip(surface, pointer);
  // Without anything to take it, the value waits for its Enter, which would otherwise close the sketch.
  const isInVain = !chip && text !== "" && currentSketchSession()?.tool.kind !== "select";
  if (chip || isInVain) marks.setState({ pointer, typing: { field: chip?.field ?? null, text } });
  return chip !== undefined || isInVain;
}

function openWaitingField(surface: SketchSurface): void {
  const { typing, pointer } = surface.marks.getState();
  if (typing?.field !== null || !pointer) return;
  const { text } = typing;
  const dimension = sketchSessionStore.getState().isBehind() ? undefined : requestedDimension();
  surface.marks.setState({ typing: null, dimensionText: dimension && text !== "" ? { id: dimension.id, text } : null });
  if (!dimension) startTyping(surface, text);
}

/** A key for the text that waits for its field; Enter gives the value. Answers whether there is such a text. */
export function typeAhead(surface: SketchSurface, key: string): boolean {
  const { marks } = surface;
  const { typing } = marks.getState();
  if (typing?.field !== null) return false;
  const { text } = typing;
  if (key === "Enter" || key === "Tab") {
    marks.setState({ typing: null });
    if (text !== "") giveToolValue(surface, text);
    if (key === "Tab") startTyping(surface, "");
  } else if (key === "Backspace") marks.setState({ typing: { field: null, text: text.slice(0, -1) } });
  else if (key.length === 1) marks.setState({ typing: { field: null, text: text + key } });
  return true;
}
