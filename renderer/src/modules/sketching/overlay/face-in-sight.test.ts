/*
 * Opens an empty sketch on the top face of a plate and follows the camera from sketchViewPose
 * through keepInSight. From a view of the whole plate, the face must end up within the room
 * between the panels; from a close view, the turned pose must stay as it was.
 */
import { expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { planeFrameOf } from "#foundation/model/references/resolve-plane.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import { fitCameraToBounds } from "#foundation/viewing/camera/fit-camera.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { planeOfFace } from "../session/open.ts";

import { sketchViewPose } from "./enter-camera.ts";
import { faceCorners, keepInSight } from "./face-in-sight.ts";
import { allToScreen, planeView } from "./plane-view.ts";

it("shows a wide face beside the panels when a sketch opens on it, unless the user has zoomed in", () => {
  const plate = boxBody("plate", [0, 0, 0], [160, 60, 10]);
  const evaluation = { ...EMPTY_EVALUATION, bodies: [plate] };
  const plane = planeOfFace(evaluation, { bodyId: "plate", faceKey: "+z" });
  const frame = plane && planeFrameOf(plane, evaluation);
  if (!plane || !frame) throw new Error("The face is no plane");
  const size = { width: 1000, height: 600 };
  const room = { left: 200, right: 700, top: 150, bottom: 550 };
  const open = (before: CameraPose) => {
    // No cover is passed, so this pose ignores the panels and the move into the room is left to
    // keepInSight.
    const after = sketchViewPose(before, { plane, frame, sketch: EMPTY_SKETCH });
    const pose = keepInSight(faceCorners({ plane, frame }, evaluation), { before, after, size, room });
    const corners = allToScreen(planeView(pose, size.width, size.height, frame), [
      [0, 0],
      [160, 60],
    ]);
    return { after, pose, corners: corners?.flat() };
  };

  const whole = fitCameraToBounds([plate], DEFAULT_CAMERA, size.width / size.height);
  // Without a projection the corners default to 0, and the first expectation fails.
  const { corners: [left = 0, bottom = 0, right = 0, top = 0] = [] } = open(whole);
  expect(left).toBeGreaterThan(199.9);
  expect(right).toBeLessThan(700.1);
  // A face shrunk to a speck would also pass the bounds; it has to fill most of the room's 500
  // pixels.
  expect(right - left).toBeGreaterThan(450);
  expect(top).toBeGreaterThan(149.9);
  expect(bottom).toBeLessThan(550.1);

  // At a quarter of the distance, the face no longer fits in the view before the turn.
  const { pose, after } = open({ ...whole, distance: whole.distance / 4 });
  expect(pose).toBe(after);
});
