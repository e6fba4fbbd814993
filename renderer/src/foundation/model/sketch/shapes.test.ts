/*
 * Compares the sketches that the shape builders return with literal records, ids and names
 * included. One plate serves both as the expected result of drawing a rectangle and as the filled
 * sketch that later tests add to. The numbers expected there, such as p5, m5 or k6, therefore
 * follow from what the plate already holds. The order in which a builder allocates ids is thus
 * part of what is tested.
 */
import { describe, expect, it } from "vitest";

import { addCircle, addConstraints, addPolyline, addRectangle } from "./shapes.ts";
import { EMPTY_SKETCH, type Sketch } from "./sketch.ts";

/**
 * Ids count separately for each prefix, in the order of creation: points from the lower left
 * counter-clockwise, lines from the bottom one, and position dimensions before sizes. An entry
 * added here shifts the ids that the circle and constraint tests expect.
 */
const PLATE: Sketch = {
  entities: [
    { id: "p1", kind: "point", x: 0, y: 0 },
    { id: "p2", kind: "point", x: 80, y: 0 },
    { id: "p3", kind: "point", x: 80, y: 50 },
    { id: "p4", kind: "point", x: 0, y: 50 },
    { id: "l1", kind: "line", a: "p1", b: "p2" },
    { id: "l2", kind: "line", a: "p2", b: "p3" },
    { id: "l3", kind: "line", a: "p3", b: "p4" },
    { id: "l4", kind: "line", a: "p4", b: "p1" },
  ],
  constraints: [
    { id: "k1", kind: "horizontal", refs: ["l1"] },
    { id: "k2", kind: "vertical", refs: ["l2"] },
    { id: "k3", kind: "horizontal", refs: ["l3"] },
    { id: "k4", kind: "vertical", refs: ["l4"] },
  ],
  dimensions: [
    { id: "m1", name: "d1", kind: "horizontalDistance", refs: ["origin", "p1"], value: 0 },
    { id: "m2", name: "d2", kind: "verticalDistance", refs: ["origin", "p1"], value: 0 },
    { id: "m3", name: "d3", kind: "distance", refs: ["l1"], value: 80 },
    { id: "m4", name: "d4", kind: "distance", refs: ["l2"], value: 50 },
  ],
};

// In the last row the smaller x and the smaller y come from different corners, so sorting whole
// points instead of single coordinates would fail it.
it.each([
  ["lower left to upper right", [0, 0], [80, 50]],
  ["upper right to lower left", [80, 50], [0, 0]],
  ["upper left to lower right", [0, 50], [80, 0]],
] as const)("draws the same rectangle from %s", (_, corner, opposite) => {
  expect(addRectangle(EMPTY_SKETCH, corner, opposite, { position: true, size: true })).toEqual({
    sketch: PLATE,
    pointIds: ["p1", "p2", "p3", "p4"],
    lineIds: ["l1", "l2", "l3", "l4"],
  });
});

it("adds a circle to a sketch that has shapes, with distances as magnitudes", () => {
  const { sketch, centerId, circleId } = addCircle(PLATE, [-40, 20], 3, { position: true, size: true });
  expect([centerId, circleId]).toEqual(["p5", "c1"]);
  expect(sketch.entities.slice(PLATE.entities.length)).toEqual([
    { id: "p5", kind: "point", x: -40, y: 20 },
    { id: "c1", kind: "circle", center: "p5", radius: 3 },
  ]);
  // The centre lies at x = -40, yet its dimension reads 40; the side is kept only by the point
  // itself. The diameter is twice the radius, 2 * 3 = 6.
  expect(sketch.dimensions.slice(PLATE.dimensions.length)).toEqual([
    { id: "m5", name: "d5", kind: "horizontalDistance", refs: ["origin", "p5"], value: 40 },
    { id: "m6", name: "d6", kind: "verticalDistance", refs: ["origin", "p5"], value: 20 },
    { id: "m7", name: "d7", kind: "diameter", refs: ["c1"], value: 6 },
  ]);
});

describe("a polyline", () => {
  // A single point that is closed would join itself, so no line is expected.
  it.each([
    { points: 3, closed: true, ends: ["p1p2", "p2p3", "p3p1"] },
    { points: 3, closed: false, ends: ["p1p2", "p2p3"] },
    { points: 1, closed: true, ends: [] },
  ])("through $points points, closed: $closed", ({ points, closed, ends }) => {
    // Squares keep the points distinct and off a common line: (0, 0), (1, 1), (2, 4).
    const positions = Array.from({ length: points }, (_, i) => [i, i * i] as const);
    const { sketch } = addPolyline(EMPTY_SKETCH, positions, { closed });
    // Joining the two end ids checks the direction of each line as well as its points.
    expect(sketch.entities.flatMap((entity) => (entity.kind === "line" ? [entity.a + entity.b] : []))).toEqual(ends);
  });
});

it("marks what only helps to construct: the rectangle's points too, not the circle's centre", () => {
  const { sketch } = addRectangle(EMPTY_SKETCH, [0, 0], [1, 1], { construction: true });
  const both = addCircle(sketch, [5, 5], 1, { construction: true }).sketch;
  // p1 to p4 and the lines carry the mark and drop out, as does the circle c1; only its centre p5
  // is left.
  expect(both.entities.filter((entity) => !entity.construction).map((entity) => entity.id)).toEqual(["p5"]);
});

it("numbers new constraints on from the largest", () => {
  const sketch = addConstraints(PLATE, [{ kind: "fixed", refs: ["p1"] }]);
  // Taking k2 out leaves k1, k3, k4 and k5. The next id must be k6: neither the free k2 nor k5,
  // which counting the four entries would give.
  const gap: Sketch = { ...sketch, constraints: sketch.constraints.filter(({ id }) => id !== "k2") };
  const added = addConstraints(gap, [
    { kind: "fixed", refs: ["p2"] },
    { kind: "rotate", refs: ["p1", "p2", "origin"], value: 90 },
  ]);
  expect(added.constraints.slice(-2)).toEqual([
    { id: "k6", kind: "fixed", refs: ["p2"] },
    { id: "k7", kind: "rotate", refs: ["p1", "p2", "origin"], value: 90 },
  ]);
});
