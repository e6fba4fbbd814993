/*
 * Turns the shown view into the plain record that a project file keeps, and lays such a record
 * back over the view that is shown. Display mode, free section plane and x-ray opacity are not
 * written, so restoring leaves them as they are. The saved values arrive untyped, so each one is
 * tested by itself, and a bad one costs only its own field.
 */
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";
import { WORLD_AXES } from "#foundation/model/references/axis-refs.ts";
import { booleanOr } from "#foundation/viewing/preferences/stored-values.ts";

import { CAMERA_PRESETS, withCameraRequest, type PanelVisibility, type ViewState } from "./view-state.ts";

export interface ShownView {
  readonly viewState: ViewState;
  readonly panels: PanelVisibility;
}

/** What a project file keeps of the view. */
export const savedViewState = ({ viewState: view, panels }: ShownView) => ({
  camera: view.cameraRequest ? { preset: view.cameraRequest.preset } : {},
  section: {
    enabled: view.sectionEnabled,
    axis: view.sectionAxis,
    offset: view.sectionOffset,
    flipped: view.sectionFlipped,
  },
  grid: { visible: view.gridVisible, snap: view.snapToGrid, step: view.gridStep, auto: view.gridAuto },
  panels,
});

/** Takes over what it recognises of a saved view; all the rest stays as it is shown. */
export function restoreViewState(
  { viewState, panels }: ShownView,
  saved: Readonly<Record<string, unknown>>,
): ShownView {
  const section = fieldsOf(saved.section);
  const grid = fieldsOf(saved.grid);
  const panel = fieldsOf(saved.panels);
  const { preset: savedPreset } = fieldsOf(saved.camera);
  const preset = CAMERA_PRESETS.find((name) => name === savedPreset);
  // Zero, negative and non-numeric steps count as absent. This also decides the automatic grid
  // below: a saved step of 10 without `auto` gives step 10 and turns it off, while no usable step
  // keeps both as shown.
  const step = isFiniteNumber(grid.step) && grid.step > 0 ? grid.step : undefined;
  const restored: ViewState = {
    ...viewState,
    sectionEnabled: booleanOr(section.enabled, viewState.sectionEnabled),
    sectionAxis: WORLD_AXES.find((axis) => axis === section.axis) ?? viewState.sectionAxis,
    sectionOffset: isFiniteNumber(section.offset) ? section.offset : viewState.sectionOffset,
    sectionFlipped: booleanOr(section.flipped, viewState.sectionFlipped),
    gridVisible: booleanOr(grid.visible, viewState.gridVisible),
    snapToGrid: booleanOr(grid.snap, viewState.snapToGrid),
    gridStep: step ?? viewState.gridStep,
    // Files from before the automatic grid have only its step, which was meant to hold.
    gridAuto: booleanOr(grid.auto, step === undefined && viewState.gridAuto),
  };
  // The request is built on the shown view's nonce, which is not saved, so it differs and the
  // camera moves. An unknown preset leaves the earlier request untouched.
  return {
    viewState: preset ? withCameraRequest(restored, preset) : restored,
    panels: {
      items: booleanOr(panel.items, panels.items),
      history: booleanOr(panel.history, panels.history),
      parameters: booleanOr(panel.parameters, panels.parameters),
    },
  };
}
