/*
 * Turns a press on a handle into a drag that sets the value behind it. The running tool is asked
 * first; otherwise the pressed arrow or arc is looked up among the shown handles and gets a
 * session of its own. Each session keeps what was fixed at the grab, and its moves turn later
 * pointer samples into values, snapped where a target is near. One wrapper gives all sessions the
 * same way to move, end, click and revert.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import { documentStore } from "#store/document/document-store.ts";
import { toolOrSketchActive } from "#view/extensions/tool-or-measure-active.ts";
import { viewportToolFor } from "#view/extensions/viewport-tools.ts";
import { axisDragGrab } from "#view/handles/axis-drag.ts";
import type { DragPointer, DragSession } from "#view/handles/drag-session.ts";
import { applyArrowValue, applyHandleValue } from "#view/handles/handle-values.ts";
import { roundToStep } from "#view/handles/round-to-step.ts";
import type { AngleHandle, AxisHandle } from "#view/handles/tool-view.ts";
import { activeToolView } from "#view/scene/document-scene.ts";
import { shownHandles } from "#view/scene/handles/scene-handles.ts";
import { createAngleSnapper } from "#view/snapping/angle-snapper.ts";
import { createAxisSnapper, SNAP_RADIUS_PX, snapDragValue } from "#view/snapping/drag-snapping.ts";
import { clearSnapTarget, showSnapTarget } from "#view/snapping/published-snap.ts";

import { grabAngle } from "./angle-drag.ts";
import { clickDraftHandle } from "./draft-click.ts";
import { type PointerSample } from "./pointer-event.ts";
import type { HandleDrag } from "./view-actions.ts";
import type { ViewPort } from "./view-port.ts";

const pointerOf = (view: ViewPort, { place, type, modifiers }: PointerSample): DragPointer => ({
  place,
  type,
  free: modifiers.shift,
  view: view.snapView(),
  ray: view.rayAt(place),
  // Lets a session ask about places other than the pointer's own.
  pickAt: (other: Vec2) => view.pickAt(other),
  rayAt: (other: Vec2) => view.rayAt(other),
});

/** Takes the handle under the pointer: one that only the running tool understands, or any arrow or arc. */
export function beginHandleDrag(view: ViewPort, sample: PointerSample): HandleDrag | null {
  const target = view.pickAt(sample.place);
  if (!target) return null;
  const state = documentStore.getState();
  // Shift only matters once the handle moves.
  const pointer = { ...pointerOf(view, sample), free: false };
  // The tool's own session wins even over an arrow or arc, and the target needn't be a tool handle
  // for it.
  const own = viewportToolFor(state.activeTool?.kind)?.beginDrag?.(target, pointer, state);
  if (own) return handleDrag(view, own, pointer);
  if (target.kind !== "toolHandle") return null;

  const { axis, angles } = shownHandles(activeToolView(state), view.scene().section, toolOrSketchActive(state));
  const isGrabbed = ({ handle }: { readonly handle: string }): boolean => handle === target.handle;
  const angle = angles.find(isGrabbed);
  const arrow = axis.find(isGrabbed);
  if (angle) {
    const session = angleSession(view, angle, pointer);
    // Reverting applies the value that the arc had when it was grabbed. An arc that can't be
    // grabbed from here gives null, and no drag begins.
    return session && handleDrag(view, session, pointer, () => applyHandleValue(angle.handle, angle.value, false));
  }
  if (!arrow) return null;
  return handleDrag(view, axisSession(arrow, pointer), pointer, () => applyArrowValue(arrow, arrow.value, false));
}

/**
 * Without a revert of its own the drag uses the session's, and null tells that there is neither.
 */
const handleDrag = (
  view: ViewPort,
  session: DragSession,
  { ray }: DragPointer,
  revert = session.revert,
): HandleDrag => ({
  move: (sample) => session.move(pointerOf(view, sample)),
  // The snap target is cleared after the session has ended, so that none stays on show once the
  // drag is over.
  end() {
    session.end?.();
    clearSnapTarget();
  },
  // A click counts where the handle was pressed, so it uses the ray of the grab.
  click: () => clickDraftHandle(ray),
  revert: revert ?? null,
  hidesGizmo: session.hidesGizmo ?? false,
});

function axisSession(arrow: AxisHandle, { ray }: DragPointer): DragSession {
  const { base, dragDir, value, snap } = arrow;
  // Made once from the ray and value at the grab; each move only feeds it a new ray.
  const valueAt = axisDragGrab(base, dragDir, ray, value);
  // The snapper is built from the document as it is at the grab and serves the whole drag.
  const snapper = snap ? createAxisSnapper(snap(), documentStore.getState()) : null;
  return {
    move(pointer) {
      // A pointer without a ray leaves the last value standing.
      if (!pointer.ray) return;
      const dragged = snapDragValue(snapper, valueAt(pointer.ray), pointer);
      applyArrowValue(arrow, dragged.value, !dragged.snapped);
    },
  };
}

const ANGLE_STEP = 15;
const FREE_ANGLE_STEP = 0.1;

/**
 * Null when there is no ray or grabAngle finds no hold on the arc.
 */
function angleSession(view: ViewPort, handle: AngleHandle, { ray, place }: DragPointer): DragSession | null {
  const { center, ref, radius, snapDeg = ANGLE_STEP } = handle;
  const angleAt = ray && grabAngle(handle, ray, place, (point) => view.project(point));
  if (!angleAt) return null;
  const rotation = handle.snap?.() ?? null;
  const snapper = rotation && createAngleSnapper(rotation);
  return {
    move(pointer) {
      const angle = angleAt(pointer.ray, pointer.place);
      if (angle === null) return;
      const { type, free } = pointer;
      const [from, to] = [view.project(center), view.project(vecAdd(center, vecScale(ref, radius)))];
      // Tells the snapper how far a degree reaches on the screen: with a radius of 100 px it is
      // 100 * π / 180, about 1.75 px. It is measured on every move, so it follows the camera, and
      // is 0 when either point can't be projected.
      const pxPerDegree = from && to ? (dist2(from, to) * Math.PI) / 180 : 0;
      const snapped = snapper?.snap(angle, { pxPerDegree, radiusPx: SNAP_RADIUS_PX[type], free });
      if (snapped?.target) showSnapTarget(snapped.target, center);
      else clearSnapTarget();
      // A snap target goes before the step. Without one, 32.04 degrees become 30 at the usual step
      // of 15, or 32 when shift asks for the fine one.
      const value = snapped?.target ? snapped.value : roundToStep(angle, free ? FREE_ANGLE_STEP : snapDeg);
      applyHandleValue(handle.handle, value, false);
    },
  };
}
