/*
 * Drags points of small sketches through the solver and checks which parts move, which stretch and
 * which stay. The tests share one path: a sketch is built, one point or the points of a whole side
 * get targets, and the solved sketch is read back by the same ids. Expected places mostly follow
 * from the drawn ones plus the way of the drag, so the drawn numbers and the targets have to be
 * changed together. Sketches at the top level serve as input and as the state to compare with.
 */
import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { add2, dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { idAllocator } from "#foundation/model/sketch/ids.ts";
import { addConstraints, addDimension, addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH, entityMap, ORIGIN_POINT_ID, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { roundSketchCorner } from "#foundation/sketch-edit/corner/round-corner.ts";
import { offsetSketchCurves } from "#foundation/sketch-edit/offset/offset-curves.ts";
import { roundComb } from "#test/support/sketch/round-comb.ts";
import { shoulderedPlate } from "#test/support/sketch/shouldered-plate.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { steppedOutline } from "#test/support/sketch/stepped-outline.ts";
import { arc, circle, line, writtenSketch } from "#test/support/sketch/written-sketch.ts";

/**
 * The pocket lies inside the plate, and their right sides, at 90 and 100, are kept 10 apart. The
 * plate's first corner is tied to the origin, so that pulling the opposite one changes its size.
 * The pocket has no width or height of its own, which leaves the solver free to move or stretch
 * it.
 */
const plate = addRectangle(EMPTY_SKETCH, [0, 0], [100, 60]);
const pocket = addRectangle(plate.sketch, [50, 10], [90, 40]);
const joined = addConstraints(pocket.sketch, [{ kind: "coincident", refs: [plate.pointIds[0], ORIGIN_POINT_ID] }]);
const alone = addDimension(joined, idAllocator(joined), "distance", [plate.lineIds[1], pocket.lineIds[1]], 10);
/** Among as many other shapes as a large drawing has. */
const sketch = Array.from({ length: 60 }).reduce<Sketch>(
  (drawn, _, i) => addRectangle(drawn, [i * 10, 200], [i * 10 + 5, 210]).sketch,
  alone,
);

// In the first case the plate's right side goes from 100 to 80, and the pocket's must follow from
// 90 to 70. Its left side goes from 50 to 30 too, so it is still 40 wide. In the second case the
// pulled corner goes alone and the opposite one stays at [90, 40].
test.each<[string, string, Vec2, readonly Vec2[]]>([
  [
    "moves whole with the side that it keeps its distance from",
    plate.pointIds[2],
    [80, 70],
    [
      [30, 10],
      [70, 40],
    ],
  ],
  [
    "stretches when it is pulled at itself",
    pocket.pointIds[0],
    [20, 5],
    [
      [20, 5],
      [90, 40],
    ],
  ],
])("a pocket without sizes %s", async (_what, pointId, target, corners) => {
  const { message, sketch: dragged } = await sketchSolver.solve({ sketch, drag: [{ pointId, target }] });
  expect(message).toBeNull();
  const entities = entityMap(dragged);
  const [first, , third] = pocket.pointIds;
  // Two opposite corners tell the whole rectangle. They are rounded since toEqual compares
  // exactly, and a solver comes close rather than hits.
  expect([first, third].map((id) => pointOf(entities, id)?.map((value) => roundTo(value, 6)))).toEqual(corners);
});

// The second rectangle's corner at [60, 4] has to stay on a circle about the origin, and its right
// side 50 away from that of the first. When that goes from 40 to 37, following whole would bring
// the corner to x = 57, where the circle is at a height of about 19: a rise of 15 for a pull of 3.
test("a shape that could only follow whole by a long detour stretches", async () => {
  const first = addRectangle(EMPTY_SKETCH, [10, 40], [40, 60]);
  const second = addRectangle(first.sketch, [60, 4], [90, 20]);
  const [corner] = second.pointIds;
  const held = addDimension(
    second.sketch,
    idAllocator(second.sketch),
    "distance",
    [ORIGIN_POINT_ID, corner],
    Math.hypot(60, 4),
  );
  // Both are the upper right corners, at 40 and 90, so the dimension holds as drawn.
  const refs = [first.pointIds[2], second.pointIds[2]];
  const tied = addDimension(held, idAllocator(held), "horizontalDistance", refs, 50);
  const drag = [{ pointId: first.pointIds[2], target: [37, 60] }] as const;
  const entities = entityMap((await sketchSolver.solve({ sketch: tied, drag })).sketch);
  const ways = second.pointIds.map((id) =>
    dist2(pointOf(entities, id) ?? [0, 0], pointOf(entityMap(tied), id) ?? [0, 0]),
  );
  // More than the 3 that the right side has to go, but far less than the detour of 15.
  expect(Math.max(...ways)).toBeLessThan(6);
});

// Corner i becomes the point pi, and line li runs from it to the next corner, the last one back to
// p0. In the handle, l8 goes from 70 to -70 and is thus 140 long, and l2 and l8 are 10 apart at
// heights of 30 and 40. The typed sizes have to agree with the corners, or the outline would
// change without being pulled.
test.each<[string, readonly Vec2[], string, Vec2, Readonly<Record<string, string>>]>([
  [
    "a handle",
    [
      [-75, 0],
      [-60, 0],
      [-60, 30],
      [60, 30],
      [60, 0],
      [75, 0],
      [75, 10],
      [70, 10],
      [70, 40],
      [-70, 40],
      [-70, 10],
      [-75, 10],
    ],
    "p8",
    [0, 8],
    { wide: "distance l8 = 140", inner: "distance l3 = 30", thick: "distance l2 l8 = 10" },
  ],
  [
    "a channel whose lips the nearest way would flatten",
    [
      [-30, 30],
      [30, 30],
      [30, 0],
      [25, 0],
      [25, 10],
      [20, 10],
      [20, 15],
      [25, 15],
      [25, 25],
      [-25, 25],
      [-25, 15],
      [-20, 15],
      [-20, 10],
      [-25, 10],
      [-25, 0],
      [-30, 0],
    ],
    "p1",
    [20, 10],
    { wide: "distance l0 = 60", high: "distance l1 = 30" },
  ],
  [
    "a pulley whose groove is in its middle",
    [
      [0, 10],
      [0, 50],
      [10, 50],
      [15, 35],
      [25, 35],
      [30, 50],
      [40, 50],
      [40, 10],
    ],
    "p1",
    [8, 5],
    { wide: "distance l7 = 40", high: "distance l0 = 40", groove: "distance l3 = 10", deep: "distance l1 l3 = 15" },
  ],
])("%s whose sizes are typed moves whole when a corner is dragged", async (_what, corners, pointId, [x, y], sizes) => {
  const outline = steppedOutline(corners, sizes);
  const [fromX = 0, fromY = 0] = pointOf(entityMap(outline), pointId) ?? [];
  const drag = [{ pointId, target: [fromX + x, fromY + y] }] as const;
  const after = entityMap((await sketchSolver.solve({ sketch: outline, drag })).sketch);
  const places = corners.map((_, i) => pointOf(after, `p${i}`)?.map((value) => roundTo(value, 6)));
  // The same way for each corner: a shape that had stretched anywhere would differ in at least one
  // of them.
  expect(places).toEqual(corners.map((corner) => [corner[0] + x, corner[1] + y]));
});

// Nothing ties this plate to the origin, though it is drawn evenly about it. The lower corner must
// not mirror the pull, and keeps its exact place.
test("a plate about the origin stays where it isn't pulled", async () => {
  const { sketch: drawn, pointIds } = addRectangle(EMPTY_SKETCH, [-40, -30], [40, 30]);
  const [low, , high] = pointIds;
  const { sketch: dragged } = await sketchSolver.solve({ sketch: drawn, drag: [{ pointId: high, target: [50, 35] }] });
  expect([low, high].map((id) => pointOf(entityMap(dragged), id))).toEqual([
    [-40, -30],
    [50, 35],
  ]);
});

// The number after the sizes is the corner that is pulled, then come its way and the corners that
// go along. The plate's side l2 is given as 12, so p2 has to rise with p3. The lid's lip is level
// between p2 and p3, so both ends go down by 8 and the lip gets longer.
test.each<[string, readonly Vec2[], Readonly<Record<string, string>>, number, Vec2, readonly number[]]>([
  [
    "a plate with cut corners by its side of given height",
    [
      [-18, -16],
      [18, -16],
      [28, -6],
      [28, 6],
      [18, 16],
      [-18, 16],
      [-28, 6],
      [-28, -6],
    ],
    { wide: "distance l0 = 36", side: "distance l2 = 12" },
    3,
    [5, 5],
    [2, 3],
  ],
  [
    "a lid by the end of its lip",
    [
      [-55, 30],
      [55, 30],
      [55, 10],
      [50, 10],
      [50, 25],
      [-50, 25],
      [-50, 10],
      [-55, 10],
    ],
    { wide: "distance l0 = 110" },
    2,
    [0, -8],
    [2, 3],
  ],
])("%s is dragged without the rest", async (_what, corners, sizes, pulled, by, going) => {
  const [x, y] = corners[pulled] ?? [0, 0];
  const drag = [{ pointId: `p${pulled}`, target: [x + by[0], y + by[1]] }] as const;
  const { sketch: dragged } = await sketchSolver.solve({ sketch: steppedOutline(corners, sizes), drag });
  const places = corners.map((_, i) => pointOf(entityMap(dragged), `p${i}`)?.map((value) => roundTo(value, 6)));
  // Corners that aren't listed are expected where they were drawn, so this also fails if something
  // else gives way.
  expect(places).toEqual(
    corners.map((corner, i) => (going.includes(i) ? [corner[0] + by[0], corner[1] + by[1]] : corner)),
  );
});

// A pull of 10 to the right with 0.05 upwards still counts as one to the right: ways below a tenth
// of the farthest, here 1, are not taken as pulled. Both cases should therefore leave the foot
// alone.
test.each([0, 0.05])("a funnel's corner is dragged without its foot, also %s mm beside its level", async (aside) => {
  const corners: readonly Vec2[] = [
    [5, -40],
    [10, -40],
    [10, -15],
    [40, 21],
    [40, 61],
    [30, 61],
    [30, 21],
    [5, -9],
  ];
  const sizes = { foot: "distance l0 = 5", low: "distance l1 = 25", high: "distance l3 = 40" };
  const drag = [{ pointId: "p3", target: [50, 21 + aside] }] as const;
  const dragged = await sketchSolver.solve({ sketch: steppedOutline(corners, sizes), drag });
  const after = entityMap(dragged.sketch);
  // The three corners below the slant. The bound leaves room for the 0.05 that the target lies
  // beside its level.
  for (const foot of [0, 1, 2])
    expect(dist2(pointOf(after, `p${foot}`) ?? [0, 0], corners[foot] ?? [0, 0])).toBeLessThan(0.1);
});

/**
 * Down at x, across the tip and up again, so that teeth in a row join by level lines at a height
 * of 0.
 */
const tooth = (x: number): readonly Vec2[] => [
  [x, 0],
  [x, -20],
  [x + 8, -20],
  [x + 8, 0],
];

test("a tooth of a rake gets longer alone", async () => {
  // After p0 come four teeth of four corners each, p1 to p16, and then p17, from which l17 closes
  // the outline. The dragged p7 is the right end of the second tooth's tip and goes from -20 to
  // -28.
  const teeth = steppedOutline([[0, 10], ...[0, 30, 60, 90].flatMap(tooth), [98, 10]], { wide: "distance l17 = 98" });
  const { sketch: dragged } = await sketchSolver.solve({ sketch: teeth, drag: [{ pointId: "p7", target: [38, -28] }] });
  // These are the two tip corners of each tooth in turn, so the third and fourth heights are those
  // of the second tooth.
  const heights = [2, 3, 6, 7, 10, 11, 14, 15].map((i) => roundTo(pointOf(entityMap(dragged), `p${i}`)?.[1] ?? 0, 3));
  expect(heights).toEqual([-20, -20, -28, -28, -20, -20, -20, -20]);
});

// The side from p2 to p3 goes down by 5. The slant below p2 rises by 1 for each 1 to the right, so
// p2 gets there by going 5 to the left as well, from [-10, -10] to [-15, -15].
test("the far end of a dragged side slides along its slant", async () => {
  const corners: readonly Vec2[] = [
    [-50, -40],
    [-40, -40],
    [-10, -10],
    [80, -10],
    [80, 15],
    [70, 15],
    [70, 0],
    [-40, 0],
    [-40, 40],
    [-50, 40],
  ];
  const drag = [{ pointId: "p3", target: [80, -15] }] as const;
  const dragged = await sketchSolver.solve({ sketch: steppedOutline(corners, { tip: "distance l3 = 25" }), drag });
  const end = pointOf(entityMap(dragged.sketch), "p2")?.map((value) => roundTo(value, 6));
  expect(end).toEqual([-15, -15]);
});

// The lip leans by 5 over a height of 10 on both sides. With p2 at -35 its side leans by 5 over
// 20, and the other one, which ends at [19, -15], does the same if p3 comes to [24, -35]. The tip
// then stays 5 wide.
test("a leaning lip that is dragged longer keeps its sides parallel", async () => {
  const corners: readonly Vec2[] = [
    [14, 15],
    [14, -15],
    [19, -25],
    [24, -25],
    [19, -15],
    [19, 20],
    [-20, 20],
    [-20, 15],
  ];
  const drag = [{ pointId: "p2", target: [19, -35] }] as const;
  const dragged = await sketchSolver.solve({ sketch: steppedOutline(corners, { jaw: "distance l6 = 5" }), drag });
  const tip = pointOf(entityMap(dragged.sketch), "p3")?.map((value) => roundTo(value, 6));
  expect(tip).toEqual([24, -35]);
});

// Both sides of the lip rise by 1.5 for each 1 to the right as drawn. With p1 still at [80, 0] and
// p2 at [115, 65] the outer one rises by 65 over 35, and the inner one has to take over that
// slope.
test("the lip of a hook keeps its sides parallel when its tip is dragged, though its foot is the lowest of all", async () => {
  const corners: readonly Vec2[] = [
    [0, 0],
    [80, 0],
    [110, 45],
    [100, 45],
    [80, 15],
    [10, 15],
    [10, 90],
    [0, 90],
  ];
  const hook = steppedOutline(corners, {
    floor: "distance l0 = 80",
    tip: "distance l2 = 10",
    back: "distance l7 = 90",
  });
  const drag = [{ pointId: "p2", target: [115, 65] }] as const;
  const dragged = await sketchSolver.solve({ sketch: hook, drag });
  // The sides l1 and l3 run in opposite directions, which doesn't matter for a slope, as both
  // differences change their sign.
  const slopes = [1, 3].map((i) => {
    const ends = [`p${i}`, `p${i + 1}`].map((id) => pointOf(entityMap(dragged.sketch), id));
    const [[x, y] = [0, 0], [endX, endY] = [0, 0]] = ends;
    return (endY - y) / (endX - x);
  });
  expect(slopes).toEqual([expect.closeTo(65 / 35), expect.closeTo(65 / 35)]);
});

// The roof's slant lies on x + y = 110. A pull of [10, 0] is [5, 5] across it and brings it to x +
// y = 120. Its ends stay on the sides beside it: at x = 80 that is a height of 40, and at a height
// of 60 it is x = 60.
test("a slanting side that is dragged stays parallel, and its ends slide along the sides beside it", async () => {
  const corners: readonly Vec2[] = [
    [0, 0],
    [80, 0],
    [80, 30],
    [50, 60],
    [0, 60],
  ];
  const roof = steppedOutline(corners, { wide: "distance l0 = 80", high: "distance l4 = 60" });
  // Both ends get the same way, as the side is otherwise not taken as pulled whole. These targets
  // aren't where the ends arrive.
  const drag = [2, 3].map((i) => ({ pointId: `p${i}`, target: add2(corners[i] ?? [0, 0], [10, 0]) }));
  const dragged = await sketchSolver.solve({ sketch: roof, drag });
  const places = corners.map((_, i) => pointOf(entityMap(dragged.sketch), `p${i}`)?.map((value) => roundTo(value, 6)));
  expect(places).toEqual([
    [0, 0],
    [80, 0],
    [80, 40],
    [60, 60],
    [0, 60],
  ]);
});

// The right foot has a typed length of 22, so pulling its end by 8 takes the clamp's body along.
// The left foot has no length of its own and could give way, but the expected place of p1, 8
// further right, shows that it comes too.
test("a clamp moves whole when one foot of given length is dragged: the other one would get longer", async () => {
  const corners: readonly Vec2[] = [
    [-30, 0],
    [-58, 0],
    [-58, 4],
    [-36, 4],
    [-20, 36],
    [20, 36],
    [36, 4],
    [58, 4],
    [58, 0],
    [30, 0],
    [17, 31],
    [-17, 31],
  ];
  const clamp = steppedOutline(corners, {
    thick: "distance l1 = 4",
    foot: "distance l6 = 22",
    bore: "distance l10 = 34",
  });
  const drag = [7, 8].map((i) => ({ pointId: `p${i}`, target: add2(corners[i] ?? [0, 0], [8, 0]) }));
  const after = entityMap((await sketchSolver.solve({ sketch: clamp, drag })).sketch);
  expect(pointOf(after, "p1")?.map((value) => roundTo(value, 6))).toEqual([-50, 0]);
});

// The side from p1 to p2 is pulled out by its upper end, by 8. The shoulder from p3 to p2 rises by
// 11 over 15 and may get longer, but not flatter.
test("a slanting shoulder keeps its slant when the side above it is dragged out at its other end", async () => {
  const corners: readonly Vec2[] = [
    [-35, 30],
    [35, 30],
    [35, -5],
    [20, -16],
    [20, -41],
    [-20, -41],
    [-20, -16],
    [-35, -5],
  ];
  const hook = steppedOutline(corners, { foot: "distance l4 = 40", neck: "distance l5 = 25" });
  const dragged = await sketchSolver.solve({ sketch: hook, drag: [{ pointId: "p1", target: [43, 30] }] });
  const [x, y] = pointOf(entityMap(dragged.sketch), "p2") ?? [0, 0];
  // Measured from where p3 was drawn, so the neck has to stay in place as well for this to hold.
  expect((y + 16) / (x - 20)).toBeCloseTo(11 / 15);
});

// The two arcs have a radius of 10: the handle's centre lies between its ends, while that of the
// eye lies 8 beyond them, and 6 and 8 give 10.
test.each([
  ["a handle", 10, 0],
  ["a slender arm that ends in an eye", 6, 8],
])("%s gets longer with its round end, which keeps its size", async (_what, width, reach) => {
  const arm = writtenSketch({
    points: { p0: [0, -width], p1: [60, -width], p2: [60, width], p3: [0, width], p4: [60 + reach, 0] },
    curves: { l0: line("p0", "p1"), a0: arc("p4", "p1", "p2"), l1: line("p2", "p3"), l2: line("p3", "p0") },
    constraints: ["vertical l2", "fixed p0"],
  });
  // The centre is pulled by 25, and the ends of the arc are expected to go by as much, from 60 to
  // 85, with their distance unchanged.
  const drag = [{ pointId: "p4", target: [85 + reach, 0] }] as const;
  const after = entityMap((await sketchSolver.solve({ sketch: arm, drag })).sketch);
  const ends = ["p1", "p2"].map((id) => pointOf(after, id)?.map((value) => roundTo(value, 3)));
  expect(ends).toEqual([
    [85, -width],
    [85, width],
  ]);
});

/** Its lower corners are rounded, and still stand where the sides would meet. */
const boat = ["right", "left"].reduce<Sketch>(
  (drawn, corner) => {
    // The edit may come back without a sketch. Then the corner stays sharp and the next one is
    // still tried.
    const edit = roundSketchCorner(drawn, corner, 15, "fillet");
    return "sketch" in edit ? edit.sketch : drawn;
  },
  writtenSketch({
    points: { a: [-90, 30], b: [90, 30], right: [70, 0], left: [-70, 0] },
    curves: { ab: line("a", "b"), bc: line("b", "right"), cd: line("right", "left"), da: line("left", "a") },
    constraints: ["horizontal ab", "horizontal cd"],
    dimensions: { long: "distance ab = 180" },
  }),
);

// The rounded corners still exist as points where the sides would meet, so the third one tells the
// plate's width and height after the drag.
test("a plate with rounded corners gets lower by its upper side, and no wider", async () => {
  const { sketch: plain, pointIds } = addRectangle(EMPTY_SKETCH, [0, 0], [60, 40]);
  const corners = addConstraints(plain, [{ kind: "coincident", refs: [pointIds[0], ORIGIN_POINT_ID] }]);
  const rounded = pointIds.reduce<Sketch>((drawn, corner) => {
    const edit = roundSketchCorner(drawn, corner, 8 * Math.SQRT2, "fillet");
    return "sketch" in edit ? edit.sketch : drawn;
  }, corners);
  // Takes the ends of the straight upper side, where the roundings begin. The corner points are at
  // the same height but aren't part of that line, so they are left out, and the line is recognised
  // as pulled whole.
  const drag = rounded.entities.flatMap((entity) =>
    entity.kind === "point" && entity.y === 40 && !pointIds.includes(entity.id)
      ? [{ pointId: entity.id, target: [entity.x, 32] as const }]
      : [],
  );
  const { sketch: dragged } = await sketchSolver.solve({ sketch: rounded, drag });
  const [x, y] = pointOf(entityMap(dragged), pointIds[2]) ?? [];
  // The height goes from 40 to 32, while the width of 60 has no dimension and must stay without
  // one.
  expect([x, y]).toEqual([expect.closeTo(60, 6), expect.closeTo(32, 6)]);
});

/**
 * The tangents make the round ends as wide as the slot. No size is given, so its width may follow
 * a pulled side.
 */
const slot = writtenSketch({
  points: { a: [0, -10], b: [80, -10], c: [80, 10], d: [0, 10], m: [0, 0], n: [80, 0] },
  curves: { ab: line("a", "b"), bc: arc("n", "b", "c"), cd: line("c", "d"), da: arc("m", "d", "a") },
  constraints: [
    "horizontal ab",
    "horizontal cd",
    ...["ab bc", "cd bc", "cd da", "ab da"].map((pair) => `tangent ${pair}`),
  ],
});

/** With a wall by offset. */
const bin = writtenSketch({
  points: {
    a: [-110, 10],
    b: [110, 10],
    c: [110, 60],
    d: [-110, 60],
    m: [0, 60],
    e: [-105, 15],
    f: [105, 15],
    g: [105, 60],
    h: [-105, 60],
    n: [0, 60],
  },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: arc("m", "c", "d"),
    da: line("d", "a"),
    ef: line("e", "f"),
    fg: line("f", "g"),
    gh: arc("n", "g", "h"),
    he: line("h", "e"),
  },
  constraints: ["horizontal ab", "vertical bc", "vertical da", "tangent bc cd", "tangent da cd"],
  dimensions: { wide: "distance ab = 220" },
});

/**
 * The rim has a radius of 15, as 9 and 12 give 15. The point at its bottom shows whether that
 * stays: with the flat lowered from 12 to 9, its ends have to slide out from 9 to 12 to remain on
 * the same rim.
 */
const washer = writtenSketch({
  points: { m: [0, 0], a: [-9, 12], b: [9, 12], low: [0, -15] },
  curves: { ab: line("a", "b"), rim: arc("m", "a", "b") },
  constraints: ["fixed m", "horizontal ab", "pointOnObject low rim", "vertical m low"],
});

/**
 * The tongue begins on the ring at both of its sides. When the lower one goes from 9 to 7, its end
 * d has to slide along the rim, from 12 to about 13.27, while a holds the radius at 15.
 */
const ringWithTongue = writtenSketch({
  points: { m: [0, 0], a: [0, 15], b: [45, 15], c: [45, 9], d: [12, 9] },
  curves: { rim: circle("m", 15), ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d") },
  constraints: [
    "fixed m",
    "horizontal ab",
    "vertical bc",
    "horizontal cd",
    "vertical m a",
    "pointOnObject a rim",
    "pointOnObject d rim",
  ],
});

/**
 * A point that is gone gives NaN, which equals none of the expected ways. A height of 0 could pass
 * by chance.
 */
const heightOf = (of: Sketch, id: string): number => roundTo(pointOf(entityMap(of), id)?.[1] ?? Number.NaN, 3);

/**
 * Rounding gives the bottom new ends, so these are read from the line itself. The corners called
 * right and left stay behind where the sides would meet.
 */
const bottomOf = ({ entities }: Sketch): readonly string[] =>
  entities.flatMap((entity) => (entity.id === "cd" && entity.kind === "line" ? [entity.a, entity.b] : []));

// After the sketch come the points that are pulled, their way upwards, and those that must keep
// their height. For the bin and the slot the pulled points belong to one side, with the centre
// added where that side is an arc.
test.each<[string, Sketch, readonly string[], number, readonly string[]]>([
  ["a boat gets deeper by its bottom between rounded corners", boat, bottomOf(boat), -12, ["a", "b"]],
  ["a slot gets wider by one of its sides", slot, ["c", "d"], 6, ["a", "b"]],
  ["a half round bin gets higher by its top", bin, ["m", "c", "d"], 15, ["a", "b", "e"]],
  ["a washer gets a longer flat by that", washer, ["a", "b"], -3, ["low"]],
  ["a tongue on a ring gets thicker by its lower side", ringWithTongue, ["c", "d"], -2, ["a", "b"]],
])("%s, and the rest stays", async (_what, drawn, pulled, way, staying) => {
  const drag = pulled.map((pointId) => ({
    pointId,
    target: add2(pointOf(entityMap(drawn), pointId) ?? [0, 0], [0, way]),
  }));
  const { sketch: dragged } = await sketchSolver.solve({ sketch: drawn, drag });
  // Heights alone are compared, since some ends are meant to slide sideways, as those of the
  // washer's flat do.
  const ways = [...pulled, ...staying].map((id) => heightOf(dragged, id) - heightOf(drawn, id));
  expect(ways).toEqual([...pulled.map(() => way), ...staying.map(() => 0)]);
});

// The pair of numbers names the ends of the pulled side, followed by its way and the corners that
// end up elsewhere. The dovetail's slant goes 1 to the right for each 3 upwards, so a pull of [12,
// 3] is worth 12 - 1 = 11 at an unchanged height: p3 goes from 45 to 56. The chamfer goes from x -
// y = 50 to 54, and thus ends at [54, 0] and [60, 6]. The leaning back rises by 25 and so goes 10
// to the right.
test.each<[string, readonly Vec2[], Readonly<Record<string, string>>, Vec2, Vec2, Readonly<Record<string, Vec2>>]>([
  [
    "a channel of given width gets a thicker wall by its inside",
    [
      [0, 0],
      [60, 0],
      [60, 40],
      [55, 40],
      [55, 5],
      [5, 5],
      [5, 40],
      [0, 40],
    ],
    { wide: "distance l0 = 60", thick: "distance l2 = 5" },
    [5, 6],
    [4, 0],
    { p5: [9, 5], p6: [9, 40] },
  ],
  [
    "a handle of given lengths gets higher on its feet",
    [
      [-60, -20],
      [-45, 15],
      [45, 15],
      [60, -20],
      [45, -20],
      [35, 5],
      [-35, 5],
      [-45, -20],
    ],
    { wide: "distance p0 p3 = 120", grip: "distance l1 = 90", foot: "distance l3 = 15" },
    [1, 2],
    [0, 10],
    { p1: [-45, 25], p2: [45, 25] },
  ],
  [
    "a dovetail of given width goes to the side rather than lose its height",
    [
      [0, 0],
      [60, 0],
      [60, 15],
      [45, 15],
      [50, 30],
      [10, 30],
      [15, 15],
      [0, 15],
    ],
    { wide: "distance l0 = 60", top: "distance l4 = 40" },
    [3, 4],
    [12, 3],
    { p3: [56, 15], p4: [61, 30], p5: [21, 30], p6: [26, 15] },
  ],
  [
    "a leaning back gets longer along its slant",
    [
      [0, 0],
      [80, 0],
      [80, 5],
      [30, 5],
      [60, 80],
      [50, 80],
      [20, 5],
      [0, 5],
    ],
    {},
    [4, 5],
    [10, 25],
    { p4: [70, 105], p5: [60, 105] },
  ],
  [
    "a channel without sizes gets a thicker wall by its inside",
    [
      [0, 0],
      [55, 0],
      [55, 30],
      [51, 30],
      [51, 4],
      [4, 4],
      [4, 30],
      [0, 30],
    ],
    {},
    [3, 4],
    [-3, 0],
    { p3: [48, 30], p4: [48, 4] },
  ],
  [
    "a plate gets higher by one corner with its slanting shoulders",
    shoulderedPlate,
    {},
    [1, 1],
    [0, 10],
    { p0: [-20, 40], p1: [20, 40], p2: [50, 20], p7: [-50, 20] },
  ],
  [
    "a plate of given size gets a smaller chamfer",
    [
      [10, 0],
      [50, 0],
      [60, 10],
      [60, 30],
      [50, 40],
      [10, 40],
      [0, 30],
      [0, 10],
    ],
    { wide: "distance l6 l2 = 60", high: "distance l0 l4 = 40" },
    [1, 2],
    [2, -2],
    { p1: [54, 0], p2: [60, 6] },
  ],
])("%s, and the rest stays where it is", async (_what, corners, sizes, [a, b], by, moved) => {
  const drag = [a, b].map((i) => ({ pointId: `p${i}`, target: add2(corners[i] ?? [0, 0], by) }));
  const after = entityMap((await sketchSolver.solve({ sketch: steppedOutline(corners, sizes), drag })).sketch);
  const places = corners.map((_, i) => pointOf(after, `p${i}`)?.map((value) => roundTo(value, 2)));
  // Corners without an entry are expected where they were drawn, so each case also checks what
  // must not move.
  expect(places).toEqual(corners.map((corner, i) => moved[`p${i}`] ?? corner));
});

/**
 * The bow and the bore have centres of their own at the same place. The bow can thus rise with n,
 * while m and the typed radius of 11 keep the bore.
 */
const clamp = writtenSketch({
  points: {
    a: [11, 10],
    b: [50, 10],
    c: [50, 18],
    d: [15, 18],
    e: [-15, 18],
    f: [-50, 18],
    g: [-50, 10],
    h: [-11, 10],
    m: [0, 10],
    n: [0, 10],
  },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    bow: arc("n", "d", "e"),
    ef: line("e", "f"),
    fg: line("f", "g"),
    gh: line("g", "h"),
    inner: arc("m", "a", "h"),
  },
  constraints: ["horizontal ab", "vertical bc", "horizontal cd", "horizontal ef", "vertical fg", "horizontal gh"],
  dimensions: { bore: "radius inner = 11", foot: "distance bc = 8", wide: "distance fg bc = 100" },
});

/**
 * The groove's centre lies above the shoulders, at 21, so the arc from e to d runs below it. Its
 * lowest spot is at about 9.82.
 */
const grooved = writtenSketch({
  points: { a: [0, 0], b: [40, 0], c: [40, 16], d: [30, 16], e: [10, 16], f: [0, 16], n: [20, 21] },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    bow: arc("n", "e", "d"),
    ef: line("e", "f"),
    fa: line("f", "a"),
  },
  constraints: ["fixed a", "horizontal ab", "vertical bc", "horizontal cd", "horizontal ef", "vertical fa"],
  dimensions: { wide: "distance ab = 40", high: "distance bc = 16" },
});

// The sign of the way also tells which end of the bow counts: its top for the clamp, its bottom
// for the groove.
test.each<[string, Sketch, number, readonly string[]]>([
  ["the outer bow of a clamp gets higher on its feet", clamp, 4, ["a", "c", "f", "h"]],
  ["a round groove gets deeper between its shoulders", grooved, -2, ["c", "d", "e", "f"]],
])("%s", async (_what, drawn, way, staying) => {
  // The centre belongs to the pulled points too, as an arc is taken as pulled whole by its centre
  // and both ends.
  const drag = ["n", "d", "e"].map((pointId) => ({
    pointId,
    target: add2(pointOf(entityMap(drawn), pointId) ?? [0, 0], [0, way]),
  }));
  const { sketch: dragged } = await sketchSolver.solve({ sketch: drawn, drag });
  // The height of the bow's outermost spot in the direction of the pull. Centre and radius may
  // both change, so neither would tell by itself how far the bow has gone.
  const rimOf = (of: Sketch): number => {
    const placeOf = (id: string): Vec2 => pointOf(entityMap(of), id) ?? [0, 0];
    return heightOf(of, "n") + Math.sign(way) * dist2(placeOf("n"), placeOf("d"));
  };
  // The shoulders may get longer or shorter where the bow ends, but must not rise or sink.
  expect(staying.map((id) => heightOf(dragged, id))).toEqual(staying.map((id) => heightOf(drawn, id)));
  expect(rimOf(dragged) - rimOf(drawn)).toBeCloseTo(way);
});

// Both level sides are 50 long and start at x = 0, so the upright pieces beside the bow can't
// leave x = 50. Its ends would have to go along with the pull of 4, and as they can't, the whole
// bow is expected at its exact old place.
test("a bow on the side of a plate of given size stays where its ends can't go along", async () => {
  const eared = writtenSketch({
    points: { a: [0, 0], b: [50, 0], c: [50, 30], d: [0, 30], e: [50, 8], f: [50, 22], n: [51, 15] },
    curves: {
      ab: line("a", "b"),
      be: line("b", "e"),
      bow: arc("n", "e", "f"),
      fc: line("f", "c"),
      cd: line("c", "d"),
      da: line("d", "a"),
    },
    constraints: ["fixed a", "horizontal ab", "vertical be", "vertical fc", "horizontal cd", "vertical da"],
    dimensions: { wide: "distance ab = 50", high: "distance da = 30", level: "distance cd = 50" },
  });
  // The same way for the centre and both ends, so this is a pull at the whole bow and not at one
  // of its ends.
  const drag = ["n", "e", "f"].map((pointId) => ({
    pointId,
    target: add2(pointOf(entityMap(eared), pointId) ?? [0, 0], [4, 0]),
  }));
  const { sketch: dragged } = await sketchSolver.solve({ sketch: eared, drag });
  expect(["n", "e", "f"].map((id) => pointOf(entityMap(dragged), id))).toEqual([
    [51, 15],
    [50, 8],
    [50, 22],
  ]);
});

// The frame's corners have a radius of 10, and the window lies 5 further in, which leaves 5 for
// its own corners. These must keep that radius when the side between two of them moves.
test("the corners of a window by offset stay round when one of its sides is dragged", async () => {
  const frame = addRectangle(EMPTY_SKETCH, [-50, -35], [50, 35], { position: true, size: true });
  const rounded = frame.pointIds.reduce((drawn, corner) => {
    const edit = roundSketchCorner(drawn, corner, 10, "fillet");
    return "sketch" in edit ? edit.sketch : drawn;
  }, frame.sketch);
  // Taken before the offset, so that what has an id outside this set belongs to the window.
  const outer = new Set(rounded.entities.map(({ id }) => id));
  const [curveId] = frame.lineIds;
  const framed = offsetSketchCurves(rounded, [{ curveId, distance: 5, single: false }])?.sketch ?? rounded;
  // The window's first two straight sides: the first gets the typed distance from the frame, the
  // second is dragged.
  const [foot, side] = framed.entities.flatMap(({ id, kind }) => (kind === "line" && !outer.has(id) ? [id] : []));
  const sized = addDimension(framed, idAllocator(framed), "distance", [curveId, foot ?? ""], 5);
  const drag = entityPointIds(entityMap(sized).get(side ?? "")).map((pointId) => {
    const place = pointOf(entityMap(sized), pointId) ?? [0, 0];
    // A fifth of the way towards the middle: a side at x = 45 goes to 36, whichever side of the
    // frame it is on.
    return { pointId, target: add2(place, [-0.2 * place[0], 0]) };
  });
  const { sketch: dragged } = await sketchSolver.solve({ sketch: sized, drag });
  const after = entityMap(dragged);
  const corners = dragged.entities.flatMap((each) => (each.kind === "arc" && !outer.has(each.id) ? [each] : []));
  const radii = corners.map(({ center, start }) =>
    dist2(pointOf(after, center) ?? [0, 0], pointOf(after, start) ?? [0, 0]),
  );
  // The leading 2 makes sure that a side with both ends was found and dragged. Without it, an
  // empty drag would leave the radii as they are and pass.
  expect([drag.length, ...radii]).toEqual([2, 5, 5, 5, 5].map((radius) => expect.closeTo(radius, 3)));
});

// Two points are pulled, and the three others that go with them are the rest of the notch. Listing
// what has gone, rather than checking single places, also catches a tooth elsewhere that moves.
test("the side of a round notch takes that along, and nothing else", async () => {
  const drawn = roundComb(10);
  const comb = writtenSketch({ ...drawn, dimensions: { wide: "distance a- = 100" } });
  const drag = ["m1", "m2"].map((pointId) => ({
    pointId,
    target: add2(pointOf(entityMap(comb), pointId) ?? [0, 0], [5, 0]),
  }));
  const after = entityMap((await sketchSolver.solve({ sketch: comb, drag })).sketch);
  // Compared with the written places, with a thousandth allowed for what the solver leaves over.
  // The ids come in the order in which the points were written.
  const gone = Object.entries(drawn.points).filter(([id, place]) => dist2(pointOf(after, id) ?? [0, 0], place) > 1e-3);
  expect(gone.map(([id]) => id)).toEqual(["m1", "m2", "m3", "m4", "m"]);
});

// The middle line ends in the centres of both round ends, whose radius is 5. It goes from -5 to 4,
// so the sides belong at -1 and 9. The upper one starts at a height of 0, which must not hold it
// there, as nothing in the sketch ties it to the axis.
test("a slot that is dragged by its middle line stays as wide, though one side is on the axis of the sketch", async () => {
  const trough = writtenSketch({
    points: { l: [-20, -5], r: [20, -5], p: [-20, -10], q: [20, -10], s: [20, 0], t: [-20, 0] },
    curves: {
      middle: { ...line("l", "r"), construction: true },
      foot: line("p", "q"),
      top: line("s", "t"),
      right: arc("r", "q", "s"),
      left: arc("l", "t", "p"),
    },
    constraints: [
      "tangent foot left",
      "tangent foot right",
      "tangent top left",
      "tangent top right",
      "horizontal foot",
    ],
  });
  const drag = ["l", "r"].map((pointId) => ({
    pointId,
    target: add2(pointOf(entityMap(trough), pointId) ?? [0, 0], [0, 9]),
  }));
  const after = entityMap((await sketchSolver.solve({ sketch: trough, drag })).sketch);
  // One point of each long side is enough: their distance of 10 is the width, and their heights
  // tell that the slot moved by 9.
  expect(["p", "t"].map((id) => pointOf(after, id)?.map((value) => roundTo(value, 6)))).toEqual([
    [-20, -1],
    [-20, 9],
  ]);
});
