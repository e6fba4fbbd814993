import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { PointerType } from "#view/input/pointer-event.ts";

import { currentSketchSession, sketchSessionStore } from "../../session/store.ts";
import { sketchSnapScale } from "../../snapping/tolerances.ts";
import { mmPerPixel } from "../plane-view.ts";
import type { SketchSurface } from "../sketch-surface.ts";
import { hitForTool, snapForTool, snapWishes, toolAim } from "../tool-aim.ts";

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

/** The pointer gives the value its direction or side. */
export function giveToolValue(surface: SketchSurface, field: string, value: number): void {
  const [session, { pointer }] = [currentSketchSession(), surface.marks.getState()];
  if (!session || !pointer) return;
  const wishes = snapWishes(session.frame, mmPerPixel(surface.view(), pointer));
  void sketchSessionStore
    .getState()
    .dispatch((sketch, tool) => ({ type: "value", field, value, snap: snapForTool(sketch, tool, pointer, wishes) }));
}

/**
 * Opens the field of the first quantity that hasn't been typed yet. Answers whether the tool has one. Where the pointer
 * is still on the tool's button, the middle of the view gives the value its direction or side.
 */
export function startTyping(surface: SketchSurface, text: string): boolean {
  const [session, view] = [currentSketchSession(), surface.view()];
  const pointer = surface.marks.getState().pointer ?? view.toPlane([view.width / 2, view.height / 2]);
  const chips = session ? toolAim(session, view, pointer).preview.chips : [];
  const chip = chips.find(({ typed }) => !typed) ?? chips[0];
  if (chip) surface.marks.setState({ pointer, typing: { field: chip.field, text } });
  return chip !== undefined;
}
