/*
 * Times the composing of a large scene in three cases: a turning camera, a changing hover and a
 * new list of bodies. One composer serves them all in this order, and the results are reported
 * against a yardstick.
 */
import { expect, it } from "vitest";

import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import { measure } from "#test/support/bench/measure.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";
import { testColours } from "#test/support/view/scene-colours.ts";
import { prepareMeshHere } from "#view/mesh/mesh-prep.ts";

import { sceneComposer } from "./build-scene.ts";
import { PLAIN_SCENE, type SceneInputs } from "./scene-inputs.ts";

/**
 * Each body needs more than 9,500 triangles for 200 of them to pass the 1.9 million expected
 * below.
 */
const SIZE = { radius: 8, height: 20, sides: 50, rows: 99 };

it("composes a frame of 200 bodies with 2 million triangles", () => {
  const bodies = Array.from({ length: 200 }, (_, index) =>
    cylinderBody(`body ${index}`, [20 * (index % 20), 20 * Math.floor(index / 20), 0], SIZE),
  );
  // Preparing the meshes beforehand keeps that work out of the timings.
  for (const body of bodies) prepareMeshHere(body);
  const triangles = bodies.reduce((sum, { mesh }) => sum + mesh.indices.length / 3, 0);
  const inputs: SceneInputs = {
    ...PLAIN_SCENE,
    pose: { ...DEFAULT_CAMERA, target: [200, 100, 0], distance: 600 },
    aspect: 1.6,
    viewportHeightPx: 900,
    colors: testColours,
    bodies,
  };
  const compose = sceneComposer();
  let turn = 0;
  const orbit = measure(() => {
    turn += 0.01;
    return compose({ ...inputs, pose: { ...inputs.pose, yaw: turn } });
  }, 101);
  const hover = measure(() => {
    turn += 1;
    // The orbit leaves a fraction in the counter, which is cut off here: 2.01 gives body 2.
    const { id: bodyId } = bodies[(turn % 200) | 0] ?? { id: "" };
    return compose({ ...inputs, hover: { kind: "face", bodyId, faceKey: "wall" } });
  }, 101);
  // The array is new but holds the same body objects.
  const edit = measure(() => compose({ ...inputs, bodies: [...bodies] }), 31);
  expect(triangles).toBeGreaterThan(1.9e6);
  reportAgainstYardstick("200 bodies: a frame while the camera moves", orbit.median, 4);
  reportAgainstYardstick("200 bodies: a frame for a hover", hover.median, 4);
  reportAgainstYardstick("200 bodies: a frame after an edit", edit.best, 4);
});
