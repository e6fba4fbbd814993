/*
 * Holds the settings of the 3D view as one immutable record, with the values it begins with and
 * the functions that derive a changed record or the current cut from it. The `with` functions copy
 * the view they are given and store nothing themselves, so the caller has to put the result in
 * place. Those for the section keep axis, free plane and offset consistent, since one offset
 * serves both kinds of plane.
 */
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";
import { MIN_OPACITY } from "#foundation/model/document/project-document.ts";
import type { WorldAxis } from "#foundation/model/references/axis-refs.ts";
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import {
  sectionPlaneEquation,
  type PlaneEquation,
  type Section,
  type SectionPlane,
} from "#foundation/viewing/section/section-plane.ts";

import type { RenderMode } from "./display-modes.ts";

export const CAMERA_PRESETS = ["iso", "front", "back", "top", "bottom", "left", "right", "fit"] as const;
/**
 * Derived from the list, so the names that can be checked at run time and the type cannot drift
 * apart.
 */
export type CameraPreset = (typeof CAMERA_PRESETS)[number];

/** The camera moves when the nonce changes. */
export interface CameraRequest {
  readonly preset: CameraPreset;
  readonly nonce: number;
}

export interface ViewState {
  readonly displayMode: RenderMode;
  readonly sectionEnabled: boolean;
  readonly sectionAxis: WorldAxis;
  /** In millimetres along the axis. */
  readonly sectionOffset: number;
  readonly sectionFlipped: boolean;
  readonly measureEnabled: boolean;
  readonly gridVisible: boolean;
  readonly snapToGrid: boolean;
  readonly gridStep: number;
  readonly gridAuto: boolean;
  readonly cameraRequest: CameraRequest | null;
  readonly edgesVisible: boolean;
  readonly hiddenEdgesVisible: boolean;
  readonly axesVisible: boolean;
  /**
   * A free plane; null means the plane across `sectionAxis`, which is kept meanwhile so that there
   * is an axis to go back to.
   */
  readonly sectionPlane: SectionPlane | null;
  readonly sectionOnly: boolean;
  readonly sectionBackground: boolean;
  readonly xrayOpacity: number;
  readonly gridPlane: PrincipalPlane;
}

export interface PanelVisibility {
  readonly items: boolean;
  readonly history: boolean;
  readonly parameters: boolean;
}

export const DEFAULT_XRAY_OPACITY = 0.32;
/**
 * Caps the clamped opacity: 1 becomes 0.95, whereas NaN gives null and not a bound.
 */
const MAX_XRAY_OPACITY = 0.95;

export const DEFAULT_VIEW_STATE: ViewState = {
  displayMode: "shaded",
  sectionEnabled: false,
  sectionAxis: "Z",
  sectionOffset: 0,
  sectionFlipped: false,
  measureEnabled: false,
  gridVisible: true,
  snapToGrid: true,
  gridStep: 5,
  gridAuto: true,
  cameraRequest: null,
  edgesVisible: true,
  hiddenEdgesVisible: false,
  axesVisible: true,
  sectionPlane: null,
  sectionOnly: false,
  sectionBackground: false,
  xrayOpacity: DEFAULT_XRAY_OPACITY,
  gridPlane: "XY",
};

export const CLOSED_PANELS: PanelVisibility = { items: false, history: false, parameters: false };

/** Null for what is no finite number. */
export const clampXrayOpacity = (value: unknown): number | null =>
  isFiniteNumber(value) ? Math.min(MAX_XRAY_OPACITY, Math.max(MIN_OPACITY, value)) : null;

export const viewedSection = (view: ViewState): Section => ({
  axis: view.sectionAxis,
  offset: view.sectionOffset,
  flipped: view.sectionFlipped,
  plane: view.sectionPlane,
});

/** Null while nothing is cut away. */
export const viewedCut = (view: ViewState): PlaneEquation | null =>
  view.sectionEnabled ? sectionPlaneEquation(viewedSection(view)) : null;

/** Where the section of an axis starts out: in the middle of what is shown. */
export type DefaultOffset = (axis: WorldAxis) => number;

/** A free plane comes back where it was. */
export const withSectionEnabled = (view: ViewState, enabled: boolean, defaultOffset: DefaultOffset): ViewState => {
  // Only switching on from off, without a free plane, picks a new offset. An axis section moved to
  // 12 and switched off still holds 12, but gets the default when it is switched on again;
  // enabling one that is already on keeps 12.
  const isNew = enabled && !view.sectionEnabled && !view.sectionPlane;
  const sectionOffset = isNew ? defaultOffset(view.sectionAxis) : view.sectionOffset;
  return { ...view, sectionEnabled: enabled, sectionOffset };
};

/** Null goes back to the plane across the current axis. */
export const withSectionPlane = (
  view: ViewState,
  plane: SectionPlane | null,
  defaultOffset: DefaultOffset,
): ViewState => ({ ...view, sectionPlane: plane, sectionOffset: plane ? 0 : defaultOffset(view.sectionAxis) });

/**
 * Picking the current axis again keeps the offset, unless a free plane was set: the offset then
 * belonged to that plane and says nothing about the axis. Whether the section is enabled does not
 * change.
 */
export const withSectionAxis = (view: ViewState, axis: WorldAxis, defaultOffset: DefaultOffset): ViewState => ({
  ...view,
  sectionAxis: axis,
  sectionPlane: null,
  sectionOffset: axis !== view.sectionAxis || view.sectionPlane ? defaultOffset(axis) : view.sectionOffset,
});

/**
 * Counting up makes a repeated preset a new request: "top" twice from a null request gives nonces
 * 1 and 2, so the camera returns even if the user has turned it since.
 */
export const withCameraRequest = (view: ViewState, preset: CameraPreset): ViewState => ({
  ...view,
  cameraRequest: { preset, nonce: (view.cameraRequest?.nonce ?? 0) + 1 },
});
