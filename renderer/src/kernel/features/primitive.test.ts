/*
 * Runs primitive steps through the kernel and checks volume, face keys and face centroids against
 * values worked out by hand. The shape table is laid out in plane coordinates, so one set of
 * numbers serves each test plane and both directions of growth. Two further tests cover a cut
 * whose fillet must survive an edit, and the messages for sizes or placements that are refused.
 */
import { describe, expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { PrimitiveFeature, PrimitiveShape } from "#foundation/model/feature-kinds/modeling/primitive.ts";
import { pointAbove, TEST_PLANES } from "#test/support/kernel/growing-model.ts";
import { blockStep, primitiveStep, showModel } from "#test/support/kernel/shown-model.ts";
import { near } from "#test/support/values/near.ts";

const { PI } = Math;

const SHAPES: readonly {
  shape: PrimitiveShape;
  sizes: Partial<PrimitiveFeature>;
  /**
   * Exact values: the cone from 2 to 4 has PI * 9 / 3 * (4 + 8 + 16) = 84 PI, and the torus 2 PI²
   * * 10 * 2² = 80 PI².
   */
  volume: number;
  /** The centroid of each face: along u, v and the way it grows. */
  faces: Record<string, Vec3>;
}[] = [
  {
    shape: "box",
    sizes: { width: 20, depth: 10, height: 6 },
    volume: 1200,
    faces: {
      top: [0, 0, 6],
      bottom: [0, 0, 0],
      "side:0": [10, 0, 3],
      "side:1": [0, 5, 3],
      "side:2": [-10, 0, 3],
      "side:3": [0, -5, 3],
    },
  },
  {
    shape: "cylinder",
    sizes: { radius: 4, height: 10 },
    volume: 160 * PI,
    faces: { top: [0, 0, 10], bottom: [0, 0, 0], side: [0, 0, 5] },
  },
  { shape: "sphere", sizes: { radius: 3 }, volume: 36 * PI, faces: { surface: [0, 0, 3] } },
  {
    shape: "cone",
    sizes: { radius: 5, radius2: 0, height: 9 },
    volume: 75 * PI,
    faces: { bottom: [0, 0, 0], side: [0, 0, 3] },
  },
  {
    shape: "cone",
    sizes: { radius: 2, radius2: 4, height: 9 },
    volume: 84 * PI,
    faces: { top: [0, 0, 9], bottom: [0, 0, 0], side: [0, 0, 5] },
  },
  { shape: "torus", sizes: { radius: 10, radius2: 2 }, volume: 80 * PI * PI, faces: { surface: [0, 0, 2] } },
];

describe.each(TEST_PLANES)("on $name", (plane) => {
  it.each(SHAPES)(
    "stands a $shape on either side, under a centre that is off the plane",
    async ({ shape, sizes, volume, faces }) => {
      // The centre lies 50 above the plane, yet the expected faces start on the plane: only its
      // foot may count.
      const fields = { ...sizes, plane: plane.ref, center: pointAbove(plane, 7, -8, 50) };
      const model = await showModel(
        primitiveStep("up", shape, fields),
        primitiveStep("down", shape, { ...fields, flip: true }),
      );
      // Flipping reverses the height alone. The numbered sides keep their u and v places, and top
      // stays the end away from the plane.
      for (const [id, side] of [
        ["up", 1],
        ["down", -1],
      ] as const) {
        const body = model.body(id);
        expect(body.volume).toBeCloseTo(volume, 5);
        // Comparing whole objects also catches a missing, extra or wrongly named face.
        expect(Object.fromEntries(body.faces.map(({ key, centroid }) => [key, centroid]))).toEqual(
          Object.fromEntries(
            Object.entries(faces).map(([role, [u, v, up]]) => [
              `${id}:${role}`,
              near(pointAbove(plane, 7 + u, v - 8, side * up), 3),
            ]),
          ),
        );
      }
    },
  );
});

// The flip sends the cylinder into the block, so its top becomes the floor of the pocket. It
// removes PI * 4² * 5 = 80 PI from 27,000. After the edit to radius 9 and height 20, the round
// must still lie between the same two named faces.
it("cuts a pocket into a face, whose fillet stays when the pocket grows", async () => {
  const block = await showModel(blockStep("a", [0, 0, 0], [30, 30, 30]));
  const plane = { kind: "face", face: block.face("a", "a:side:3") } as const;
  const pocket = { plane, center: [15, 0, 15], radius: 4, height: 5, flip: true, operation: "cut" } as const;
  const cut = await block.with(primitiveStep("p", "cylinder", pocket));
  expect(cut.body("a").volume).toBeCloseTo(27_000 - 80 * PI, 5);
  const grown = await (await cut.rounded("a", "p:top", "p:side")).edited("p", { radius: 9, height: 20 });
  expect(grown.besideRound("a")).toEqual(["p:side", "p:top"]);
});

// The torus with ring 0.05 and tube 1 breaks two rules; its message shows that sizes are checked
// before the radii are compared. A cone tip of 0.01 is neither zero nor large enough, and the
// sphere 50 away cannot meet a block of 1.
it.each<[PrimitiveShape, Partial<PrimitiveFeature>, string]>([
  ["box", { width: 1, depth: 1, height: 200_000 }, "Box height must be at least 0.1 mm"],
  ["torus", { radius: 0.05, radius2: 1 }, "Torus ring radius must be at least 0.1 mm"],
  ["torus", { radius: 2, radius2: 2 }, "The tube radius must be smaller than the ring radius"],
  ["cone", { radius: 2, radius2: 0.01, height: 1 }, "Cone top radius must be zero or at least 0.1 mm"],
  ["cone", { radius: 2, radius2: 2, height: 1 }, "Cone radii are equal; add a cylinder instead"],
  ["sphere", { radius: 1, center: [50, 0, 0], operation: "intersect" }, 'Intersect: the sphere does not overlap "a"'],
])("refuses a %s of %j", async (shape, fields, message) => {
  const block = await showModel(blockStep("a", [0, 0, 0], [1, 1, 1]));
  await expect(block.with(primitiveStep("p", shape, fields))).rejects.toThrow(message);
});
