/*
 * Runs drags through grabAngle in a simulated 600 by 600 view. Points of the model are projected
 * to pixels, the handle is grabbed at one of them, and later pixels are turned back into rays, so
 * an expected angle can be stated in the model's own measures. The view decides the path taken:
 * from the top the ring is followed round, from the front it is treated as a line on the screen.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import { DEFAULT_CAMERA, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { projectToScreen, screenRay } from "#foundation/viewing/camera/screen-rays.ts";
import { applyStandardView, type StandardView } from "#foundation/viewing/camera/standard-views.ts";
import { near } from "#test/support/values/near.ts";
import { arcPoint } from "#view/handles/arc-point.ts";
import type { AngleHandle } from "#view/handles/tool-view.ts";

import { grabAngle } from "./angle-drag.ts";

const ring: AngleHandle = {
  handle: "ring",
  center: [0, 0, 0],
  axis: [0, 0, 1],
  ref: [1, 0, 0],
  radius: 50,
  value: 30,
  ring: true,
  color: null,
};

/**
 * The field of view is 0, a parallel projection, so a millimetre has the same length in pixels at
 * every depth.
 */
function seenFrom(view: StandardView) {
  const pose: CameraPose = { ...applyStandardView(view, DEFAULT_CAMERA), fov: 0 };
  const matrix = viewProjection(pose, 1);
  const project = (point: Vec3): Vec2 => projectToScreen(matrix, point, 600, 600) ?? [0, 0];
  const rayAt = ([x, y]: Vec2) => {
    const ray = screenRay(matrix, x, y, 600, 600);
    if (!ray) throw new Error("Every place in the view has a ray.");
    return ray;
  };
  const grab = (handle: AngleHandle, place: Vec2) => {
    const angleAt = grabAngle(handle, rayAt(place), place, project);
    // A refused grab and an angle that can't be told both become NaN, which is close to no number.
    return (to: Vec2): number => angleAt?.(rayAt(to), to) ?? Number.NaN;
  };
  return { project, grab };
}

// Grabbed at 100 degrees while the value is 30, the ring stays 70 behind the pointer: 190 gives
// 120, and 550 gives 480. The places are 90 degrees apart because a step of more than half a turn
// would be taken for a shorter one backwards.
it("follows the pointer round a ring, and counts whole turns", () => {
  const { project, grab } = seenFrom("top");
  const angleAt = grab(ring, project(arcPoint(ring, 100)));
  const angles = [190, 280, 370, 460, 550].map((degrees) => angleAt(project(arcPoint(ring, degrees))));
  expect(angles).toEqual(near([120, 210, 300, 390, 480], 3));
});

// The line of sight lies in the ring's plane. A travel of one radius, 50 mm, is one radian, so 30
// becomes about 87.3; the 40 pixels down are across the direction of movement and don't count.
it("turns a ring that is seen as a line like a wheel", () => {
  const { project, grab } = seenFrom("front");
  const [x, y] = project([0, -50, 0]);
  const pxPerMm = project([1, 0, 0])[0] - project([0, 0, 0])[0];
  // The part that faces the viewer goes to the right as the angle grows.
  expect(grab(ring, [x, y])([x + 50 * pxPerMm, y + 40])).toBeCloseTo(30 + 180 / Math.PI, 3);
});

// A travel as long as the lever, 20 mm, gives atan(1), or 45 degrees. At 2000 mm the other way it
// is atan(-100), about -89.4, so the lever never reaches -90.
it("leans a lever towards the pointer", () => {
  const { project, grab } = seenFrom("top");
  const lever: AngleHandle = { ...ring, value: 0, drag: "lever", lever: 20 };
  const angleAt = grab(lever, project([20, 0, 0]));
  expect(angleAt(project([20, 20, 0]))).toBeCloseTo(45, 3);
  expect(angleAt(project([20, -2000, 0]))).toBeGreaterThan(-90);
});
