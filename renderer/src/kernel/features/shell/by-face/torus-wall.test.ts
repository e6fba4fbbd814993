/*
 * Builds 1 mm walls behind toroidal faces with torusWall and compares their volumes with those of
 * thickenFace.
 */
import { expect, it } from "vitest";

import { thickenFace } from "#kernel/direct/slabs/thicken-face.ts";
import { angle, context, isAtBottom, isAtTop, isUpright, make, rounded } from "#test/support/kernel/hollowed-solids.ts";

import { torusWall } from "./torus-wall.ts";

it("builds the walls of round corners and rims as the library does", () => {
  const { oc, topologyOf, describeShape, volumeOf } = context;
  // At one corner the rounding of the foot runs round the inside.
  const tray = rounded(rounded(angle, 3, isUpright), 1.5, isAtBottom);
  const cap = rounded(make.cylinder(10, 20), 3, isAtTop);
  // Records and faces go by the same index, so a record's surface type picks the topology face to
  // build from.
  const corners = [tray, cap].flatMap((solid) => {
    const records = describeShape(solid);
    return topologyOf(solid).faces.filter((_, index) => records[index]?.surface === "torus");
  });
  // The last argument says the sides are hidden, without which a full turn gives null.
  const volumes = corners.map((face) => {
    const wall = torusWall(oc, face, context.describeFace(face).area, 1, true);
    return [wall && volumeOf(wall), volumeOf(thickenFace(context, face, -1))];
  });
  // Without this count, an empty list would pass the loop below unchecked.
  expect(volumes).toHaveLength(7);
  for (const [wall, library] of volumes) expect(wall).toBeCloseTo(library ?? 0, 4);
});
