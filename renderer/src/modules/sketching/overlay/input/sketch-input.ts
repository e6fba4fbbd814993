/*
 * Turns pointer events over an open sketch into gestures, of which at most one runs at a time,
 * tied to the id of its pointer. A press picks the gesture by device, button, tool and the
 * preferences of that moment. Later moves go to that gesture, which may hand over to another, and
 * a release or cancel ends it. Without a running gesture, a move only updates the aim in the
 * surface's marks, which the drawing tools and typed values read. Touches have their own path: one
 * finger can draw, and a second one turns both over to the view.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import {
  isSelectBinding,
  LEFT_BUTTON,
  leftButtonNavigates,
  navigationPresetById,
  RIGHT_BUTTON,
} from "#foundation/viewing/input/navigation.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { palmRejector } from "#view/input/palm-rejector.ts";

import type { SketchSession } from "../../session/sketch-session.ts";
import { currentSketchSession, sketchSessionStore } from "../../session/store.ts";
import { INK_TOOLS } from "../../strokes/stroke-action.ts";
import { toolHasPendingInput } from "../../tools/sketch-tools.ts";
import { hitUnder, positionAt, type SketchSurface } from "../sketch-surface.ts";

import { picksBodies, pressOnBody } from "./body-picks.ts";
import type { Gesture, SketchPointer } from "./gesture.ts";
import { gizmoGesture, type GizmoHandle } from "./gizmo-gesture.ts";
import { rightButtonGesture, selectGesture } from "./select-gesture.ts";
import { isEraser, StrokeGesture } from "./stroke-gesture.ts";
import { clickTool } from "./tool-input.ts";

/**
 * Inclusive: a second press exactly this far away still counts as in place.
 */
const DOUBLE_CLICK_SLOP_PX = 10;
/**
 * Only a press that is about to click asks for this; `doubleClick` checks the distance alone.
 */
const DOUBLE_CLICK_MS = 500;

/**
 * `toolsChosen` ties a press to the tool choice it was made under, so that presses before and
 * after a change of tool don't pair up.
 */
interface ToolPress extends SketchPointer {
  readonly toolsChosen: number;
}

/** These go on from click to click until a double click ends them. */
const drawsChain = ({ tool }: SketchSession): boolean => tool.kind === "line" || tool.kind === "spline";

/**
 * Decides what each pointer over a sketch means. Presses, moves and releases answer whether they were used; the others
 * are the 3D view's, to navigate with.
 */
export class SketchInput {
  readonly #surface: SketchSurface;
  /**
   * Null also after a press that has acted at once, as a mouse click with a drawing tool does:
   * only gestures that need later events are kept.
   */
  #running: { readonly pointerId: number; readonly gesture: Gesture } | null = null;
  /** The finger that draws, and where it is. */
  #finger: { readonly id: number; readonly place: Vec2 } | null = null;
  /** Fingers that the view navigates with. */
  readonly #viewFingers = new Set<number>();
  #lastPress: ToolPress | null = null;
  #pressBefore: ToolPress | null = null;

  constructor(surface: SketchSurface) {
    this.#surface = surface;
  }

  /** `handle` names the handle of the text gizmo that was hit. */
  press(pointer: SketchPointer, handle?: GizmoHandle): boolean {
    const session = currentSketchSession();
    if (!session) return false;
    // Recorded before it is known whether the press is used, so a navigating press or a palm in
    // between also breaks up a pair. It must come before `#begin`, which compares the two.
    [this.#pressBefore, this.#lastPress] = [this.#lastPress, { ...pointer, toolsChosen: session.toolsChosen }];
    const preferences = preferencesStore.getState();
    const { type, button, modifiers } = pointer;
    // What the finger has begun is cancelled before the pen's own gesture starts. Its later moves
    // then find neither a gesture nor a drawing finger, and answer false.
    if (type === "pen" && this.#finger && preferences.palmRejection) this.#dropFinger();
    // Ahead of the touch rules, so a finger can drag a handle even where fingers don't draw.
    if (handle && button === LEFT_BUTTON) return this.#run(pointer, gizmoGesture(this.#surface, handle, pointer.place));
    if (type === "touch") return this.#touch(session, pointer);

    const preset = navigationPresetById(preferences.navigationPreset);
    const selects = session.tool.kind === "select";
    if (type === "mouse" && button === RIGHT_BUTTON && isSelectBinding(preset, button, modifiers)) {
      return this.#run(pointer, rightButtonGesture(this.#surface, pointer, selects));
    }
    // The eraser end may report another button than the left one, so it is let through by itself.
    if (button !== LEFT_BUTTON && !isEraser(pointer)) return false;
    const navigates = type === "mouse" && selects && leftButtonNavigates(preset, modifiers);
    // Where the left button navigates, the select tool only gets presses that hit something; on
    // empty ground they go to the view.
    if (navigates && !hitUnder(this.#surface, pointer)) return false;
    return this.#run(pointer, this.#begin(session, pointer));
  }

  move(pointer: SketchPointer, trail: readonly SketchPointer[] = [pointer]): boolean {
    const { id, type, place } = pointer;
    // Kept current because `#touch` passes this place on when a second finger lands.
    if (this.#finger?.id === id) this.#finger = { id, place };
    const running = this.#running;
    if (running?.pointerId === id) {
      const next = running.gesture.move(pointer, trail);
      // For example, a stroke that began with a long rest returns a box gesture here, under the
      // same pointer.
      if (next) this.#running = { ...running, gesture: next };
      return true;
    }
    const session = currentSketchSession();
    if (!session || (type === "touch" && this.#finger?.id !== id)) return false;
    this.#aimAt(place);
    // The aim is updated either way, but while bodies are being picked the move still counts as
    // unused.
    return !picksBodies(session);
  }

  release(pointer: SketchPointer): boolean {
    return this.#end(pointer.id, (gesture) => gesture.release(pointer));
  }

  cancel({ id }: Pick<SketchPointer, "id">): boolean {
    return this.#end(id, (gesture) => gesture.cancel());
  }

  /** Hears of every finger that is lifted, also of those that the view has taken for itself. */
  forgetFinger(id: number): void {
    // `release` doesn't touch this set. An id left in it would keep `#touch` from letting a new
    // finger draw, as that needs the set to be empty.
    this.#viewFingers.delete(id);
  }

  /** The mouse has left the view, or is over a card. What is half drawn stays, to have its size typed. */
  leave(): void {
    const { marks } = this.#surface;
    if (this.#running || marks.getState().typing) return;
    const session = currentSketchSession();
    const isDrawing = session !== null && toolHasPendingInput(session.tool);
    // The pointer stays for a half-drawn shape, since `giveToolValue` takes a typed value's
    // direction from it and does nothing without one.
    marks.setState({ hoveredId: null, ...(!isDrawing && { pointer: null }) });
  }

  doubleClick(place: Vec2): void {
    const [session, store] = [currentSketchSession(), sketchSessionStore.getState()];
    if (session && drawsChain(session)) {
      if (this.#pressedTwiceInPlace()) void store.dispatch({ type: "finish" });
    } else if (session?.tool.kind === "select") {
      const hit = hitUnder(this.#surface, { place, type: "mouse" }, { points: false });
      if (hit) store.editText(hit.id);
    }
  }

  /**
   * With a limit of 500 ms, presses 3 px apart count after 400 ms but not after 600 ms; without a
   * limit both do. Fewer than two presses never count.
   */
  #pressedTwiceInPlace(withinMs = Infinity): boolean {
    const [first, second] = [this.#pressBefore, this.#lastPress];
    if (!first || first.toolsChosen !== second?.toolsChosen) return false;
    return dist2(first.place, second.place) <= DOUBLE_CLICK_SLOP_PX && second.time - first.time <= withinMs;
  }

  #touch(session: SketchSession, pointer: SketchPointer): boolean {
    const { fingerDrawing, penSeen, palmRejection } = preferencesStore.getState();
    const { id, place } = pointer;
    const draws = fingerDrawing === "touch" || (fingerDrawing === "auto" && !penSeen);
    if (!draws) return false;
    // Answered as used although nothing starts, so that the view doesn't navigate with a palm
    // either.
    if (palmRejection && palmRejector.isPalm(pointer.time, pointer.sizePx)) return true;
    const first = this.#finger;
    if (!first && this.#viewFingers.size === 0) {
      this.#finger = { id, place };
      return this.#run(pointer, this.#begin(session, pointer));
    }
    this.#viewFingers.add(id);
    if (!first) return false;
    // `first` was read beforehand because this clears `#finger`. The stroke must be cancelled
    // before the view adopts both touches, or one finger would draw and navigate at once.
    this.#dropFinger();
    this.#viewFingers.add(first.id);
    this.#surface.host.adoptTouches([first, { id, place }]);
    return true;
  }

  #dropFinger(): void {
    if (this.#finger) this.cancel(this.#finger);
  }

  #begin(session: SketchSession, pointer: SketchPointer): Gesture | undefined {
    const surface = this.#surface;
    const { kind } = session.tool;
    const position = positionAt(surface, pointer.place);
    if (pressOnBody(surface, session, pointer.place) || !position) return undefined;
    // The second press of a double click would snap anew, and leave a tiny segment.
    const repeats = drawsChain(session) && this.#pressedTwiceInPlace(DOUBLE_CLICK_MS);
    // Position and `repeats` are fixed at the press, even when a stroke gesture calls this only at
    // its release. A repeated press still moves the aim, but adds no point.
    const click = (): void => {
      this.#aimAt(pointer.place);
      if (!repeats) clickTool(surface, position, pointer.type);
    };
    if (this.#leavesInk(session, pointer)) return new StrokeGesture(surface, pointer, kind, click);
    if (kind === "select") return selectGesture(surface, pointer, position);
    click();
    return undefined;
  }

  #leavesInk({ tool }: SketchSession, pointer: SketchPointer): boolean {
    if (pointer.type === "mouse" || !INK_TOOLS[tool.kind]) return false;
    if (isEraser(pointer)) return true;
    const { penShapes, scribbleErase } = preferencesStore.getState();
    // With the select tool, a pen or finger that lands on something goes to `selectGesture`
    // instead of leaving ink.
    return (penShapes || scribbleErase) && (tool.kind !== "select" || !hitUnder(this.#surface, pointer));
  }

  #aimAt(place: Vec2): void {
    const surface = this.#surface;
    // While a value is being typed the aim stands still, as it decides the value's direction or
    // side.
    if (surface.marks.getState().typing) return;
    const hoveredId = hitUnder(surface, { place, type: "mouse" })?.id ?? null;
    surface.marks.setState({ pointer: positionAt(surface, place), hoveredId });
  }

  #run({ id }: SketchPointer, gesture: Gesture | undefined): true {
    // Callers have built the new gesture by now, so the old one's cancel runs after the new one's
    // constructor.
    this.#running?.gesture.cancel();
    this.#running = gesture ? { pointerId: id, gesture } : null;
    return true;
  }

  #end(pointerId: number, finish: (gesture: Gesture) => void): boolean {
    // Cleared even if no gesture runs, since a finger's press may have acted at once and left
    // none.
    if (this.#finger?.id === pointerId) this.#finger = null;
    const running = this.#running;
    if (running?.pointerId !== pointerId) return false;
    // Cleared before `finish`, so that whatever it calls finds no gesture running.
    this.#running = null;
    finish(running.gesture);
    return true;
  }
}
