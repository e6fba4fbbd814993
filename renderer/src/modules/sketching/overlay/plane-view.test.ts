/*
 * Checks the mapping between a sketch plane and the pixels of a view of 900 by 600, and what
 * builds on it: the camera pose on entering a sketch, the grid lines and the selection by a box.
 * The expected places are worked out by hand or taken from the projection of the 3D view, so that
 * the overlay and the 3D picture can't drift apart unnoticed.
 */
import { describe, expect, it } from "vitest";

import { cross2, dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { frameFromNormal, planePoint, principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";
import { viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import { fitCameraToBounds } from "#foundation/viewing/camera/fit-camera.ts";
import { projectToScreen } from "#foundation/viewing/camera/screen-rays.ts";
import { applyStandardView } from "#foundation/viewing/camera/standard-views.ts";
import { writtenSketch } from "#test/support/sketch/written-sketch.ts";
import { near } from "#test/support/values/near.ts";

import { boxFilterForKey, boxSelectSketch, type SketchBox } from "./box-select.ts";
import { sketchViewPose } from "./enter-camera.ts";
import { sketchGridLines } from "./grid-lines.ts";
import { allToScreen, planeView } from "./plane-view.ts";

const SLANTED = frameFromNormal([1, -2, 3], [5, 20, 10]);
const XZ = principalPlaneFrame("XZ", 4);
const closeTo = (values: readonly number[]) => near(values, 2);
/**
 * With the circle the sketch reaches from 100 to 160 and from 100 to 180: 60 by 80, so its
 * diagonal is 100 and its centre is (130, 140). The tests below rely on these numbers.
 */
const sketch = writtenSketch({
  points: { a: [100, 100], b: [160, 100], c: [130, 150] },
  curves: { line: { kind: "line", a: "a", b: "b" }, circle: { kind: "circle", center: "c", radius: 30 } },
});
/**
 * The outline is 6 wide and 1 high; at height 10 it covers 60 by 10 from the anchor, which puts
 * its centre at (130, 105).
 */
const label = writtenSketch({
  points: { a: [100, 100] },
  curves: {
    text: { kind: "text", anchor: "a", text: "I", font: "inter", outline: "M0 0L6 0L6 1L0 1Z", height: 10, angle: 0 },
  },
});

it.each([0, 45])("a position is drawn where the 3D view shows it, and found there again (lens %d)", (fov) => {
  const pose = { ...DEFAULT_CAMERA, fov };
  const view = planeView(pose, 900, 600, SLANTED);
  const place = projectToScreen(viewProjection(pose, 1.5), planePoint(SLANTED, 31, -17), 900, 600) ?? [0, 0];
  expect(view.toScreen([31, -17])).toEqual(closeTo(place));
  expect(view.toPlane(place)).toEqual(closeTo([31, -17]));
});

// The YZ plane shrinks to a line when seen from the front, so no single position fits a pixel.
// With the slight pitch, a pixel near the top edge looks over the horizon of the ground, while the
// middle one meets the camera's target.
it("finds no position on a plane seen from its edge, or above its horizon", () => {
  const front = applyStandardView("front", { ...DEFAULT_CAMERA, fov: 0 });
  expect(planeView(front, 900, 600, principalPlaneFrame("YZ", 0)).toPlane([450, 200])).toBeNull();
  const ground = planeView({ ...front, fov: 45, pitch: 0.1 }, 900, 600, principalPlaneFrame("XY", 0));
  expect([ground.toPlane([450, 10]), ground.toPlane([450, 300])]).toEqual([null, closeTo([0, 0])]);
});

describe("entering a sketch", () => {
  it.each([
    ["plane", principalPlaneFrame("XY", 0), 0],
    ["plane", XZ, 20],
    ["construction", XZ, 0],
    ["plane", principalPlaneFrame("YZ", 0), 0],
    ["face", SLANTED, 0],
  ] as const)("on a %s shows it whole, undistorted and not mirrored", (kind, frame, fov) => {
    const view = planeView(
      sketchViewPose({ ...DEFAULT_CAMERA, fov }, { plane: { kind }, frame, sketch }),
      900,
      600,
      frame,
    );
    // The middle of the sketch, and the positions 40 mm along u and along v from it.
    const [centre = [0, 0], right = [0, 0], up = [0, 0]] =
      allToScreen(view, [
        [130, 140],
        [170, 140],
        [130, 180],
      ]) ?? [];
    expect(centre).toEqual(closeTo([450, 300]));
    // The diagonal of 100 mm is seen from 220 mm.
    const expected = (40 * 300) / (220 * Math.tan(Math.PI / 8));
    // Half the height, 300 pixels, shows 220 * tan(22.5°) = 91.1 mm, so 40 mm take about 131.7
    // pixels. Equal lengths along both axes mean that nothing is foreshortened.
    expect([dist2(centre, right), dist2(centre, up)]).toEqual(closeTo([expected, expected]));
    // Pixels count downwards, so an unmirrored pair of axes gives a negative cross product here.
    expect(cross2(sub2(right, centre), sub2(up, centre))).toBeLessThan(0);
    // Except on a face, u also has to run straight to the right, not just keep its length.
    expect(kind === "face" || right[0] - 450 > expected - 0.01).toBe(true);
  });

  // The plane lies at y = 4, so the target goes from (7, 8, 9) to (7, 4, 9), and the distance
  // stays as there is nothing to fit.
  it("that is empty only turns the camera and moves its target onto the plane", () => {
    const pose = sketchViewPose(
      { ...DEFAULT_CAMERA, target: [7, 8, 9] },
      { plane: { kind: "plane" }, frame: XZ, sketch: EMPTY_SKETCH },
    );
    expect(pose).toMatchObject({ target: [7, 4, 9], distance: DEFAULT_CAMERA.distance, yaw: -Math.PI / 2 });
  });

  it.each([
    ["keeps a face", EMPTY_SKETCH, [20, 15]],
    ["shows a sketch", sketch, [130, 140]],
    ["shows a text", label, [130, 105]],
  ] as const)("%s between the panels", (_, drawn, [u, v]) => {
    // The panels leave the width from 0.1 to 0.6 free, and its middle is 0.35, or 315 pixels.
    const cover = { left: 0.1, right: 0.4, bottom: 0 };
    const frame = frameFromNormal([0, 0, -1], [0, 0, 0]);
    const block = { min: [...planePoint(frame, u, v)], max: [...planePoint(frame, u, v)] } as const;
    const before = fitCameraToBounds([block], { ...DEFAULT_CAMERA, fov: 0 }, 1.5, cover);
    const pose = sketchViewPose(before, { plane: { kind: "face" }, frame, sketch: drawn }, 1.5, cover);
    expect(planeView(pose, 900, 600, frame).toScreen([u, v])).toEqual(closeTo([0.35 * 900, 300]));
  });
});

it("the grid thins out as the view widens, and leaves the ground to the 3D view", () => {
  const front = applyStandardView("front", { ...DEFAULT_CAMERA, fov: 0, distance: 5000 });
  const lines = sketchGridLines(planeView(front, 900, 600, XZ), XZ, 1);
  expect(
    lines
      .filter(({ major }) => major)
      .map(({ ends: [[u]] }) => u)
      .slice(0, 7),
  ).toEqual([-3000, -2000, -1000, 0, 1000, 2000, 3000]);
  // At this distance the view shows about 6213 by 4142 mm. Lines every 100 mm then run from -3100
  // to 3100, which is 63, and from -2000 to 2000, which is 41.
  expect(lines).toHaveLength(63 + 41);
  const ground = principalPlaneFrame("XY", 0);
  expect(sketchGridLines(planeView({ ...DEFAULT_CAMERA, fov: 0 }, 900, 600, ground), ground, 5)).toEqual([]);
});

// A box drawn to the right takes what it encloses, one drawn to the left also what it touches. So
// the second case adds the line, which reaches on to 160. The last box lies inside the circle
// without meeting its rim, and takes the centre alone.
it.each<[Vec2, Vec2, SketchBox["filter"], readonly string[]]>([
  [[90, 90], [130, 110], "all", ["a"]],
  [[130, 110], [90, 90], "all", ["a", "line"]],
  [[0, 0], [200, 200], "points", ["a", "b", "c"]],
  [[0, 0], [200, 200], "curves", ["line", "circle"]],
  [[140, 160], [120, 140], "all", ["c"]],
])("a box from %j to %j takes of %s %j", (from, to, filter, ids) => {
  expect(boxSelectSketch(sketch, { from, to, filter }, { toScreen: (position) => position })).toEqual(ids);
});

// From "all", Tab goes on to the curves, and with the flag set it steps the other way, to the
// points. A key without a meaning gives undefined.
it("keys choose what a box takes", () => {
  const box: SketchBox = { from: [0, 0], to: [1, 1], filter: "all" };
  const chosen = [
    boxFilterForKey(box, "Tab", true),
    ...["Tab", "p", "x"].map((key) => boxFilterForKey(box, key, false)),
  ];
  expect(chosen).toEqual(["points", "curves", "points", undefined]);
});
