/*
 * Collects the samples of one pen or finger press and decides at release whether they were a tap
 * or a stroke. Until the pointer has really moved, nothing is shown, and a long rest in the select
 * tool can still turn the press into a box. After that each move redraws the ink in the surface's
 * marks, with a shape preview for the pen's line tool. At release the marks are cleared first;
 * then a tap clicks, erases or clears the selection, while a stroke is mapped to the sketch plane
 * and applied as an action.
 */
import { dist2 } from "#foundation/basics/math/vec2.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { currentSketchSession, sketchSessionStore } from "../../session/store.ts";
import { sketchPreferencesStore } from "../../sketch-preferences-store.ts";
import { applyStrokeAction } from "../../strokes/apply-stroke-action.ts";
import { strokeShapeAs, strokeToToolAction } from "../../strokes/stroke-action.ts";
import { StrokeWiggleSwitch } from "../../strokes/wiggle-switch.ts";
import type { SketchToolName } from "../../tools/sketch-tools.ts";
import { inkShapePreview } from "../ink.ts";
import { mmPerPixel } from "../plane-view.ts";
import { pathThrough } from "../screen-path.ts";
import { drawnSketch, hitUnder, type SketchSurface } from "../sketch-surface.ts";
import { snapWishes } from "../tool-aim.ts";

import { boxGesture } from "./box-gesture.ts";
import type { Gesture, SketchPointer } from "./gesture.ts";

const INK_MOVE_THRESHOLD_PX = 4;
/** In the select tool, a press that rests so long before it moves draws a box. */
const LONG_PRESS_BOX_MS = 450;
/** A finger draws less exactly than a pen. */
const FINGER_SCALE = 1.5;

const ERASER_BUTTON = 5;
const ERASER_BIT = 32;

/**
 * `button` names what has just changed and `buttons` is a mask of all that is held: 33 & 32 leaves
 * 32, so the eraser also counts together with others.
 */
export const isEraser = ({ type, button, buttons }: SketchPointer): boolean =>
  type === "pen" && (button === ERASER_BUTTON || (buttons & ERASER_BIT) !== 0);

/** A pen or finger leaves ink, which becomes a shape or erases. One that doesn't move has tapped. */
export class StrokeGesture implements Gesture {
  readonly #surface: SketchSurface;
  readonly #press: SketchPointer;
  readonly #toolKind: SketchToolName;
  readonly #click: () => void;
  /** In pixels of the view. */
  readonly #samples: SketchPointer[] = [];
  /**
   * Its mode is null until wiggling has switched the line type; from then on it overrides the
   * preference.
   */
  readonly #wiggles = new StrokeWiggleSwitch();
  #hasMoved = false;

  /** `click` is what a tap does with a drawing tool. */
  constructor(surface: SketchSurface, press: SketchPointer, toolKind: SketchToolName, click: () => void) {
    this.#surface = surface;
    this.#press = press;
    this.#toolKind = toolKind;
    this.#click = click;
    // The press is the first sample, so the ink starts where the pointer landed and the mean
    // pressure never divides by zero.
    this.#add([press]);
  }

  move(pointer: SketchPointer, trail: readonly SketchPointer[]): Gesture | undefined {
    const press = this.#press;
    this.#add(trail);
    if (!this.#hasMoved) {
      // On a busy page a whole loop may arrive at once, and end where it began.
      if (trail.every(({ place }) => dist2(press.place, place) <= INK_MOVE_THRESHOLD_PX)) return undefined;
      // Asked only at the first real move: after a rest of 500 ms it gives a box, after 200 ms
      // ink. The box takes this gesture's place, so neither `release` nor `cancel` follows here;
      // no ink has been shown yet that would need clearing.
      if (this.#toolKind === "select" && !isEraser(press) && pointer.time - press.time >= LONG_PRESS_BOX_MS) {
        return boxGesture(this.#surface, press.place, pointer.place, press.modifiers.shift || press.type === "touch");
      }
      this.#hasMoved = true;
    }
    this.#showInk();
    return undefined;
  }

  release(): void {
    // Only resets the marks. The samples stay, and `#finish` reads them next.
    this.cancel();
    if (this.#hasMoved) this.#finish();
    else this.#tap();
  }

  cancel(): void {
    this.#surface.marks.setState({ ink: null, pointer: null, hoveredId: null });
  }

  #add(samples: readonly SketchPointer[]): void {
    for (const sample of samples) this.#samples.push({ ...sample, place: this.#surface.host.toView(sample.place) });
  }

  get #lineType() {
    return this.#wiggles.mode ?? (this.#press.type === "pen" ? sketchPreferencesStore.getState().penLineType : "auto");
  }

  #showInk(): void {
    const [samples, wiggles, isPen] = [this.#samples, this.#wiggles, this.#press.type === "pen"];
    const showsShape =
      isPen && !isEraser(this.#press) && this.#toolKind === "line" && preferencesStore.getState().penShapes;
    // A line type that the user has fixed is not to be changed by wiggling.
    if (showsShape && sketchPreferencesStore.getState().penLineType === "auto") wiggles.update(samples);
    // The mean over the whole stroke, so the width changes evenly along it. A finger counts as
    // 0.5, which gives 1.5 + 2.5 * 0.5 = 2.75; full pen pressure gives 4.
    const pressure = isPen ? samples.reduce((sum, sample) => sum + sample.pressure, 0) / samples.length : 0.5;
    this.#surface.marks.setState({
      pointer: null,
      ink: {
        path: pathThrough(samples.map(({ place }) => place)),
        width: 1.5 + 2.5 * pressure,
        shape: showsShape ? inkShapePreview(strokeShapeAs(wiggles.clean(samples), this.#lineType)) : null,
        switched: wiggles.mode !== null,
      },
    });
  }

  /**
   * With the select tool, a press that isn't the eraser's gets here only if it hit nothing, so the
   * tap is one on empty ground. Shift keeps the selection.
   */
  #tap(): void {
    if (isEraser(this.#press)) {
      const hit = hitUnder(this.#surface, this.#press, { points: false });
      if (hit) void applyStrokeAction({ kind: "erase", ids: [hit.id] });
    } else if (this.#toolKind !== "select") this.#click();
    else if (!this.#press.modifiers.shift) sketchSessionStore.getState().clearSelection();
  }

  #finish(): void {
    const [session, view] = [currentSketchSession(), this.#surface.view()];
    const places = this.#wiggles.clean(this.#samples);
    // Samples that have no place on the sketch plane drop out. If none is left, `middle` is
    // undefined and the stroke does nothing.
    const stroke = places.map(view.toPlane).filter((position) => position !== null);
    const middle = stroke[Math.floor(stroke.length / 2)];
    if (!session || !middle) return;
    const { penShapes, scribbleErase } = preferencesStore.getState();
    const action = strokeToToolAction(drawnSketch(session), stroke, {
      ...snapWishes(session.frame, mmPerPixel(view, middle) * (this.#press.type === "touch" ? FINGER_SCALE : 1)),
      toolKind: this.#toolKind,
      penShapes,
      scribbleErase,
      lineType: this.#lineType,
      eraser: isEraser(this.#press),
    });
    void applyStrokeAction(action);
  }
}
