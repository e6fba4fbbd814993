import type { Vec3 } from "#foundation/math/vec3.ts";
import type { PrincipalPlane } from "#foundation/references/plane-refs.ts";
import type { WorldAxis } from "#foundation/references/axis-refs.ts";

export const CAMERA_PRESETS = ["iso", "front", "back", "top", "bottom", "left", "right", "fit"] as const;
export type CameraPreset = (typeof CAMERA_PRESETS)[number];

/** The camera moves when the nonce changes. */
export interface CameraRequest {
  readonly preset: CameraPreset;
  readonly nonce: number;
}

/** A section plane turned freely; `base` and `tilt` stand once it was turned. */
export interface FreeSectionPlane {
  readonly normal: Vec3;
  readonly origin: Vec3;
  readonly label: string;
  readonly base?: unknown;
  readonly tilt?: unknown;
}

export interface ViewState {
  readonly displayMode: string;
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
  readonly sectionPlane: FreeSectionPlane | null;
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
