import type { CameraPose } from "#foundation/camera/camera-pose.ts";
import { gridPlaneForView } from "#foundation/camera/standard-views.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { PLAIN_SCENE, type SceneColours, type SceneInputs } from "#view/scene/scene-inputs.ts";

interface FrameView {
  readonly pose: CameraPose;
  readonly aspect: number;
  readonly viewportHeightPx: number;
  readonly dpr: number;
  readonly colors: SceneColours;
}

/** What the next picture of the document shows. */
export function frameInputs(state: DocumentState, view: FrameView): SceneInputs {
  const { viewState, evaluation } = state;
  return {
    ...PLAIN_SCENE,
    ...viewState,
    ...view,
    bodies: evaluation.bodies,
    sketches: evaluation.sketches,
    gridPlane: gridPlaneForView(viewState.gridPlane, view.pose),
    hiddenBodyIds: state.hiddenBodyIds,
    isolatedBodyIds: state.isolatedBodyIds,
    selection: state.selection,
    hover: state.hover,
  };
}
