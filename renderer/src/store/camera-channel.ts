import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";

/** Where the camera is to go; only the 3D view moves it. */
export type CameraCommand =
  /** The view from above a corner, with everything in it. */
  | { readonly kind: "home" }
  | { readonly kind: "fitAll" }
  | { readonly kind: "fitSelection" }
  | { readonly kind: "fitItems"; readonly items: readonly SelectionItem[] }
  | { readonly kind: "fitBounds"; readonly bounds: Bounds }
  /** From the target towards the eye. */
  | { readonly kind: "direction"; readonly direction: Vec3 }
  /** As "direction", then with everything in the view. */
  | { readonly kind: "lookAlong"; readonly direction: Vec3 }
  | { readonly kind: "lookAtFace"; readonly bodyId: string; readonly faceKey: string }
  | { readonly kind: "roll"; readonly degrees: number }
  /** The flight there takes that many milliseconds, or else as long as any other. */
  | { readonly kind: "pose"; readonly pose: CameraPose; readonly duration?: number };

let sink: (command: CameraCommand) => void = () => {};
let poseSource: (() => CameraPose) | null = null;

/** The interface hands the commands on to the 3D view; without one they do nothing. */
export function setCameraCommandSink(send: (command: CameraCommand) => void): void {
  sink = send;
}
export const sendCameraCommand = (command: CameraCommand): void => sink(command);

/** Set while a 3D view is there. */
export function setCameraPoseSource(source: (() => CameraPose) | null): void {
  poseSource = source;
}
/** How the camera looks at the model now. */
export const currentCameraPose = (): CameraPose | null => poseSource?.() ?? null;
