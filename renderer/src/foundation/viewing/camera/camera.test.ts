/*
 * Checks the geometry that the camera rests on: the eye and picture axes of a pose, the way from
 * the world to pixels and back along rays, and the choice and animation of the field of view. The
 * central test runs over random poses and compares projection and rays with positions worked out
 * from the picture axes alone, so the two directions can't merely agree with each other. The
 * others pin down single views and the edge cases where no result exists.
 */
import fc from "fast-check";
import { expect, it } from "vitest";

import { invertMatrix4, mat4Multiply } from "#foundation/basics/math/matrix4.ts";
import { closestLineParameter, vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { near } from "#test/support/values/near.ts";

import { viewHeightAt, viewProjection, worldPerPixel } from "./camera-matrices.ts";
import { cameraBasis, cameraEye, DEFAULT_CAMERA, shadingEyePoint, type CameraPose } from "./camera-pose.ts";
import { effectiveFov, fovTransition } from "./field-of-view.ts";
import { intersectRayPlane, projectToScreen, screenRay } from "./screen-rays.ts";

const WIDTH = 800;
const HEIGHT = 600;
const close = (values: readonly number[], digits = 9): readonly unknown[] => near(values, digits);

/** Any view, in perspective or parallel. */
const poses: fc.Arbitrary<CameraPose> = fc.record({
  target: fc.tuple(fc.integer({ min: -90, max: 90 }), fc.integer({ min: -90, max: 90 }), fc.constant(7)),
  distance: fc.integer({ min: 100, max: 900 }),
  yaw: fc.double({ min: -4, max: 4, noNaN: true }),
  pitch: fc.double({ min: -1.5, max: 1.5, noNaN: true }),
  roll: fc.double({ min: -3, max: 3, noNaN: true }),
  fov: fc.constantFrom(0, 10, 45, 90),
});

/**
 * Shares of the view's height, measured from its middle. At most 0.4 means 240 pixels, which stays
 * within the 300 to the upper and lower border.
 */
const fractions = fc.double({ min: -0.4, max: 0.4, noNaN: true });

it("looks from the front right at the start", () => {
  const [angle, side] = [Math.PI / 5, Math.SQRT1_2];
  const eye: Vec3 = [300 * Math.cos(angle) * side, -300 * Math.cos(angle) * side, 300 * Math.sin(angle)];
  expect(cameraEye(DEFAULT_CAMERA)).toEqual(close(eye));
  // The target is the origin, so standing 1000 times further away simply scales the eye by 1000.
  expect(shadingEyePoint({ ...DEFAULT_CAMERA, fov: 0 })).toEqual(close(vecScale(eye, 1000), 6));
});

// With a roll of a quarter turn, the picture's up becomes the old right, +X, and its right becomes
// the old down, −Z.
it.each<[string, Partial<CameraPose>, right: Vec3, up: Vec3]>([
  ["front", { yaw: -Math.PI / 2, pitch: 0 }, [1, 0, 0], [0, 0, 1]],
  ["top", { yaw: -Math.PI / 2, pitch: Math.PI / 2 }, [1, 0, 0], [0, 1, 0]],
  ["front, turned anticlockwise", { yaw: -Math.PI / 2, pitch: 0, roll: Math.PI / 2 }, [0, 0, -1], [1, 0, 0]],
])("shows the %s view upright", (_view, angles, right, up) => {
  const basis = cameraBasis({ ...DEFAULT_CAMERA, ...angles });
  expect([basis.right, basis.up]).toEqual([close(right), close(up)]);
});

it("shows points where the rays through their pixels meet them", () => {
  fc.assert(
    fc.property(poses, fractions, fractions, (pose, toRight, toTop) => {
      const { right, up, back } = cameraBasis(pose);
      // As far from the target as the fractions of the view's height say.
      const height = viewHeightAt(pose, pose.distance);
      // The shift runs at right angles to the line of sight, so the point keeps the target's depth
      // and one height fits both perspective and parallel views.
      const shift = vecAdd(vecScale(right, toRight * height), vecScale(up, toTop * height));
      const point = vecAdd(pose.target, shift);
      const matrix = viewProjection(pose, WIDTH / HEIGHT);

      // Both offsets scale with the height because pixels are square, and y grows downwards.
      // Shares of 0.25 and 0.25 give x = 400 + 150 and y = 300 − 150. The third number only fills
      // up the vector.
      const pixel: Vec3 = [WIDTH / 2 + toRight * HEIGHT, HEIGHT / 2 - toTop * HEIGHT, 0];
      const shown = projectToScreen(matrix, point, WIDTH, HEIGHT);
      expect(shown).toEqual(close(pixel.slice(0, 2), 1));

      const ray = screenRay(matrix, pixel[0], pixel[1], WIDTH, HEIGHT);
      // A pixel alone has no depth; the plane through the target that faces the eye supplies it,
      // since the point was placed on that plane.
      const met = ray && intersectRayPlane(ray.origin, ray.direction, pose.target, back);
      const pixelSize = height / HEIGHT;
      // Without a ray or a meeting this is undefined, which fails as well. The tolerance is a
      // fifth of a pixel in world units, so it grows with the view.
      expect(met?.every((value, axis) => Math.abs(value - (point[axis] ?? 0)) < pixelSize / 5)).toBe(true);
    }),
    { seed: 1 },
  );
});

it("measures a parallel view as a 45° perspective at its target", () => {
  const parallel = { ...DEFAULT_CAMERA, fov: 0 };
  // The depth of 1 has no effect in a parallel view: its own distance of 300 counts, which gives
  // about 248.5 for both.
  expect(viewHeightAt(parallel, 1)).toBeCloseTo(viewHeightAt(DEFAULT_CAMERA, 300), 9);
  // A viewport without height counts as one pixel high, which avoids dividing by 0.
  expect(worldPerPixel(DEFAULT_CAMERA, 300, 0)).toBe(viewHeightAt(DEFAULT_CAMERA, 300));
  expect(viewHeightAt(DEFAULT_CAMERA, -5)).toBe(0);
});

it("shows nothing that lies behind the eye", () => {
  // The target is the origin, so 1.1 times the eye's position is 30 behind the eye on the line of
  // sight.
  const behind = vecScale(cameraEye(DEFAULT_CAMERA), 1.1);
  expect(projectToScreen(viewProjection(DEFAULT_CAMERA, 1), behind, WIDTH, HEIGHT)).toBeNull();
});

it("finds no meeting that isn't there", () => {
  // The first ray runs parallel to the plane, and the second starts above it and runs away from
  // it.
  expect(intersectRayPlane([0, 0, 1], [1, 0, 0], [0, 0, 0], [0, 0, 1])).toBeNull();
  expect(intersectRayPlane([0, 0, 1], [0, 0, 1], [0, 0, 0], [0, 0, 1])).toBeNull();
  // Parallel lines have no single closest point, so the parameter falls back to 0. In the next
  // case it counts in lengths of the direction: 3 × 2 reaches x = 6.
  expect(closestLineParameter([0, 0, 0], [1, 0, 0], [5, 5, 5], [2, 0, 0])).toBe(0);
  expect(closestLineParameter([0, 0, 0], [2, 0, 0], [6, 5, 1], [0, 1, 0])).toBe(3);
});

it("undoes a matrix, unless it flattens space", () => {
  const matrix = viewProjection({ ...DEFAULT_CAMERA, fov: 0, roll: 1 }, 1.5);
  const identity = [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1];
  expect([...mat4Multiply(matrix, invertMatrix4(matrix) ?? [])]).toEqual(close(identity, 5));
  // Zeroing every fourth entry from the second on makes the determinant 0, so there is no inverse.
  // A ray needs that inverse too, hence none for a matrix of zeros.
  expect(invertMatrix4(matrix.map((value, at) => (at % 4 === 1 ? 0 : value)))).toBeNull();
  expect(screenRay(new Float32Array(16), 1, 1, WIDTH, HEIGHT)).toBeNull();
});

// Only the adaptive mode heeds the situation: either flag alone is enough to make it parallel.
it.each([
  ["orthographic", { sketching: false, standardView: false }, 0],
  ["perspective", { sketching: true, standardView: true }, 60],
  ["adaptive", { sketching: false, standardView: false }, 60],
  ["adaptive", { sketching: true, standardView: false }, 0],
  ["adaptive", { sketching: false, standardView: true }, 0],
] as const)("looks %s with %j at %i°", (mode, situation, fov) => {
  expect(effectiveFov(mode, 60, situation)).toBe(fov);
});

it("goes to a parallel view through ever narrower angles", () => {
  const transition = { fromFov: 45, toFov: 0, start: 1000, duration: 200 };
  // The time before the start counts as the start. At 1050 a quarter of the time has passed but
  // 58% of the change is done, which leaves about 19.8°.
  const angles = [900, 1000, 1050, 1100, 1199].map((now) => fovTransition(transition, now).fov);
  expect(angles[0]).toBeCloseTo(45, 9);
  expect(angles).toEqual(angles.toSorted((a, b) => b - a));
  // Just before the end the angle rests on its floor of 2°; the step to 0 comes only when the
  // transition is done.
  expect(angles.at(-1)).toBeCloseTo(2, 9);
  expect(fovTransition(transition, 1200)).toEqual({ fov: 0, done: true });
  expect(fovTransition({ ...transition, duration: 0 }, 1000)).toEqual({ fov: 0, done: true });
});
