/*
 * Builds the store actions for view settings, the section plane, panels and recent commands. An
 * action reads the current state through `get` and hands `set` a new object, so nested values are
 * replaced rather than altered in place. Changes of the section's plane, axis or switch go through
 * helpers that receive `defaultOffset` as a function and call it when they need a new position.
 */
import type { WorldAxis } from "#foundation/model/references/axis-refs.ts";

import type { DocumentRuntime } from "../document-runtime.ts";
import type { DocumentActions } from "../document-state.ts";
import { restoreViewState } from "../saved-view-state.ts";
import { shownBounds } from "../shown-bounds.ts";
import {
  clampXrayOpacity,
  withCameraRequest,
  withSectionAxis,
  withSectionEnabled,
  withSectionPlane,
  type PanelVisibility,
  type ViewState,
} from "../view-state.ts";

type ViewActions = Pick<
  DocumentActions,
  | "setDisplayMode"
  | "setViewToggle"
  | "setGridPlane"
  | "setXrayOpacity"
  | "setSectionPlane"
  | "setSectionEnabled"
  | "setSectionAxis"
  | "setSectionOffset"
  | "setSectionFlipped"
  | "setMeasureEnabled"
  | "setGridVisible"
  | "setSnapToGrid"
  | "setGridStep"
  | "setGridAuto"
  | "requestCamera"
  | "togglePanel"
  | "setPanelVisible"
  | "applyViewState"
  | "pushRecentCommand"
>;

const MAX_RECENT_COMMANDS = 8;

/** How the document is looked at; none of it is a matter of undo. */
export function viewActions({ get, set }: DocumentRuntime): ViewActions {
  // The patch is spread over the current view state; setting it alone would drop the other
  // settings.
  const change = (patch: Partial<ViewState>): void => set({ viewState: { ...get().viewState, ...patch } });
  const showPanel = (panel: keyof PanelVisibility, visible: boolean): void =>
    set({ panels: { ...get().panels, [panel]: visible } });

  // Middle of what is shown along one axis: bounds from 0 to 130 along Z give 65. With nothing
  // shown the section goes to 0.
  const defaultOffset = (axis: WorldAxis): number => {
    const bounds = shownBounds(get());
    const index = { X: 0, Y: 1, Z: 2 }[axis];
    return bounds ? ((bounds.min[index] ?? 0) + (bounds.max[index] ?? 0)) / 2 : 0;
  };

  return {
    setDisplayMode: (displayMode) => change({ displayMode }),
    setViewToggle: (key, value) => change({ [key]: value }),
    setGridPlane: (gridPlane) => change({ gridPlane }),
    // A null from the clamp leaves the old opacity in place, as happens with NaN.
    setXrayOpacity(value) {
      const xrayOpacity = clampXrayOpacity(value);
      if (xrayOpacity !== null) change({ xrayOpacity });
    },
    setSectionPlane: (plane) => set({ viewState: withSectionPlane(get().viewState, plane, defaultOffset) }),
    setSectionEnabled: (enabled) => set({ viewState: withSectionEnabled(get().viewState, enabled, defaultOffset) }),
    setSectionAxis: (axis) => set({ viewState: withSectionAxis(get().viewState, axis, defaultOffset) }),
    setSectionOffset: (sectionOffset) => change({ sectionOffset }),
    setSectionFlipped: (sectionFlipped) => change({ sectionFlipped }),
    setMeasureEnabled: (measureEnabled) => change({ measureEnabled }),
    setGridVisible: (gridVisible) => change({ gridVisible }),
    setSnapToGrid: (snapToGrid) => change({ snapToGrid }),
    setGridStep: (gridStep) => change({ gridStep }),
    setGridAuto: (gridAuto) => change({ gridAuto }),
    requestCamera: (preset) => set({ viewState: withCameraRequest(get().viewState, preset) }),
    togglePanel: (panel) => showPanel(panel, !get().panels[panel]),
    setPanelVisible: showPanel,
    applyViewState: (saved) => set(restoreViewState(get(), saved)),
    // The id is removed from the old list before it goes to the front, so it can't appear twice,
    // and the cut to the maximum comes last, so the oldest id drops out.
    pushRecentCommand: (id) =>
      set({
        recentCommandIds: [id, ...get().recentCommandIds.filter((other) => other !== id)].slice(0, MAX_RECENT_COMMANDS),
      }),
  };
}
