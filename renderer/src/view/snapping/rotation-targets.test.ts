/*
 * Checks the angles that rotationTargets finds for unit normals set around Z, written as strings
 * of value and kind, and then how AngleSnapper picks and holds a single target.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { AngleSnapper } from "./angle-snapper.ts";
import { rotationTargets } from "./rotation-targets.ts";

const NOWHERE: Vec3 = [0, 0, 0];
/**
 * A unit vector at an angle about Z; a height of 0.6 leaves 0.8 across the axis.
 */
const at = (degrees: number, height = 0): Vec3 => {
  const [angle, across] = [(degrees * Math.PI) / 180, Math.sqrt(1 - height ** 2)];
  return [across * Math.cos(angle), across * Math.sin(angle), height];
};

/** About Z; the faces stand at these angles while the ring stands at `current`. */
const targetsOf = (moving: readonly Vec3[], still: readonly Vec3[], current = 0, direction = 1) =>
  rotationTargets({
    axis: [0, 0, 2],
    current,
    movingNormals: moving,
    targets: still.map((normal, index) => ({ normal, ref: { bodyId: "b", faceKey: `f${index}` }, anchor: NOWHERE })),
    // Turns the moving normal from where it stands at `current`; a direction of -1 makes a growing
    // angle turn it backwards, so only `current - degrees` passes the check in rotationTargets.
    normalAt(index, angle) {
      const [x, y, z] = moving[index] ?? NOWHERE;
      return at((Math.atan2(y, x) * 180) / Math.PI + direction * (angle - current), z);
    },
  }).map(({ value, kind }) => `${Math.round(value * 1000) / 1000} ${kind}`);

it.each<[string, readonly string[], readonly string[]]>([
  [
    "an upright face, parallel on both sides",
    targetsOf([at(0)], [at(30)]),
    ["-150 parallel", "-60 perpendicular", "30 parallel", "120 perpendicular"],
  ],
  [
    "the same from an angle that the ring has already",
    targetsOf([at(10)], [at(30)], 10),
    ["-150 parallel", "-60 perpendicular", "30 parallel", "120 perpendicular"],
  ],
  [
    "a ring that turns the other way round",
    targetsOf([at(0)], [at(30, 0.6)], 0, -1),
    ["-120 perpendicular", "60 perpendicular"],
  ],
  [
    "two slopes that only meet one way",
    targetsOf([at(0, 0.6)], [at(90, 0.6)]),
    ["-145.771 perpendicular", "-34.229 perpendicular", "90 parallel"],
  ],
  ["faces across the axis", targetsOf([[0, 0, 1]], [at(30)]), []],
  [
    "parallel before perpendicular",
    targetsOf([at(0), at(90)], [at(0)]),
    ["-90 parallel", "0 parallel", "90 parallel", "180 parallel"],
  ],
])("finds the angles of %s", (_case, found, expected) => expect(found).toEqual(expected));

// The calls share one snapper, so their order matters. -175 is the same direction as 185, which is
// 15 pixels from 170 and within the radius; from 163 it is 22 away and stays only because it is
// held.
it("snaps the short way round, and stays on the turn of the drag", () => {
  const snapper = new AngleSnapper([{ value: -175, kind: "parallel", label: "Parallel to face" }]);
  const query = { pxPerDegree: 1, radiusPx: 16, free: false };
  expect(snapper.snap(170, query).value).toBe(185);
  expect(snapper.snap(163, query).value).toBe(185);
  expect(snapper.snap(163, { ...query, free: true }).value).toBe(163);
  // The free move before this let go of the target, so the same 163 no longer snaps.
  expect(snapper.snap(163, query).target).toBeNull();
  expect(snapper.snap(530, query).value).toBe(545);
  expect(snapper.snap(170, { ...query, pxPerDegree: 0 }).value).toBe(170);
});
