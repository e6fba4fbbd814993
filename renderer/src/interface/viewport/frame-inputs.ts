/*
 * Puts together the complete input for drawing one picture from the scene of the document, the
 * user's view settings and the state of the viewport. It keeps nothing between calls and leaves
 * its arguments as they are. Later entries win: the plain scene gives defaults, the document's
 * scene replaces them, and the fields named one by one come last, among them the angle handles
 * with their colours adjusted.
 */
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { gridPlaneForView } from "#foundation/viewing/camera/standard-views.ts";
import type { Preferences } from "#foundation/viewing/preferences/preferences.ts";
import type { ViewState } from "#store/document/view-state.ts";
import type { DocumentScene } from "#view/scene/document-scene.ts";
import { PLAIN_SCENE, type SceneAngle, type SceneColours, type SceneInputs } from "#view/scene/scene-inputs.ts";
import type { Environment } from "#view/scene/surroundings/environment.ts";

interface FrameView {
  readonly pose: CameraPose;
  readonly aspect: number;
  readonly viewportHeightPx: number;
  readonly dpr: number;
  readonly colors: SceneColours;
  readonly visualization: Environment;
  readonly renderQuality: Preferences["renderQuality"];
  /** In millimetres. */
  readonly gridStep: number;
  /** Fingers aim less exactly. */
  readonly byTouch: boolean;
  /**
   * Enlarges handles to 1.5 and their hit areas to 2, even when a mouse is used; touch on another
   * device enlarges only the hit areas.
   */
  readonly tablet: boolean;
}

/** What the next picture shows. */
export function frameInputs(scene: DocumentScene, viewState: ViewState, view: FrameView): SceneInputs {
  const { pose, aspect, viewportHeightPx, dpr, colors, visualization, renderQuality, gridStep, byTouch, tablet } = view;
  return {
    ...PLAIN_SCENE,
    ...scene,
    pose,
    aspect,
    viewportHeightPx,
    dpr,
    colors,
    angleHandles: scene.angleHandles.map((handle) => withAxisColour(handle, colors)),
    displayMode: viewState.displayMode,
    edgesVisible: viewState.edgesVisible,
    hiddenEdgesVisible: viewState.hiddenEdgesVisible,
    axesVisible: viewState.axesVisible,
    xrayOpacity: viewState.xrayOpacity,
    gridVisible: viewState.gridVisible,
    gridStep,
    gridPlane: gridPlaneForView(viewState.gridPlane, pose),
    highQuality: renderQuality === "high",
    visualization,
    hitScale: byTouch || tablet ? 2 : 1,
    handleScale: tablet ? 1.5 : 1,
  };
}

/** The rings that turn about the world's axes look like them. */
function withAxisColour(handle: SceneAngle, { axisX, axisY, axisZ }: SceneColours): SceneAngle {
  // Matches on the handle's name: "ring:1" gets the colour of the Y axis, while a name that isn't
  // listed finds nothing.
  const color = new Map([
    ["ring:0", axisX],
    ["ring:1", axisY],
    ["ring:2", axisZ],
  ]).get(handle.handle);
  // The ring is copied because the scene owns the original; other handles are passed on as the
  // same object.
  return color ? { ...handle, color } : handle;
}
