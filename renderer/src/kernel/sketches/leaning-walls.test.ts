/*
 * Leans or turns a wall after sketches, holes and construction planes were put on it, and checks
 * that what depends on the wall stays close to its place. Each test builds a box, looks up a wall
 * by its exact normal while it is still square to the axes, adds the dependent steps and then
 * edits an earlier step. Positions are compared between the models before and after.
 */
import { expect, it } from "vitest";

import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { primitiveStep, showModel, type ShownModel } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, onXY, polygon, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

/**
 * The box has a rectangular outline, so its cylindrical faces can only come from the cuts and the
 * hole.
 */
const roundFaces = (model: ShownModel): readonly Vec3[] =>
  model.body("box").faces.flatMap(({ surface, centroid }) => (surface === "cylinder" ? [centroid] : []));

// `axis` is the index into the normal and `way` its sign there: the front has the normal (0, −1,
// 0).
it.each([
  ["front", 1, -1],
  ["back", 1, 1],
  ["left", 0, -1],
  ["right", 0, 1],
] as const)("leaves sketches and holes where they are when the %s of a box gets a draft", async (_side, axis, way) => {
  const box = await showModel(
    sketchStep("outline", rectangle([-30, -25], 60, 50), onXY()),
    extrudeStep("box", "outline", { distance: 40 }),
  );
  const wall = box.body("box").faces.find(({ normal }) => normal?.[axis] === way);
  const face = box.face("box", wall?.key ?? "");
  // Three ways to depend on the wall: a sketch on it, a hole placed on it, and a sketch on a plane
  // 5 in front of it. The last cut is 9 deep, so it crosses the gap and goes 4 into the box.
  const marked = await box.with(
    sketchStep("mark", circles([8, 12, 3]), { kind: "face", face }),
    extrudeStep("cut", "mark", { distance: -4, operation: "cut", targetBodyId: "body:box" }),
    stepOf("hole", "hole", {
      face,
      placements: [{ kind: "point", u: -12, v: 9 }],
      holeType: "simple",
      diameter: 2,
      extent: { kind: "blind", depth: 3 },
    }),
    stepOf("constructionPlane", "beside", {
      definition: { kind: "offset", base: { kind: "face", face }, distance: 5 },
    }),
    sketchStep("far", circles([-5, 30, 2]), {
      kind: "construction",
      featureId: "beside",
      frame: principalPlaneFrame("XY", 0),
    }),
    extrudeStep("farCut", "far", { distance: -9, operation: "cut", targetBodyId: "body:box" }),
  );
  const leaning = await marked.edited("box", { taper: 2 });
  for (const place of roundFaces(marked)) {
    // Looks for the nearest round face instead of relying on order or keys. With the taper in
    // degrees, a wall 40 high shifts by at most 40 · tan 2° ≈ 1.4, just under the limit. If no
    // round face were left, the minimum would be Infinity and the test would fail.
    expect(Math.min(...roundFaces(leaning).map((now) => vecDistance(now, place)))).toBeLessThan(1.5);
  }
});

// The definition is a function of the base, because the wall's reference exists only once the box
// has been built.
it.each<[plane: string, wall: readonly [axis: 0 | 1, way: number], fields: (base: PlaneRef) => object]>([
  ["a flipped one", [0, 1], (base) => ({ definition: { kind: "offset", base, distance: 9 }, flip: true })],
  [
    "one at an angle",
    [0, -1],
    (base) => ({
      definition: { kind: "angle", base, axis: { kind: "world", axis: "Y", origin: [-30, 0, 0] }, angle: 90 },
    }),
  ],
])("keeps what is drawn on a construction plane in place while its wall leans more and more: %s", async (...row) => {
  const [, [axis, way], fields] = row;
  const box = await showModel(
    sketchStep("outline", rectangle([-30, -25], 60, 50), onXY()),
    extrudeStep("box", "outline", { distance: 40 }),
  );
  const wall = box.body("box").faces.find(({ normal }) => normal?.[axis] === way);
  const plane = stepOf("constructionPlane", "plane", fields({ kind: "face", face: box.face("box", wall?.key ?? "") }));
  // The frame given here is that of XY, although the plane stands elsewhere; evaluation takes the
  // frame from the plane's own step.
  const ref = { kind: "construction", featureId: "plane", frame: principalPlaneFrame("XY", 0) } as const;
  const marked = await box.with(plane, sketchStep("mark", circles([8, 12, 3]), ref), extrudeStep("pin", "mark"));
  // Each change starts from the model that the last one left, so a small drift at every step would
  // add up. Going back to a taper of 0 shows whether the pin returns as well.
  const leaning = await (await marked.followed("box", { taper: 1 })).followed("box", { taper: 2 });
  const upright = await leaning.followed("box", { taper: 0 });
  for (const now of [leaning, upright]) expect(vecDistance(now.box("pin")[0], marked.box("pin")[0])).toBeLessThan(3);
});

it("keeps a box upright on a wall whose outline turns", async () => {
  const plate = await showModel(
    sketchStep("outline", polygon([0, 0], [60, 0], [60, 50], [0, 50]), onXY()),
    extrudeStep("box", "outline", { distance: 40 }),
  );
  const wall = plate.body("box").faces.find(({ normal }) => normal?.[0] === 1);
  const plane = { kind: "face", face: plate.face("box", wall?.key ?? "") } as const;
  const center = [60, 25, 20] as const;
  const ledged = await plate.with(primitiveStep("ledge", "box", { plane, center, width: 30, depth: 4, height: 5 }));
  // Moving one corner from x = 60 to 62 turns the right wall by about 2.3° around the vertical; it
  // stays upright.
  const turned = await ledged.edited("outline", sketchStep("outline", polygon([0, 0], [62, 0], [60, 50], [0, 50])));
  const [min, max] = turned.box("ledge");
  // The depth of 4 runs along z. If the ledge tilted by the same 2.3°, its width of 30 would add
  // about 1.2 to this height.
  expect(max[2] - min[2]).toBeCloseTo(4);
});
