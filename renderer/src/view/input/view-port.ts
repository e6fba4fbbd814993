import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import type { Store } from "#store/observable.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import type { DepthPoint } from "#view/picking/pointer-depth.ts";
import type { DocumentScene } from "#view/scene/document-scene.ts";
import type { SnapView } from "#view/snapping/snap-view.ts";

import type { CameraDriver } from "./camera-driver.ts";
import type { ViewMarks } from "./view-marks.ts";

/** What input is aimed at: the picture and its camera. Places are in logical pixels of the page. */
export interface ViewPort {
  readonly camera: CameraDriver;
  readonly marks: Store<ViewMarks>;
  /** Of the view, in logical pixels. */
  readonly heightPx: number;
  pickAt(place: Vec2): PickTarget | null;
  /** What is seen within so many pixels, the nearest first. */
  targetsNear(place: Vec2, radiusPx: number): readonly PickTarget[];
  /** What is seen between two places, or anywhere. */
  targetsWithin(corners?: readonly [Vec2, Vec2]): readonly PickTarget[];
  /** With the camera's pose, unless another is given. */
  rayAt(place: Vec2, pose?: CameraPose): Ray | null;
  /** In logical pixels of the view; null behind the eye. */
  project(point: Vec3): Vec2 | null;
  toView(place: Vec2): Vec2;
  /** Null while the view has no size. */
  snapView(): SnapView | null;
  /** Where they are shown. */
  visibleBodies(): readonly ResultBody[];
  scene(): DocumentScene;
  /** `thorough` also looks far around the pointer, which takes longer. */
  depthPointAt(place: Vec2, thorough: boolean): DepthPoint | null;
  /** The middle of what is selected. */
  selectionCentre(): Vec3 | null;
  /** Starts to look for the depths at a place that will soon be asked for. */
  prefetchDepths(place: Vec2): void;
  redraw(): void;
}
