import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { sendCameraCommand } from "#store/camera-channel.ts";
import type { CameraDriver } from "#view/input/camera-driver.ts";

import { sketchSessionStore } from "../session/store.ts";

import { isSameFraming, sketchViewPose } from "./enter-camera.ts";

/** Turns the camera onto each sketch that opens, and back unless the user has moved it. Answers the function that ends this. */
export function followSketchCamera(camera: Pick<CameraDriver, "pose" | "isMoving">): () => void {
  let visit: { readonly before: CameraPose; readonly entered: CameraPose } | null = null;
  return sketchSessionStore.subscribe(({ session, camera: request }, previous) => {
    if (!request || request.nonce === previous.camera?.nonce) return;
    if (request.mode === "enter" && session) {
      visit = { before: visit?.before ?? camera.pose, entered: sketchViewPose(camera.pose, session) };
      sendCameraCommand({ kind: "pose", pose: visit.entered });
    } else if (visit) {
      // A camera that is still on its way in wasn't moved by the user either.
      if (camera.isMoving || isSameFraming(camera.pose, visit.entered)) {
        sendCameraCommand({ kind: "pose", pose: visit.before });
      }
      visit = null;
    }
  });
}
