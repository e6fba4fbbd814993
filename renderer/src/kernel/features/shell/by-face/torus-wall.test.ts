import { expect, it } from "vitest";

import { thickenFace } from "#kernel/direct/slabs/thicken-face.ts";
import { angle, context, isAtBottom, isUpright, rounded } from "#test/support/kernel/hollowed-solids.ts";

import { torusWall } from "./torus-wall.ts";

it("builds the walls of round corners as the library does", () => {
  const { oc, topologyOf, describeShape, volumeOf } = context;
  // At one corner the rounding of the foot runs round the inside.
  const tray = rounded(rounded(angle, 3, isUpright), 1.5, isAtBottom);
  const records = describeShape(tray);
  const corners = topologyOf(tray).faces.filter((_, index) => records[index]?.surface === "torus");
  const volumes = corners.map((face) => {
    const wall = torusWall(oc, face, context.describeFace(face).area, 1);
    return [wall && volumeOf(wall), volumeOf(thickenFace(context, face, -1))];
  });
  expect(volumes).toHaveLength(6);
  for (const [wall, library] of volumes) expect(wall).toBeCloseTo(library ?? 0, 5);
});
