/*
 * Checks the cube's geometry without drawing it: the name and direction of its cells, the faces
 * that show in a view, and the matrix of a face seen straight on. Poses come from
 * `applyStandardView`, so the two modules have to agree on the axes.
 */
import { expect, it } from "vitest";

import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import { applyStandardView, type StandardView } from "#foundation/viewing/camera/standard-views.ts";
import { near } from "#test/support/values/near.ts";

import { cellDirection, cellLabel, CUBE_FACES, isFacingCube, placeFaces, type CubeFace } from "./cube-faces.ts";

const faceNamed = (name: CubeFace["name"]): CubeFace => {
  const face = CUBE_FACES.find((candidate) => candidate.name === name);
  if (!face) throw new Error(`The cube has no ${name}.`);
  return face;
};

// The direction is written unnormalised, as the face's normal plus its right and up times column
// and row. For the front cell 1, 1 that is (0, −1, 0) + (1, 0, 0) + (0, 0, 1) = (1, −1, 1), and
// the test divides by its length.
it.each<[CubeFace["name"], number, number, string, readonly number[]]>([
  ["front", 0, 0, "Front view", [0, -1, 0]],
  ["front", 1, 1, "Front Top Right corner view", [1, -1, 1]],
  ["front", 0, -1, "Front Bottom edge view", [0, -1, -1]],
  ["top", -1, 1, "Top Back Left corner view", [-1, 1, 1]],
  ["right", 1, 0, "Right Back edge view", [1, 1, 0]],
])("names cell %s %i %i after the view that it leads to", (name, column, row, label, direction) => {
  const face = faceNamed(name);
  expect(cellLabel(face, { column, row })).toBe(label);
  const length = Math.hypot(...direction);
  expect(cellDirection(face, { column, row })).toEqual(direction.map((part) => expect.closeTo(part / length, 12)));
});

// The names stand in the order of `CUBE_FACES`, which `placeFaces` keeps.
it.each<[StandardView, readonly string[]]>([
  ["front", ["front"]],
  ["top", ["top"]],
  ["iso", ["front", "right", "top"]],
])("shows the faces that one sees in the %s view", (view, names) => {
  const pose = applyStandardView(view, DEFAULT_CAMERA);
  const faces = placeFaces(pose).filter(({ visible }) => visible);
  expect(faces.map(({ face }) => face.name)).toEqual(names);
  expect(isFacingCube(pose)).toBe(view !== "iso");
});

it("shows a face that is looked at upright and unturned", () => {
  const front = placeFaces(applyStandardView("front", DEFAULT_CAMERA))[0];
  // Column by column: no turn at all, and a shift of 48 px, half the cube's edge, towards the
  // viewer.
  const upright = [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 48, 1];
  expect(front?.matrix).toEqual(near(upright, 9));
});
