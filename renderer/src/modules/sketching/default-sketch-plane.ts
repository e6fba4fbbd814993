import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import { gridPlaneForView } from "#foundation/viewing/camera/standard-views.ts";
import { currentCameraPose } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";

/** Where a new sketch lies when nothing is picked for it: on the grid, as the user sees it. */
export const defaultSketchPlane = (): PrincipalPlane =>
  gridPlaneForView(documentStore.getState().viewState.gridPlane, currentCameraPose());
