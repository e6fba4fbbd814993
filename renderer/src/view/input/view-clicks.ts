/*
 * Decides what a click, tap, box or menu press means for the selection, the running tool and the
 * camera. A click is offered first to the viewport modes, then to a running session of clicks,
 * then to registered click handlers and the active tool, and what none of them takes changes the
 * selection. Double clicks need memory between calls, so the selection before the first half is
 * kept here. Hovering is split in two: the place is stored when the pointer moves and looked up
 * later, before a picture is drawn.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { selectionItemsEqual, type SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { findCommand } from "#store/commands/command-registry.ts";
import { documentStore } from "#store/document/document-store.ts";
import { viewedCut } from "#store/document/view-state.ts";
import { notify } from "#store/notices.ts";
import { isFeatureTool, isPickTool, type ActiveTool, type FeatureDraft } from "#store/tools/active-tool.ts";
import { rememberPickPoint } from "#store/tools/pick-point.ts";
import {
  dispatchViewportClick,
  dispatchViewportClickDuringTool,
  type ViewportClickContext,
} from "#view/extensions/viewport-clicks.ts";
import { viewportModeOpensOnDoubleClick, viewportModeTap } from "#view/extensions/viewport-modes.ts";
import { viewportToolFor } from "#view/extensions/viewport-tools.ts";
import { needsChooser, type CandidateRow } from "#view/picking/candidates.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import { isHandle, pickedItem } from "#view/picking/picked-item.ts";
import { selectionKey } from "#view/picking/selection-key.ts";
import { surfacePoint } from "#view/picking/surface-point.ts";
import { pointAtRest } from "#view/scene/bodies/transformed-bodies.ts";

import { alsoMeant } from "./also-meant.ts";
import { faceBehindPreview } from "./behind-preview.ts";
import { closeBox, finishBox, showBox } from "./box-selection.ts";
import type { CameraOrder } from "./camera-command.ts";
import { clickCandidates, HIT_TOLERANCE_PX } from "./click-candidates.ts";
import { DoubleClicks } from "./double-click.ts";
import { clickDraft, type DraftClick } from "./draft-click.ts";
import { beginHandleDrag } from "./handle-drag.ts";
import { pickUnder } from "./pick-under.ts";
import type { PointerSample } from "./pointer-event.ts";
import { SessionClicks } from "./session-clicks.ts";
import type { TouchActions } from "./touch-input.ts";
import type { DraggedBox, HandleDrag, ViewClick } from "./view-actions.ts";
import type { ViewPort } from "./view-port.ts";

const STEP_NAMES = { undo: "Undo", redo: "Redo" } as const;

/** A step can't work on a body that it makes itself. */
const isOnlyInPreview = (item: SelectionItem | null, evaluation: EvaluationResult): boolean =>
  item !== null && "bodyId" in item && !findBody(evaluation, item.bodyId);

/** What clicks ask of the window around the view. */
export interface ViewWindow {
  obey(order: CameraOrder): void;
  /** Clicks also reach what is hidden. */
  selectsThrough(): boolean;
  openContextMenu(place: Vec2, target: SelectionItem | null): void;
}

/** What clicks, taps and boxes do to the selection and the running tool. */
export class ViewClicks implements TouchActions {
  readonly #view: ViewPort;
  readonly #window: ViewWindow;
  readonly #doubleClicks = new DoubleClicks();
  readonly #sessionClicks = new SessionClicks();
  /**
   * The selection as it was before the latest single click. The second half of a double click
   * leaves it alone, so that it can go back to this.
   */
  #selectionBefore: readonly SelectionItem[] = [];
  /**
   * A place that still waits for updateHover; null when there is nothing new to look up.
   */
  #hoverPlace: Vec2 | null = null;

  constructor(view: ViewPort, window: ViewWindow) {
    this.#view = view;
    this.#window = window;
  }

  dismiss(): void {
    this.#view.marks.setState({ chooser: null });
  }

  beginHandleDrag(sample: PointerSample): HandleDrag | null {
    return beginHandleDrag(this.#view, sample);
  }

  hover(place: Vec2): void {
    this.#hoverPlace = place;
  }

  /** Called before each picture, so that a fast pointer costs one look into the picture. */
  updateHover(): void {
    const place = this.#hoverPlace;
    if (!place) return;
    // Emptied before the lookup, so pictures drawn while the pointer rests don't pick again.
    this.#hoverPlace = null;
    this.#hoverOver(pickUnder(this.#view, place));
  }

  /** The pointer has left the view. */
  endHover(): void {
    this.#hoverPlace = null;
    this.#hoverOver(null);
  }

  #hoverOver(target: PickTarget | null): void {
    const handle = isHandle(target) ? target : null;
    const { hoveredHandle } = this.#view.marks.getState();
    // Two lookups may give different objects for one handle, so the keys are compared as well.
    // Without that, resting on a handle could ask for a redraw again and again.
    const isSame = hoveredHandle && handle && selectionKey(hoveredHandle) === selectionKey(handle);
    if (hoveredHandle !== handle && !isSame) {
      this.#view.marks.setState({ hoveredHandle: handle });
      this.#view.redraw();
    }
    documentStore.getState().setHover(pickedItem(target, false));
  }

  click(click: ViewClick): void {
    const { place, type, additive } = click;
    const [clientX, clientY] = place;
    // Fingers collect without being asked to, so a mode must still be free to deselect when one taps beside everything.
    const wantsMore = additive && type !== "touch";
    // A mode that takes the tap ends the matter here, before the click is counted as half of a
    // double click.
    if (!viewportModeTap({ clientX, clientY, count: 1, pointerType: type, additive: wantsMore })) this.#click(click);
  }

  #click(click: ViewClick): void {
    const { place, type, additive } = click;
    // Counted before any of the early returns below, so a first click that a tool or handler takes
    // can still pair with the second.
    const isDouble = this.#doubleClicks.click(place, click.time, type);
    const pick = pickUnder(this.#view, place);
    const item = pickedItem(pick, isDouble);
    if (this.#sessionClicks.completes(item, isDouble)) return;
    const context = this.#contextOf(click, { pick, item, isDouble });
    const { activeTool, evaluation, selection } = context.state;
    // Has to happen before anything below changes the selection.
    if (!isDouble) this.#selectionBefore = selection;
    if (activeTool && isOnlyInPreview(item, evaluation)) {
      // The body under the pointer exists in the preview but not in the evaluated model. A feature
      // tool gets the face behind it instead, on a single click; otherwise the click is dropped,
      // so that the step can't refer to its own result.
      const face = isFeatureTool(activeTool) && !isDouble && faceBehindPreview(activeTool.draft, context);
      if (face) this.#clickDraft(activeTool.draft, context, { pick: face, item: face, isDouble });
      return;
    }
    if (activeTool ? dispatchViewportClickDuringTool(context) : dispatchViewportClick(context)) return;
    // Done before the tool or the selection handles the click. While another kind of tool runs,
    // the point remembered earlier stays.
    if (!activeTool || isPickTool(activeTool)) this.#rememberPick(item, context);
    if (activeTool && this.#clickInTool(activeTool, click, context)) return;
    // A sketch curve that was hit directly skips the search for neighbours and is selected below,
    // as are double clicks.
    if (!activeTool && !isDouble && pick?.kind !== "sketchCurve") {
      this.#selectNear(click, item);
      return;
    }
    // The first half of a double click has added a face, where the body was meant.
    if (isDouble && additive && !activeTool) context.state.setSelection(this.#selectionBefore);
    // Also reached when a tool is active but had no use for the click.
    this.#select(item, additive, isDouble);
  }

  /** Answers whether the tool had a use for the click. */
  #clickInTool(tool: ActiveTool, { place, type }: ViewClick, context: ViewportClickContext): boolean {
    const { state, pick, item, isDouble, additive } = context;
    if (isPickTool(tool)) {
      const cut = viewedCut(state.viewState);
      // A function, so the search runs if the session asks for it. It reaches twice as far as an
      // ordinary click's tolerance.
      const others = () => alsoMeant(this.#view, place, 2 * HIT_TOLERANCE_PX[type], cut);
      this.#sessionClicks.click(tool, item, others);
      return true;
    }
    // The viewport tool registered for this kind goes first; a feature draft sees the click when
    // that tool is absent or declines.
    if (viewportToolFor(tool.kind)?.click?.({ state, pick, item, isDouble, additive, ray: context.ray() })) return true;
    if (!isFeatureTool(tool)) return false;
    this.#clickDraft(tool.draft, context, { pick, item, isDouble });
    return true;
  }

  #clickDraft(
    draft: FeatureDraft,
    context: ViewportClickContext,
    hit: Pick<DraftClick, "pick" | "item" | "isDouble">,
  ): void {
    clickDraft(draft, { ...hit, ray: context.ray(), bodies: context.visibleBodies() });
  }

  /** For a tool, which shows the model at rest. */
  #rememberPick(item: SelectionItem | null, context: ViewportClickContext): void {
    // Items that belong to no body are remembered without a point.
    const bodyId = item && "bodyId" in item ? item.bodyId : "";
    const shown = bodyId === "" ? null : context.surfacePoint();
    // The picture may show the body moved, so the point found on it is carried back to where the
    // body rests.
    const point = shown && pointAtRest(shown, this.#view.scene().bodyTransforms, bodyId);
    rememberPickPoint(item, point, context.state.evaluation);
  }

  #contextOf(
    { place, type, additive }: ViewClick,
    hit: Pick<ViewportClickContext, "pick" | "item" | "isDouble">,
  ): ViewportClickContext {
    const view = this.#view;
    // Read once, so that the steps of one click decide from the same state.
    const state = documentStore.getState();
    return {
      ...hit,
      state,
      touch: type === "touch",
      additive,
      hostPoint: view.toView(place),
      // The ray and the entries below are functions, so their cost falls on the handlers that need
      // them.
      ray: () => view.rayAt(place),
      project: (point) => view.project(point),
      visibleBodies: () => view.visibleBodies(),
      surfacePoint() {
        const ray = view.rayAt(place);
        return ray && surfacePoint(view.visibleBodies(), ray, viewedCut(state.viewState), hit.pick);
      },
    };
  }

  /** Several things can lie under a pointer, and a thin one just beside it. */
  #selectNear({ place, type, additive }: ViewClick, item: SelectionItem | null): void {
    const selectThrough = this.#window.selectsThrough();
    // Candidates are gathered within a tolerance that depends on the pointer type.
    const candidates = clickCandidates(this.#view, place, HIT_TOLERANCE_PX[type], selectThrough);
    if (needsChooser(candidates, { selectThrough, profileOverFace: false })) {
      // Nothing is selected yet. The chooser carries additive along, because the click is over by
      // the time the user picks a row.
      this.#view.marks.setState({ chooser: { place, candidates, additive } });
      return;
    }
    const profile = candidates.find(({ kind }) => kind === "sketchProfile");
    // True when the doubt is just between a profile and the face around it. A click settles that
    // for the profile, while openTouchMenu asks.
    const isOverFace = profile && needsChooser(candidates, { selectThrough, profileOverFace: true });
    const onlyOne = candidates.length === 1 ? candidates[0] : undefined;
    // Otherwise the thing directly hit wins, and after it a lone neighbour. With nothing hit and
    // one thin edge in reach the edge is selected; with nothing hit and no neighbour, null is
    // passed on and #select may clear.
    this.#select(isOverFace ? profile.item : (item ?? onlyOne?.item ?? null), additive, false);
  }

  #select(item: SelectionItem | null, additive: boolean, isDouble: boolean): void {
    const state = documentStore.getState();
    if (!item) {
      // A collecting click beside everything leaves the selection as it is.
      if (!additive) state.clearSelection();
    } else if (!isDouble || !viewportModeOpensOnDoubleClick(item)) state.select(item, { additive });
  }

  /** The user says which of the overlapping things was meant. */
  choose({ item }: CandidateRow): void {
    // Read before dismiss, which sets the chooser to null and would lose its additive flag.
    const { chooser } = this.#view.marks.getState();
    this.dismiss();
    this.#select(item, chooser?.additive ?? false, false);
  }

  doubleTap(place: Vec2, time: number): void {
    const [clientX, clientY] = place;
    if (viewportModeTap({ clientX, clientY, count: 2, pointerType: "touch" })) return;
    const target = this.#view.pickAt(place);
    const isFree = documentStore.getState().activeTool === null;
    // Empty space and faces move the camera when no tool runs. Anything else, or a running tool,
    // gets the tap as a collecting click.
    if (isFree && (target === null || target.kind === "face")) {
      // The first tap was counted as a click, so it is forgotten here; otherwise the next tap
      // could pair with it.
      this.#doubleClicks.forget();
      // The kind comes after the spread, so it replaces "face" while the fields that name the face
      // stay.
      this.#window.obey(target ? { ...target, kind: "lookAtFace" } : { kind: "fitAll" });
    } else this.#click({ place, time, type: "touch", additive: true });
  }

  fitAll(): void {
    this.#window.obey({ kind: "fitAll" });
  }

  /** Looks at the face under the pointer, or at the one that is selected; false when there is none. */
  lookAtFace(): boolean {
    const { hover, selection } = documentStore.getState();
    const only = selection.length === 1 ? selection[0] : undefined;
    // The hovered face wins. Without one, the selection counts if it holds exactly one item, so
    // two selected faces give false.
    const face = hover?.kind === "face" ? hover : only;
    if (face?.kind !== "face") return false;
    this.#window.obey({ ...face, kind: "lookAtFace" });
    return true;
  }

  openContextMenu(place: Vec2): void {
    const target = pickedItem(pickUnder(this.#view, place), false);
    const state = documentStore.getState();
    // The menu is about what was clicked, or about all that is selected with it.
    const isSelected = state.selection.some((item) => target && selectionItemsEqual(item, target));
    // With A and B selected, a press on B keeps both, one on C leaves just C, and one on empty
    // space clears the selection.
    if (!isSelected) state.setSelection(target ? [target] : []);
    this.#window.openContextMenu(place, target);
  }

  /** A finger can't hit the face around a profile, so it is asked. */
  openTouchMenu(place: Vec2): void {
    const state = documentStore.getState();
    const selectThrough = this.#window.selectsThrough();
    // With a tool running there are no candidates to choose from.
    const candidates = state.activeTool
      ? []
      : clickCandidates(this.#view, place, HIT_TOLERANCE_PX.touch, selectThrough);
    const isPlain = !needsChooser(candidates, { selectThrough, profileOverFace: false });
    // The chooser opens when the profile and its face are the sole doubt. Where other things
    // overlap too, the ordinary menu opens.
    if (isPlain && needsChooser(candidates, { selectThrough, profileOverFace: true })) {
      this.#view.marks.setState({ chooser: { place, candidates, additive: !state.selectionFromCommit() } });
    } else this.openContextMenu(place);
  }

  showBox(box: DraggedBox, byTouch: boolean): void {
    showBox(this.#view, box, byTouch);
  }
  finishBox(additive: boolean): void {
    finishBox(this.#view, additive, this.#window.selectsThrough());
  }
  cancelBox(): void {
    closeBox(this.#view);
  }

  step(direction: "undo" | "redo"): void {
    const state = documentStore.getState();
    const command = findCommand(`edit.${direction}`);
    if (!command) return;
    // The default text stands in when the command gives no reason, as in "Nothing to undo."
    const { enabled, reason = `Nothing to ${direction}.` } = command.availability(state);
    if (enabled) command.run(state);
    // Both outcomes are told, since a gesture with fingers has no button that could look disabled.
    notify(enabled ? STEP_NAMES[direction] : reason);
  }
}
