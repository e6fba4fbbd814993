/*
 * Checks that holes and cuts made in a copied or moved body stay with it when the step that placed
 * it changes. Each row gives that step's kind, the body to drill, the parameters before and after,
 * and `carry`, which maps a point from the old place to the new one. The changes run in sequence,
 * each on the model the last one gave: new placement, taller source block, then the old placement
 * again.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { blockStep, showModel, type ShownModel, worldAxis } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

const pattern = (spacing: number) => ({
  bodyIds: ["body:block"],
  pattern: { kind: "linear", direction: worldAxis("X"), count: 2, spacing, spacingMode: "spacing" },
});
const ring = (angle: number) => ({
  bodyIds: ["body:block"],
  pattern: { kind: "circular", axis: worldAxis("Z"), count: 2, angle, angleMode: "spacing" },
});
const mirror = (offset: number) => ({
  bodyIds: ["body:block"],
  keepOriginal: true,
  plane: { kind: "plane", plane: "YZ", offset },
});
const instance = (dx: number) => ({
  source: { kind: "bodies", bodyIds: ["body:block"] },
  placements: [{ translate: [dx, 0, 0] }],
});
const moved = (dx: number) => ({ bodyId: "body:block", dx, dy: 0, dz: 0 });

/** Where the round walls in the body are. */
const roundFaces = (model: ShownModel, id: string): readonly Vec3[] =>
  model.body(id).faces.flatMap(({ surface, centroid }) => (surface === "cylinder" ? [centroid] : []));

// `carry` follows from the parameters. Spacing 50 to 64 shifts the copy by 14. An angle of 90 to
// 180 turns it a further quarter, which sends (x, y) to (-y, x). A mirror at offset d sends x to
// 2d - x, so going from -5 to -9 shifts the copy by -8.
it.each<[kind: string, copy: string, before: object, after: object, carry: (point: Vec3) => Vec3]>([
  ["pattern", "copy:1", pattern(50), pattern(64), ([x, y, z]) => [x + 14, y, z]],
  ["pattern", "copy:1", ring(90), ring(180), ([x, y, z]) => [-y, x, z]],
  ["mirror", "copy:0", mirror(-5), mirror(-9), ([x, y, z]) => [x - 8, y, z]],
  ["componentInstance", "copy:0", instance(50), instance(57), ([x, y, z]) => [x + 7, y, z]],
  ["move", "block", moved(50), moved(57), ([x, y, z]) => [x + 7, y, z]],
])("takes holes and cuts along with their body: %s of %s", async (kind, id, before, after, carry) => {
  const copy = id.replace("body:", "");
  const blocks = await showModel(blockStep("block", [10, 5, 0], [40, 25, 10]), stepOf(kind, "copy", before));
  const face = blocks.face(copy, "block:top");
  const [x, y] = face.signature.centroid;
  // Makes three round walls in three ways: a hole placed on the face, a cut sketched on the face,
  // and a cut sketched on a plane 5 above it. The block's top is at 10, so that plane is at 15,
  // and its cut of -9 ends at 6, which is 4 deep in the body.
  const drilled = await blocks.with(
    stepOf("hole", "hole", {
      face,
      placements: [{ kind: "point", u: x + 6, v: y + 2 }],
      holeType: "simple",
      diameter: 3,
      extent: { kind: "through" },
    }),
    sketchStep("drawing", circles([x - 5, y - 3, 2]), { kind: "face", face }),
    extrudeStep("cut", "drawing", { distance: -4, operation: "cut", targetBodyId: `body:${copy}` }),
    stepOf("constructionPlane", "above", {
      definition: { kind: "offset", base: { kind: "face", face }, distance: 5 },
    }),
    sketchStep("far", circles([x - 5, y + 5, 1]), {
      kind: "construction",
      featureId: "above",
      frame: principalPlaneFrame("XY", 15),
    }),
    extrudeStep("farCut", "far", { distance: -9, operation: "cut", targetBodyId: `body:${copy}` }),
  );
  const places = roundFaces(drilled, copy);
  // Without this count, the comparisons below would also pass on empty lists.
  expect(places).toHaveLength(3);
  const there = await drilled.followed("copy", after);
  expect(roundFaces(there, copy)).toEqual(places.map((place) => near(carry(place))));
  // The new height changes how far up the centres of the walls lie, so only x and y are compared
  // from here on.
  const taller = await there.followed("block", { height: 12 });
  expect(roundFaces(taller, copy).map(([u, v]) => [u, v])).toEqual(
    places.map((place) => near(carry(place).slice(0, 2))),
  );
  // The block is still 12 high here; only the placement has gone back.
  const back = await taller.followed("copy", before);
  expect(roundFaces(back, copy).map(([u, v]) => [u, v])).toEqual(places.map((place) => near(place.slice(0, 2))));
});
