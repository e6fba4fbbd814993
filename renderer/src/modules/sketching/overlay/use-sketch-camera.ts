import { useEffect, useRef } from "react";

import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { NO_COVER } from "#foundation/viewing/camera/fit-camera.ts";
import type { ViewportHost } from "#interface/ui-modules/page-overlays.ts";
import { freeRoomOf, viewCoverOf } from "#interface/viewport/labels/panel-obstacles.ts";
import { sendCameraCommand } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import type { SketchSession } from "../session/sketch-session.ts";
import { sketchSessionStore } from "../session/store.ts";

import { isSameFraming, sketchViewPose } from "./enter-camera.ts";
import { faceCorners, keepInSight } from "./face-in-sight.ts";

/** The way is often long, and the user has to see where the plane lies. */
const TURN_MS = 350;

interface Visit {
  readonly before: CameraPose;
  readonly entered: CameraPose;
}

interface SketchedView extends Pick<ViewportHost, "element"> {
  readonly camera: Pick<ViewportHost["camera"], "pose" | "isMoving">;
}

/** Turns the camera onto each sketch that opens, and back unless the user has moved it. */
export function useSketchCamera({ camera, element }: SketchedView): void {
  const request = useSelected(sketchSessionStore, (state) => state.camera);
  const answered = useRef(request);
  const visit = useRef<Visit | null>(null);

  useEffect(
    () =>
      sketchSessionStore.subscribe(({ camera: latest }, previous) => {
        if (latest === previous.camera || latest?.mode !== "exit" || !visit.current) return;
        const { before, entered } = visit.current;
        // A camera that is still on its way in wasn't moved by the user either.
        if (camera.isMoving || isSameFraming(camera.pose, entered)) {
          sendCameraCommand({ kind: "pose", pose: before, duration: TURN_MS });
        }
        visit.current = null;
      }),
    [camera],
  );

  // Only now are the sketch's own panels there, which take room from the view.
  useEffect(() => {
    const { session } = sketchSessionStore.getState();
    if (answered.current === request) return;
    answered.current = request;
    if (request?.mode !== "enter" || !session) return;
    const entered = poseFor(session, camera.pose, element);
    visit.current = { before: visit.current?.before ?? camera.pose, entered };
    sendCameraCommand({ kind: "pose", pose: entered, duration: TURN_MS });
  }, [request, camera, element]);
}

function poseFor(session: SketchSession, pose: CameraPose, view: Element): CameraPose {
  const { evaluation } = documentStore.getState();
  const size = { width: view.clientWidth, height: Math.max(1, view.clientHeight) };
  // Without a body the origin stays in the middle of the whole view.
  const cover = evaluation.bodies.length > 0 ? viewCoverOf(view) : NO_COVER;
  const entered = sketchViewPose(pose, session, size.width / size.height, cover);
  if (session.sketch.entities.length > 0) return entered;
  return keepInSight(faceCorners(session, evaluation), { before: pose, after: entered, size, room: freeRoomOf(view) });
}
