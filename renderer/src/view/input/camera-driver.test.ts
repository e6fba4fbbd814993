/*
 * Drives a CameraDriver with invented times instead of a real clock: an order or a gesture is
 * given, frames are stepped through, and the resulting pose is compared. Because the driver moves
 * on only in its steps, a test must pass the time itself, and must carry on from the moment where
 * its last frames ended. Tests that switch animation off read the pose right after the order.
 */
import { expect, it } from "vitest";

import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { viewHeightAt } from "#foundation/viewing/camera/camera-matrices.ts";
import { DEFAULT_CAMERA, viewDirection, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { STANDARD_VIEWS } from "#foundation/viewing/camera/standard-views.ts";
import { DEFAULT_PREFERENCES } from "#foundation/viewing/preferences/preferences.ts";

import type { CameraOrder, CameraSubject } from "./camera-command.ts";
import { CameraDriver, type CameraWishes } from "./camera-driver.ts";

const box = { min: [0, 0, 0], max: [20, 20, 20] } as const;
const subject: CameraSubject = {
  shown: { bodies: [], sketches: [], datums: [{ featureId: "plane", center: [1, 1, 1], size: 1 }] },
  visibleBodies: [box],
  selection: [],
  aspect: 1.5,
};
const plane: SelectionItem = { kind: "datum", featureId: "plane" };

function drive(changes: Partial<CameraWishes> = {}) {
  const wishes = {
    ...DEFAULT_PREFERENCES,
    sketching: false,
    reducedMotion: false,
    viewportHeightPx: 600,
    ...changes,
  };
  // The driver asks for the wishes anew each time and gets this same object, so a test can change
  // a wish while the camera is under way.
  const driver = new CameraDriver(() => wishes);
  driver.step(0);
  /** Lets the time pass in frames. */
  const pass = (from: number, to: number): void => {
    // Frames of 10 ms stay below the 50 ms that a step counts at most; with longer ones, levelling
    // and gliding would lose time.
    for (let now = from; now <= to; now += 10) driver.step(now);
  };
  return { driver, wishes, pass };
}

it("flies where it is ordered to, and comes to rest there", () => {
  const { driver, pass } = drive();
  driver.obey({ kind: "standardView", view: "top" }, subject, 0);
  pass(0, 100);
  // After 100 of 300 ms the eased progress is 1 - (2/3)^3, about 0.7, so the pitch is between both
  // views.
  expect(driver.pose.pitch).toBeGreaterThan(STANDARD_VIEWS.iso.pitch);
  expect(driver.pose.pitch).toBeLessThan(Math.PI / 2);
  pass(100, 300);
  const { pose } = driver;
  expect(pose).toMatchObject(STANDARD_VIEWS.top);
  pass(310, 400);
  // Compared by identity: at rest a step must keep the same record, not make an equal one.
  expect(driver.pose).toBe(pose);
});

it.each<CameraOrder>([{ kind: "roll", degrees: 90 }, { kind: "fitAll" }])(
  "counts %j from where it is flying to, however soon it is ordered",
  (order) => {
    // The roll flies from 400 to 700. After a pause of 100 the next order interrupts it, after 400
    // it comes when the roll is done. Both must end alike, since an order starts from the
    // destination and not from the pose on the way.
    const poses = [100, 400].map((pause) => {
      const { driver, pass } = drive();
      driver.obey({ kind: "standardView", view: "top" }, subject, 0);
      pass(0, 400);
      driver.obey({ kind: "roll", degrees: 90 }, subject, 400);
      pass(400, 400 + pause);
      driver.obey(order, subject, 400 + pause);
      pass(400 + pause, 1200);
      return driver.pose;
    });
    expect(poses[0]).toEqual(poses[1]);
  },
);

it.each([{ animateCamera: false }, { reducedMotion: true }])("jumps there with %j", (calm) => {
  const { driver } = drive(calm);
  driver.obey({ kind: "direction", direction: [1, 0, 0] }, subject, 0);
  // No step is taken in between: without animation the order itself sets the pose.
  expect(driver.pose).toMatchObject(STANDARD_VIEWS.right);
});

it("stops flying when the user takes the camera", () => {
  const { driver, pass } = drive();
  driver.obey({ kind: "home" }, subject, 0);
  pass(0, 100);
  driver.beginOrbit(null);
  driver.orbit(10, 0);
  const { pose } = driver;
  pass(110, 400);
  expect(driver.pose).toBe(pose);
});

// Looking at a face counts as a standard view, and the driver notes that before it knows whether
// the face exists. For a missing face it must take the note back, or the adaptive projection would
// turn parallel although the camera stayed. The roll is refused from the starting view, while the
// test above has it obeyed from the top.
it.each<[CameraOrder, boolean]>([
  [{ kind: "fitItems", items: [{ kind: "datum", featureId: "gone" }] }, false],
  [{ kind: "fitItems", items: [plane] }, true],
  [{ kind: "lookAtFace", bodyId: "gone", faceKey: "f" }, false],
  [{ kind: "roll", degrees: 90 }, false],
  [{ kind: "fitSelection" }, true],
])("answers to %j whether it can: %s", (order, isPossible) => {
  const { driver, pass } = drive({ projection: "adaptive" });
  expect(driver.obey(order, subject, 0)).toBe(isPossible);
  pass(0, 400);
  // None of these leads to a standard view, which would be seen in parallel.
  expect(driver.pose.fov).toBe(45);
});

const heightShowing = (selection: readonly SelectionItem[]): number => {
  const { driver } = drive({ animateCamera: false });
  driver.obey({ kind: "fitSelection" }, { ...subject, selection }, 0);
  return viewHeightAt(driver.pose, driver.pose.distance);
};

// With nothing selected the frame falls back to the visible bodies, here the cube with sides of
// 20, which needs ten times the height of the small plane.
it("frames what is selected, or else everything", () => {
  expect(heightShowing([]) / heightShowing([plane])).toBeCloseTo(10, 6);
});

it("frames the sketches before there is a body", () => {
  const curve = {
    entityId: "l1",
    kind: "line",
    construction: false,
    points: [
      [50, 0, 0],
      [70, 0, 0],
    ],
  } as const;
  const sketch = { featureId: "s", frame: principalPlaneFrame("XY", 0), curves: [curve], profiles: [] };
  const { driver } = drive({ animateCamera: false });
  driver.obey({ kind: "home" }, { ...subject, visibleBodies: [], shown: { ...subject.shown, sketches: [sketch] } }, 0);
  // The line runs from x 50 to 70, so its middle is at 60.
  expect(driver.pose.target).toEqual([60, 0, 0]);
  expect(driver.pose.distance).toBeLessThan(DEFAULT_CAMERA.distance / 4);
});

it("shows standard views in parallel until the model is turned, without changing its size", () => {
  const { driver, pass } = drive({ projection: "adaptive" });
  driver.obey({ kind: "standardView", view: "front" }, subject, 0);
  pass(0, 300);
  const height = viewHeightAt(DEFAULT_CAMERA, DEFAULT_CAMERA.distance);
  expect(driver.pose.fov).toBe(0);
  // In a parallel view the height is the same at any depth, so 0 serves as well as the distance.
  expect(viewHeightAt(driver.pose, 0)).toBeCloseTo(height, 6);
  // Beginning to orbit is enough to leave the standard view; the steps after it open the lens
  // again.
  driver.beginOrbit(null);
  pass(310, 600);
  expect(driver.pose.fov).toBe(45);
  expect(viewHeightAt(driver.pose, driver.pose.distance)).toBeCloseTo(height, 6);
});

it("comes level smoothly once Z is to point up", () => {
  const { driver, wishes, pass } = drive({ keepZUp: false });
  driver.obey({ kind: "roll", degrees: 60 }, subject, 0);
  pass(0, 300);
  expect(driver.pose.roll).toBeCloseTo(Math.PI / 3, 9);
  wishes.keepZUp = true;
  pass(310, 400);
  // The ten steps from 310 to 400 make 100 ms, the time constant of the levelling, so 1/e of the
  // 60 degrees is left, about 22.
  expect(driver.pose.roll).toBeCloseTo((Math.PI / 3) * Math.exp(-1), 2);
  pass(410, 1500);
  // Exactly 0, though the decay alone would never arrive: below 0.001 radians the driver takes the
  // level pose itself.
  expect(driver.pose.roll).toBe(0);
});

const turnAfterFlick = (vx: number, changes: Partial<CameraWishes> = {}): number => {
  const { driver, pass } = drive(changes);
  driver.glide("orbit", { vx, vy: 0 });
  pass(10, 2000);
  return DEFAULT_CAMERA.yaw - driver.pose.yaw;
};

// A speed of 1 is above the least that starts a glide and 0.2 is below it. A glide that is refused
// never begins, hence the exact zeros.
it("glides on after a flick, unless it was slow or movement isn't wanted", () => {
  expect(turnAfterFlick(1)).toBeCloseTo(0.006 * 170, 1);
  expect([
    turnAfterFlick(0.2),
    turnAfterFlick(1, { reducedMotion: true }),
    turnAfterFlick(1, { touchInertia: false }),
  ]).toEqual([0, 0, 0]);
});

// The saved pose is parallel and the wish is 60 degrees. Direction and visible height must survive
// the change of lens, so the distance has to make up for it.
it("opens a saved view through the lens of today", () => {
  const { driver } = drive({ animateCamera: false, projection: "perspective", fov: 60 });
  const pose: CameraPose = { ...DEFAULT_CAMERA, yaw: 1, fov: 0 };
  driver.obey({ kind: "pose", pose }, subject, 0);
  expect(driver.pose.fov).toBe(60);
  expect(viewDirection(driver.pose)).toEqual(viewDirection(pose));
  expect(viewHeightAt(driver.pose, driver.pose.distance)).toBeCloseTo(viewHeightAt(pose, 0), 9);
});
