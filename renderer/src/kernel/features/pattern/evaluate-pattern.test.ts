/*
 * Patterns a block and a sketch of the same footprint in rows, grids and circles, and checks where
 * the copies land, how they are numbered and named, how they share meshes and which inputs are
 * refused. The base model is built once. Small helpers supply a default pattern that each test
 * varies.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { AxisRef } from "#foundation/model/references/axis-refs.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { blockStep, showModel, worldAxis } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";
import { rounded } from "#test/support/values/rounded.ts";

/**
 * The sketch has the outline of block "a", so extruding a copy of it by 1 must fill the same box
 * as the matching copy of the body. The face of "a" that looks to +X has its centre at [11, 0,
 * 0.5].
 */
const base = await showModel(
  blockStep("a", [9, -2, 0], [11, 2, 1]),
  blockStep("b", [0, 0, 0], [1, 1, 1]),
  sketchStep("s", rectangle([9, -2], 2, 4)),
);
const [X, Y, Z] = [worldAxis("X"), worldAxis("Y"), worldAxis("Z")];
const row = (direction: AxisRef, count: number, spacing: number) => ({ direction, count, spacing });
/**
 * By default the spacing is from one instance to the next, giving 21 and 31. In "total" mode it
 * covers the whole row: -10 over three instances is -5 each, giving 6 and 1.
 */
const linear = (fields: object = {}) => ({ kind: "linear", ...row(X, 3, 10), ...fields });
/**
 * A full turn is divided by the count, here into 90° steps, because its end meets its start. A
 * part turn reaches its last instance at the full angle: -180° over three gives -90° and -180°.
 * With "uniform" the copies go round without turning, so the +X face stays 1 to the right of the
 * block's centre.
 */
const circular = (fields: object = {}) => ({ kind: "circular", axis: Z, count: 4, angle: 360, ...fields });
const step = (pattern: object, fields: object = {}) =>
  stepOf("pattern", "p", { bodyIds: ["body:a"], pattern, ...fields });

/** Each copy by where it has its face that looks to +X in the original. */
it.each<[pattern: object, places: Vec2[]]>([
  [
    linear(),
    [
      [21, 0],
      [31, 0],
    ],
  ],
  [
    linear({ spacing: -10, spacingMode: "total", second: row(Y, 1, 0) }),
    [
      [6, 0],
      [1, 0],
    ],
  ],
  [
    linear({ count: 2, spacingMode: "total", second: row(Y, 3, 8) }),
    [
      [21, 0],
      [11, 4],
      [21, 4],
      [11, 8],
      [21, 8],
    ],
  ],
  [
    circular(),
    [
      [0, 11],
      [-11, 0],
      [0, -11],
    ],
  ],
  [
    circular({ count: 3, angle: -180, axis: worldAxis("Z", [1, 0, 0]) }),
    [
      [1, -10],
      [-9, 0],
    ],
  ],
  [
    circular({ count: 3, angle: 180, angleMode: "spacing" }),
    [
      [-11, 0],
      [11, 0],
    ],
  ],
  [
    circular({ uniform: true }),
    [
      [1, 10],
      [-9, 0],
      [1, -10],
    ],
  ],
])("places bodies and sketches alike in %j", async (pattern, places) => {
  // The original is not among the places, so their number is also the number of the last sketch
  // copy.
  const last = places.length;
  const model = await base.with(
    step(pattern, { sketchIds: ["s"] }),
    extrudeStep("e", `p:sketch:${last}`, { distance: 1 }),
  );
  const copies = model.result.bodies.filter(({ createdBy }) => createdBy === "p");
  expect(copies.map(({ faces }) => faces.find(({ key }) => key === "a:side:0")?.centroid)).toEqual(
    places.map((place) => near([...place, 0.5])),
  );
  // The last body copy and the extruded last sketch copy must coincide, which shows that both were
  // placed by the same instance.
  expect([copies.at(-1)?.min, copies.at(-1)?.max]).toEqual(model.box("e").map((corner) => near(corner)));
});

it("numbers copies as files hold them", async () => {
  const grid = linear({ count: 2, second: row(Y, 2, 5), third: row(Z, 2, 7) });
  const two = await base.with(sketchStep("t", circles([0, 0, 1])));
  const model = await two.with(step(grid, { bodyIds: ["body:a", "body:b"], sketchIds: ["s", "t"] }));
  // The ids are written out and not computed, so a change to the numbering fails here. The 2 × 2 ×
  // 2 grid gives "b" seven copies besides the original. Names count from 1 along each direction
  // and drop trailing ones: "b (2, 1, 2)" is second along X, first along Y and second along Z.
  expect(Object.entries(model.names()).slice(-7)).toEqual([
    ["p:201", "b (2)"],
    ["p:1040200", "b (1, 2)"],
    ["p:1040201", "b (2, 2)"],
    ["p:1000008040000", "b (1, 1, 2)"],
    ["p:1000008040001", "b (2, 1, 2)"],
    ["p:1000008040200", "b (1, 2, 2)"],
    ["p:1000008040201", "b (2, 2, 2)"],
  ]);
  // The second sketch's copies are numbered from 1000 up, and its seventh sits at the far corner
  // of the grid.
  expect(model.result.sketches.at(-1)).toMatchObject({ featureId: "p:sketch:1007", frame: { origin: [10, 5, 7] } });
});

/**
 * Pairs keys with positions, so that a name that has moved to another face or edge shows up as a
 * difference.
 */
const looks = ({ faces, edges, min, max }: ResultBody) =>
  rounded([
    faces.map(({ key, centroid }) => [key, centroid]),
    edges.map(({ key, midpoint }) => [key, midpoint]),
    min,
    max,
  ]);

it("shows turned copies as they would look meshed on their own, also when the original has changed", async () => {
  // The slot leaves two tops, whose counters change places in a half turn.
  const slotted = await base.with(
    blockStep("slot", [9.8, -3, 0.5], [10.2, 3, 2], { operation: "cut", targetBodyId: "body:a" }),
  );
  // This rotates the original itself by 180°, the same turn that copy "p:2" gets as the second of
  // the 90° steps.
  const turned = await slotted.with(
    stepOf("rotateAxis", "r", { bodyIds: ["body:a"], axis: Z, angle: 180, copy: false }),
  );
  const copied = await slotted.with(step(circular()));
  // The second model rounds "a" after the pattern was made, which must leave the copies as they
  // were.
  for (const model of [copied, await copied.rounded("a", "a:bottom", "a:side:0", 0.2)]) {
    expect(looks(model.body("p:2"))).toEqual(looks(turned.body("a")));
    // The identity check shows that the copies share one index array and do not merely hold equal
    // ones.
    expect(model.body("p:2").mesh.indices).toBe(model.body("p:1").mesh.indices);
    expect(model.body("p:2").instance).toBeUndefined();
  }
});

it("keeps a fillet on the edge of its copy when the count changes", async () => {
  const filleted = await (await base.with(step(circular()))).rounded("p:2", "a:top", "a:side:0", 0.3);
  // With seven instances "p:2" moves from 180° to about 103°, and the fillet has to follow it.
  const changed = await filleted.edited("p", { pattern: circular({ count: 7 }) });
  // The round lies between the top and side 0; sides 1 and 3 meet it at its ends.
  expect(changed.besideRound("p:2")).toEqual(["a:side:0", "a:side:1", "a:side:3", "a:top"]);
  // The neighbouring copy still has the six faces of a plain block.
  expect(changed.body("p:3").faces).toHaveLength(6);
});

// Some limits apply to derived values: 0.15 in total over three instances is 0.075 apart, 30 × 40
// makes 1200 instances, and three gaps of 130° come to 390°.
it.each<[object, string]>([
  [linear({ count: 2.5 }), "Pattern count must be a whole number from 2 to 200"],
  [linear({ spacing: 0.15, spacingMode: "total" }), "Pattern spacing must be at least 0.1 mm"],
  [linear({ second: row(Y, 0, 1) }), "The second direction count must be a whole number from 1 to 200"],
  [linear({ count: 30, second: row(Y, 40, 1) }), "A pattern makes at most 1000 instances"],
  [linear({ second: row(X, 2, 1) }), "The two pattern directions must differ"],
  [
    linear({ second: row(Y, 2, 1), third: row(X, 2, 1) }),
    "The third pattern direction must leave the plane of the other two",
  ],
  [circular({ angle: 0 }), "Pattern angle must be between 0.1° and 360°"],
  [circular({ angle: 130, angleMode: "spacing" }), "The instances would go round more than once"],
])("refuses %j", async (pattern, message) => {
  await expect(base.with(step(pattern))).rejects.toThrow(message);
});
