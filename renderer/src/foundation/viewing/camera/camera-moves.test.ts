/*
 * Drives the camera moves, fits, levelling, interpolation, clip planes and standard views with
 * plain poses, and judges most of them by where points land in a picture of 800 by 600 pixels. A
 * pose is projected through its view and projection matrices, so a wrong sign or scale in a move
 * shows up as a shift in pixels. Tests that run over the lenses cover a parallel view, the usual
 * perspective and a wide one. No pose is changed in place, which lets the tests share the default
 * camera and the top view.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxCorners } from "#foundation/model/evaluation/visible-bounds.ts";

import { cameraClipRange, viewDepth, viewHeightAt, viewProjection } from "./camera-matrices.ts";
import {
  changeProjectionKeepingFraming,
  orbitAboutPivot,
  panCamera,
  setFieldOfView,
  zoomAtPointer,
  zoomCamera,
} from "./camera-moves.ts";
import { cameraEye, DEFAULT_CAMERA, MAX_PITCH, viewDirection, type CameraPose } from "./camera-pose.ts";
import { fitCameraToBounds, keepInRoom, type ViewCover } from "./fit-camera.ts";
import { interpolateCameraPose } from "./interpolate-camera.ts";
import { isCameraLevel, levelCamera, rollCamera, rollPlanView } from "./level-camera.ts";
import { projectToScreen, screenRay } from "./screen-rays.ts";
import { applyStandardView, gridPlaneForView, viewAlongDirection } from "./standard-views.ts";

const [WIDTH, HEIGHT] = [800, 600];
const close = (values: readonly number[], digits = 9): readonly unknown[] =>
  values.map((value) => expect.closeTo(value, digits));
/**
 * A point that can't be projected gives an empty list, so comparing it with two coordinates fails
 * instead of passing by chance.
 */
const onScreen = (pose: CameraPose, point: Vec3) =>
  projectToScreen(viewProjection(pose, WIDTH / HEIGHT), point, WIDTH, HEIGHT) ?? [];

const top = applyStandardView("top", DEFAULT_CAMERA);
const lenses = [{ fov: 0 }, { fov: 45 }, { fov: 80 }];

it.each(lenses)("keeps what the pointer holds in its place in a view of $fov°", ({ fov }) => {
  const pose: CameraPose = { ...DEFAULT_CAMERA, fov, roll: 0.3 };
  const point: Vec3 = [20, -10, 30];
  const [x = 0, y = 0] = onScreen(pose, point);
  const depth = viewDepth(pose, point);

  // The pivot keeps its offsets along the picture's right, up and back axes while those axes turn,
  // so its pixel and its depth stay the same.
  const turned = orbitAboutPivot(pose, 40, -25, point);
  expect(onScreen(turned, point)).toEqual(close([x, y], 2));
  expect(turned.distance).toBe(pose.distance);

  // The point's own depth sets how far a pixel reaches in the world. With the target's depth
  // instead, a point nearer or further away would slip from under the pointer in perspective.
  const moved = panCamera(pose, 40, -25, HEIGHT, depth);
  expect(onScreen(moved, point)).toEqual(close([x + 40, y - 25], 2));

  const ray = screenRay(viewProjection(pose, WIDTH / HEIGHT), x, y, WIDTH, HEIGHT);
  if (!ray) throw new Error("A point in the view has a ray.");
  // A parallel view ignores the depth given and takes the target's. The point still stays put, as
  // everything on the ray shares one pixel there.
  expect(onScreen(zoomAtPointer(pose, 0.5, ray, depth), point)).toEqual(close([x, y], 1));
});

it("never tilts over the top, and never comes closer than a millimetre", () => {
  // 900 pixels at 0.006 radians each ask for 5.4 radians, far past the limit. That limit is just
  // short of the vertical, so even the top view is pulled back a little.
  expect(orbitAboutPivot(top, 0, 900, null).pitch).toBe(MAX_PITCH);
  // 300 × 1e-6 is clamped to a distance of 1. The target moves by the share that was really
  // covered, 1 − 1/300, and so reaches 299 instead of the point at 300.
  const near = zoomCamera(DEFAULT_CAMERA, 1e-6, [300, 0, 0]);
  expect([near.distance, near.target[0]]).toEqual(close([1, 299]));
});

it("keeps the target as large as it is through every lens", () => {
  const height = viewHeightAt(DEFAULT_CAMERA, DEFAULT_CAMERA.distance);
  // Each pair holds the angle asked for and the one that results: 5 and 120 are clamped to 10 and
  // 90, and anything below 0 becomes a parallel view.
  for (const [asked, fov] of [
    [5, 10],
    [120, 90],
    [-1, 0],
  ] as const) {
    const pose = setFieldOfView(DEFAULT_CAMERA, asked);
    expect([pose.fov, viewHeightAt(pose, pose.distance)]).toEqual(close([fov, height]));
  }
  const point: Vec3 = [50, 0, 20];
  const before = { ...DEFAULT_CAMERA, fov: 60 };
  // The target slides along the line of sight to the point's depth, so the new distance is also
  // the depth of the point. A parallel view has the same height at every depth, hence the 0 in the
  // next check.
  const parallel = changeProjectionKeepingFraming(before, 0, point);
  expect(viewHeightAt(parallel, 0)).toBeCloseTo(viewHeightAt(before, viewDepth(before, point)), 9);
  expect(viewDepth(parallel, point)).toBeCloseTo(parallel.distance, 9);
});

// The values are compared exactly: half a turn either way must give +π, never −π, and a whole turn
// must leave no rounding error behind.
it("rolls by whole turns back to exactly level", () => {
  const rolls = [180, -180, 360].map((degrees) => rollCamera(DEFAULT_CAMERA, degrees).roll);
  expect(rolls).toEqual([Math.PI, Math.PI, 0]);
});

// A pitch of 2 lies past the vertical, so the picture is upside down. The same direction is also
// reached with a yaw of π and a pitch of π − 2, about 1.14. The last case looks straight down,
// where yaw and roll turn the picture about the same axis.
it.each<Partial<CameraPose>>([{ pitch: 2, yaw: 0 }, { roll: 0.5 }, { pitch: Math.PI / 2, yaw: 1, roll: 0.7 }])(
  "levels %j without looking another way",
  (angles) => {
    const pose = { ...DEFAULT_CAMERA, ...angles };
    const level = levelCamera(pose);
    expect(isCameraLevel(level)).toBe(true);
    expect(viewDirection(level)).toEqual(close(viewDirection(pose)));
  },
);

it("turns only plan views while the horizon stays level", () => {
  const turned = rollPlanView(top, 90);
  // The quarter turn goes into the yaw and the roll stays 0. Seen from straight above, a yaw of −π
  // puts +X at the top of the picture.
  expect([turned?.yaw, turned?.pitch, turned?.roll]).toEqual([-Math.PI, Math.PI / 2, 0]);
  expect(rollPlanView(DEFAULT_CAMERA, 90)).toBeNull();
});

it("turns the shorter way, and meets a parallel view through narrow lenses", () => {
  const from = { ...DEFAULT_CAMERA, yaw: 3 };
  const to = { ...DEFAULT_CAMERA, yaw: -3, fov: 0, distance: 100 };
  // From 3 to −3 the short way is 2π − 6, about 0.28, across π. The height shown is the geometric
  // mean of both ends, as for a distance of √(300 × 100), about 173.
  const half = interpolateCameraPose(from, to, 0.5);
  expect(half.yaw).toBeCloseTo(Math.PI, 9);
  expect(viewHeightAt(half, half.distance)).toBeCloseTo(Math.sqrt(300 * 100) * 2 * Math.tan(Math.PI / 8), 9);
  expect(half.fov).toBeLessThan(45);
  expect(interpolateCameraPose(from, to, 1)).toBe(to);
});

// The fit fills 0.85 of the way from the middle to the border, so the outermost corner lies at
// 0.425 of the width or height.
it.each(lenses)("shows all of the model, and little beside it, in a view of $fov°", ({ fov }) => {
  const box = { min: [100, 0, 0], max: [300, 20, 50] } as const;
  const pose = fitCameraToBounds([box], { ...DEFAULT_CAMERA, fov }, WIDTH / HEIGHT);
  const corners = boxCorners(box).map((corner) => onScreen(pose, corner));
  const outermost = Math.max(
    ...corners.map(([x = 0, y = 0]) => Math.max(Math.abs(x / WIDTH - 0.5), Math.abs(y / HEIGHT - 0.5))),
  );
  expect(outermost).toBeGreaterThan(0.35);
  expect(outermost).toBeLessThan(0.45);
  expect(fitCameraToBounds([], { ...pose, fov }, 1)).toMatchObject({ target: [0, 0, 0] });
});

it.each(lenses)("fits the model into the room beside a panel or above a player, in a view of $fov°", ({ fov }) => {
  const box = { min: [100, 0, 0], max: [300, 20, 50] } as const;
  const cornersWith = (cover: ViewCover) => {
    const pose = fitCameraToBounds([box], { ...DEFAULT_CAMERA, fov }, WIDTH / HEIGHT, cover);
    return boxCorners(box).map((corner) => onScreen(pose, corner));
  };
  // Panels over 0.1 and 0.4 of the width leave 0.1 to 0.6 free: its middle is 0.35 and its half
  // 0.25. Below, the free 0.3 at the top has its middle at 0.15.
  const beside = cornersWith({ left: 0.1, right: 0.4, bottom: 0 }).map(([x = 0]) => Math.abs(x / WIDTH - 0.35));
  expect(Math.max(...beside)).toBeCloseTo(0.85 * 0.25, 3);
  const above = cornersWith({ left: 0, right: 0, bottom: 0.7 }).map(([, y = 0]) => Math.abs(y / HEIGHT - 0.15));
  expect(Math.max(...above)).toBeCloseTo(0.85 * 0.15, 3);
});

it.each(lenses)("keeps the model between the panels while it is seen from another side, with $fov°", ({ fov }) => {
  const box = { min: [100, 0, 0], max: [300, 20, 50] } as const;
  const cover = { left: 0.1, right: 0.4, bottom: 0.2 };
  const pose = fitCameraToBounds([box], { ...DEFAULT_CAMERA, fov }, WIDTH / HEIGHT, cover);
  const back = keepInRoom(pose, applyStandardView("back", pose), WIDTH / HEIGHT, cover);
  // The middle of the box must land in the middle of the room: 0.35 across, and 0.4 down, as the
  // lower 0.2 is hidden.
  const [x = 0, y = 0] = onScreen(back, [200, 10, 25]);
  expect([x / WIDTH, y / HEIGHT]).toEqual([expect.closeTo(0.35, 3), expect.closeTo(0.4, 3)]);
});

it("clips close to the model, but never at or behind the eye", () => {
  const box = { min: [-10, -10, -10], max: [10, 10, 10] } as const;
  const front = { ...applyStandardView("front", DEFAULT_CAMERA), distance: 100 };
  // The box spans depths 90 to 110. A margin of 2% gives 89.6 and 110.4, and the far plane is then
  // taken 1% further, to 111.504.
  expect(cameraClipRange(front, box, null)).toEqual({ near: expect.closeTo(89.6), far: expect.closeTo(111.504) });
  // The eye is inside the box here, whose nearest corner has a depth of −5, so a floor tied to the
  // distance takes over.
  expect(cameraClipRange({ ...front, distance: 5 }, box, null).near).toBeGreaterThan(0);
  // A parallel view may clip behind the eye: the grid reaches back to 5 − 200 = −195, and the
  // margin goes beyond that.
  expect(cameraClipRange({ ...front, fov: 0, distance: 5 }, box, 200).near).toBeLessThan(-195);
  expect(cameraClipRange(front, null, null)).toEqual({ near: 0.2, far: 5000 });
});

// The direction points from the target to where the eye stands, and its length doesn't matter.
it.each<[Vec3, "top" | "bottom" | "front" | "left"]>([
  [[0, 0, 5], "top"],
  [[0, 0, -1], "bottom"],
  [[0, -2, 0], "front"],
  [[-1, 0, 0], "left"],
])("looks from %j as in the %s view", (direction, view) => {
  expect(viewAlongDirection(direction, DEFAULT_CAMERA)).toEqual(applyStandardView(view, DEFAULT_CAMERA));
});

it("puts the grid where it can be seen", () => {
  const front = applyStandardView("front", DEFAULT_CAMERA);
  // From the front the XY plane is seen edge on, so the grid moves to XZ; a tilt of 0.035, about
  // 2°, is enough to keep it.
  expect(gridPlaneForView("XY", front)).toBe("XZ");
  expect(gridPlaneForView("XY", { ...front, pitch: 0.035 })).toBe("XY");
  expect(gridPlaneForView("YZ", null)).toBe("YZ");
  expect(cameraEye(front)[1]).toBeLessThan(0);
});
