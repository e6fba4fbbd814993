import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { NO_COVER } from "#foundation/viewing/camera/fit-camera.ts";
import { viewCoverOf } from "#interface/viewport/panel-obstacles.ts";
import { sendCameraCommand } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { CameraDriver } from "#view/input/camera-driver.ts";

import { sketchSessionStore } from "../session/store.ts";

import { isSameFraming, sketchViewPose } from "./enter-camera.ts";

/** The way is often long, and the user has to see where the plane lies. */
const TURN_MS = 350;

/** Turns the camera onto each sketch that opens, and back unless the user has moved it. Answers the function that ends this. */
export function followSketchCamera(camera: Pick<CameraDriver, "pose" | "isMoving">, view: Element): () => void {
  let visit: { readonly before: CameraPose; readonly entered: CameraPose } | null = null;
  return sketchSessionStore.subscribe(({ session, camera: request }, previous) => {
    if (!request || request.nonce === previous.camera?.nonce) return;
    if (request.mode === "enter" && session) {
      // Without a body the origin stays in the middle of the whole view.
      const cover = documentStore.getState().evaluation.bodies.length > 0 ? viewCoverOf(view) : NO_COVER;
      const entered = sketchViewPose(camera.pose, session, view.clientWidth / Math.max(1, view.clientHeight), cover);
      visit = { before: visit?.before ?? camera.pose, entered };
      sendCameraCommand({ kind: "pose", pose: visit.entered, duration: TURN_MS });
    } else if (visit) {
      // A camera that is still on its way in wasn't moved by the user either.
      if (camera.isMoving || isSameFraming(camera.pose, visit.entered)) {
        sendCameraCommand({ kind: "pose", pose: visit.before, duration: TURN_MS });
      }
      visit = null;
    }
  });
}
