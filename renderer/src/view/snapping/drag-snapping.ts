import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import type { DragPointer } from "#view/handles/drag-session.ts";
import { effectiveGridStep } from "#view/handles/grid-step.ts";
import { roundToStep } from "#view/handles/round-to-step.ts";

import { AxisSnapper } from "./axis-snapper.ts";
import { clearSnapTarget, showSnapTarget } from "./published-snap.ts";
import { buildSnapIndex, type DragAxis } from "./snap-index.ts";
import { visibleBodies } from "./visible-bodies.ts";

/** How near a value must come to a target; fingers aim less exactly. */
export const SNAP_RADIUS_PX: Readonly<Record<DragPointer["type"], number>> = { mouse: 8, pen: 10, touch: 16 };

/** For one drag: it knows the bodies as they are now. */
export const createAxisSnapper = (axis: DragAxis, state: DocumentState): AxisSnapper =>
  new AxisSnapper(buildSnapIndex(visibleBodies(state), axis, preferencesStore.getState().snaps));

/** Points of meshes are stored in single precision. */
const POINT_STEP = 0.001;
/** Flat faces come from the kernel itself: two that only look flush would leave a step when their bodies are joined. */
const FLUSH_STEP = 1e-9;

/** Snaps the value of a drag, and shows to what. */
export function snapDragValue(
  snapper: AxisSnapper | null,
  value: number,
  { place, type, free, view, ray }: DragPointer,
): { readonly value: number; readonly snapped: boolean } {
  const { viewState } = documentStore.getState();
  const gridStep = viewState.snapToGrid ? effectiveGridStep(viewState) : null;
  const result =
    snapper && view && snapper.snap(value, { place, radiusPx: SNAP_RADIUS_PX[type], free, view, ray, gridStep });
  if (!snapper || !result?.target) {
    clearSnapTarget();
    return { value, snapped: false };
  }
  showSnapTarget(result.target, snapper.pointAt(result.value));
  const { kind } = result.target;
  // What the tool proposes is as exact as it wants it.
  const step = kind === "face" || kind === "value" ? FLUSH_STEP : POINT_STEP;
  // A grid of inches is exact.
  const snappedValue = result.target.anchor ? roundToStep(result.value, step) : result.value;
  return { value: snappedValue, snapped: true };
}
