/*
 * Checks how the solver moves outlines with arcs when a single size changes. The sketches leave
 * much undetermined, so many solutions would satisfy their constraints; the tests say which of
 * them keeps the shape as one would expect, for example half round, equally thick or about one
 * centre. Each sketch is written as named points, curves, constraints and dimensions, and some are
 * built by spreading another one, so a change to `saddle` or `openRing` reaches the cases derived
 * from it. Most tests resize a sketch and then measure the places of its points, while the table
 * compares whole sets of places.
 */
import { expect, test } from "vitest";

import { cross2, dist2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** Two arches of the same thickness as their feet, about two centres. */
const saddle: WrittenSketch = {
  points: {
    m: [0, 5],
    n: [0, 0],
    a: [-45, 0],
    b: [-20, 0],
    c: [20, 0],
    d: [45, 0],
    e: [45, 5],
    f: [25, 5],
    g: [-25, 5],
    h: [-45, 5],
  },
  curves: {
    ab: line("a", "b"),
    inner: arc("n", "c", "b"),
    cd: line("c", "d"),
    de: line("d", "e"),
    ef: line("e", "f"),
    outer: arc("m", "f", "g"),
    gh: line("g", "h"),
    ha: line("h", "a"),
  },
  constraints: ["ab", "cd", "ef", "gh"].map((id) => `horizontal ${id}`).concat("vertical de", "vertical ha"),
};

/** Its outer arc is less than half round, since it ends above the feet. */
const clamp: WrittenSketch = {
  ...saddle,
  points: {
    m: [0, -0.625],
    n: [0, 0],
    a: [-25, 0],
    b: [-10, 0],
    c: [10, 0],
    d: [35, 0],
    e: [35, 8],
    f: [13.029, 8],
    g: [-13.029, 8],
    h: [-25, 8],
  },
};

/** The section of a lid that is bent upwards. */
const lid: WrittenSketch = {
  points: {
    m: [0, -30],
    n: [0, -21.25],
    a: [-30, 10],
    b: [-30, -15],
    c: [-25, -15],
    d: [-25, 5],
    e: [25, 5],
    f: [25, -15],
    g: [30, -15],
    h: [30, 10],
  },
  curves: {
    outer: arc("m", "h", "a"),
    inner: arc("n", "e", "d"),
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    ef: line("e", "f"),
    fg: line("f", "g"),
    gh: line("g", "h"),
  },
  constraints: ["ab", "cd", "ef", "gh"].map((id) => `vertical ${id}`).concat("horizontal bc", "horizontal fg"),
  dimensions: { thickness: "distance bc = 5" },
};

/** A half round arch, close below the upper side. */
const bridge: WrittenSketch = {
  points: { a: [50, -26], b: [-50, -26], m: [0, -26], c: [-100, -26], d: [-100, 26], e: [100, 26], f: [100, -26] },
  curves: {
    arch: arc("m", "a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    de: line("d", "e"),
    ef: line("e", "f"),
    fa: line("f", "a"),
  },
  constraints: ["horizontal bc", "vertical cd", "horizontal de", "vertical ef", "horizontal fa"],
  dimensions: { span: "distance a b = 100" },
};

/** A bent band with a hole near each end. */
const grip: WrittenSketch = {
  points: { a: [-52, 9], b: [52, 9], m: [0, -45], c: [-52, -17], d: [52, -17], n: [0, -68], p: [-42, 0], q: [42, 0] },
  curves: {
    upper: arc("m", "b", "a"),
    lower: arc("n", "d", "c"),
    ac: line("a", "c"),
    bd: line("b", "d"),
    left: circle("p", 4),
    right: circle("q", 4),
  },
  constraints: ["vertical ac", "vertical bd"],
  dimensions: { height: "distance bd = 26" },
};

/** Half a section: the cap is a quarter of a circle, and overhangs its stem a little. */
const mushroom: WrittenSketch = {
  points: { a: [0, 0], b: [20, 0], c: [20, 25], d: [25, 25], e: [0, 50], m: [0, 25] },
  curves: { ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d"), cap: arc("m", "d", "e"), ea: line("e", "a") },
  constraints: ["coincident a origin", "horizontal ab", "vertical bc", "horizontal cd", "vertical ea"],
  dimensions: { stem: "distance ab = 20", height: "distance bc = 25" },
};

/** An arch above a doorway, almost half round. */
const gate: WrittenSketch = {
  points: {
    a: [-50, 0],
    b: [-12, 0],
    c: [-12, 40],
    m: [0, 39],
    d: [12, 40],
    e: [12, 0],
    f: [50, 0],
    g: [50, 70],
    h: [-50, 70],
  },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    arch: arc("m", "d", "c"),
    de: line("d", "e"),
    ef: line("e", "f"),
    fg: line("f", "g"),
    gh: line("g", "h"),
    ha: line("h", "a"),
  },
  constraints: ["ab", "ef", "gh"]
    .map((id) => `horizontal ${id}`)
    .concat(["bc", "de", "fg", "ha"].map((id) => `vertical ${id}`)),
  dimensions: { jamb: "distance bc = 40" },
};

/** Its round side is nearly a quarter of a circle, as three clicks draw it. */
const shelf: WrittenSketch = {
  points: { a: [0, 0], b: [110, 0], c: [0, 110], m: [7, 7] },
  curves: { ab: line("a", "b"), round: arc("m", "b", "c"), ca: line("c", "a") },
  constraints: ["coincident a origin", "horizontal ab", "vertical ca"],
};

/** A cradle of nearly half a turn between two slanting legs, above a hole. */
const cradle: WrittenSketch = {
  points: { a: [0, 0], b: [160, 0], c: [120, 90], d: [40, 90], m: [80, 95], p: [80, 27.5] },
  curves: {
    ab: line("a", "b"),
    bc: line("b", "c"),
    bow: arc("m", "d", "c"),
    da: line("d", "a"),
    hole: circle("p", 20),
  },
  constraints: ["coincident a origin", "horizontal ab"],
};

/** Both its lobes are half round. */
const heart: WrittenSketch = {
  points: { a: [0, -60], b: [40, 0], c: [0, 0], d: [-40, 0], m: [20, 0], n: [-20, 0] },
  curves: { ab: line("a", "b"), right: arc("m", "b", "c"), left: arc("n", "c", "d"), da: line("d", "a") },
  dimensions: { width: "distance b d = 80", height: "distance a c = 60" },
};

/** The section of a boat, whose inner side has the same centres. */
const hull: WrittenSketch = {
  points: {
    a: [-50, 60],
    b: [50, 60],
    c: [0, 0],
    m: [1.4, 52],
    n: [-1.4, 52],
    d: [-47.363, 57],
    e: [47.363, 57],
    f: [0, 3.001],
    o: [1.4, 52],
    p: [-1.4, 52],
  },
  curves: {
    ab: line("a", "b"),
    left: arc("m", "a", "c"),
    right: arc("n", "c", "b"),
    de: line("d", "e"),
    innerLeft: arc("o", "d", "f"),
    innerRight: arc("p", "f", "e"),
  },
  constraints: ["coincident c origin", "horizontal ab", "horizontal de"],
};

/** Its outer radius is 50, the inner one 30. */
const openRing: WrittenSketch = {
  points: { m: [0, 0], n: [0, 1], a: [14, -48], b: [-14, -48], c: [14, -25.533], d: [-14, -25.533] },
  curves: { outer: arc("m", "a", "b"), inner: arc("n", "c", "d"), ac: line("a", "c"), bd: line("b", "d") },
  constraints: ["vertical ac", "vertical bd"],
};

/** A wrench for round filters: a ring that is open at the top, whose arcs were drawn about nearly one centre. */
const wrench: WrittenSketch = {
  points: { a: [-35.1, 40.5], b: [35.1, 40.5], m: [0, 17.5], c: [45.1, 40.5], d: [-45.1, 40.5], n: [0, 16.9] },
  curves: { inner: arc("m", "a", "b"), bc: line("b", "c"), outer: arc("n", "d", "c"), da: line("d", "a") },
  constraints: ["horizontal bc", "horizontal da"],
};

/** Three clicks drew its round head, not quite smoothly. */
const opener: WrittenSketch = {
  points: { a: [-60, -12], b: [42.7, -34], m: [40.7, 0], c: [42.7, 34], d: [-60, 12] },
  curves: { ab: line("a", "b"), head: arc("m", "b", "c"), cd: line("c", "d"), da: line("d", "a") },
  constraints: ["vertical da"],
  dimensions: { side: "distance ab = 105.03" },
};

/** A gasket: a round boss between two lugs. Its slanting sides only nearly touch the arcs. */
const gasket: WrittenSketch = {
  points: {
    m: [0, 0],
    a: [15, 20],
    b: [-15, 20],
    c: [-15, -20],
    d: [15, -20],
    n: [-45, 0],
    e: [-45, 10],
    f: [-45, -10],
    o: [45, 0],
    g: [45, -10],
    h: [45, 10],
  },
  curves: {
    top: arc("m", "a", "b"),
    be: line("b", "e"),
    left: arc("n", "e", "f"),
    fc: line("f", "c"),
    bottom: arc("m", "c", "d"),
    dg: line("d", "g"),
    right: arc("o", "g", "h"),
    ha: line("h", "a"),
  },
  constraints: ["coincident m origin"],
};

// The centres are drawn 0.6 apart, at heights 17.5 and 16.9, and no constraint joins them. The end
// between the arcs shrinks from 10 to 6, which could easily be met by pushing one centre away.
test("arcs about one middle keep it when an end between them gets another width", async () => {
  const { m = [0, 0], n = [0, 0] } = await resizedPlaces(wrench, "distance bc = 6");
  expect(dist2(m, n)).toBeLessThan(1);
});

// The ends are drawn 50 apart and the waist between the two bows is about 21.9: the upper centre
// is at 50 and its radius is √(25² + 30²) ≈ 39.05, which leaves 10.95 above the middle line. Half
// of the waist is therefore just under 11, the bound below.
test("a link keeps more than half of its waist when its ends go further apart", async () => {
  const link: WrittenSketch = {
    points: {
      m: [-25, 0],
      a: [-25, 20],
      b: [-25, -20],
      n: [25, 0],
      c: [25, -20],
      d: [25, 20],
      o: [0, 50],
      p: [0, -50],
    },
    curves: {
      left: arc("m", "a", "b"),
      low: arc("p", "c", "b"),
      right: arc("n", "c", "d"),
      high: arc("o", "a", "d"),
    },
    dimensions: { end: "radius left = 20" },
  };
  const { a = [0, 0], o = [0, 0] } = await resizedPlaces(link, "distance m n = 75");
  // The lowest point of the upper bow is its centre less its radius. Doubling that takes the
  // middle of the link to be still at height 0 and the lower bow to mirror the upper one.
  const waist = 2 * (o[1] - dist2(a, o));
  expect(waist).toBeGreaterThan(11);
});

// The head is drawn with a radius of about 34.06 and a chord of 68, so its centre is only 2 away
// from the chord and it is nearly half round.
test("a round head stays round when it gets a larger radius", async () => {
  const { b = [0, 0], c = [0, 0] } = await resizedPlaces(opener, "radius head = 44");
  // A full half circle of radius 44 would have a chord of 88. Had the ends stayed 68 apart, the
  // centre would be almost 28 away from the chord, and the head would be far from half round.
  expect(dist2(b, c)).toBeGreaterThan(85);
});

// Each row gives a sketch, the size to set and the points that move. In the clamp the inner radius
// goes from 10 to 20 and the outer one from 15.625 to 25.625, so that the band stays 5 thick at
// its top while its feet stay 15 and 25 wide. In the gate the doorway widens from 24 to 36, and
// the arch's centre goes from 1 to 1.5 below its ends, which keeps the arch the same part of a
// circle.
test.each<[what: string, WrittenSketch, size: string, Record<string, Vec2>]>([
  [
    "the outer arch of a saddle gets wider with the inner one",
    saddle,
    "distance b c = 50",
    { a: [-50, 0], b: [-25, 0], c: [25, 0], d: [50, 0], e: [50, 5], f: [30, 5], g: [-30, 5], h: [-50, 5] },
  ],
  [
    "half a ring stays one about a thicker pipe, though its feet differ",
    clamp,
    "radius inner = 20",
    { a: [-35, 0], b: [-20, 0], c: [20, 0], d: [45, 0], e: [45, 8], f: [24.13, 8], g: [-24.13, 8], h: [-35, 8] },
  ],
  [
    "an arch stays half round when its block gets higher",
    bridge,
    "distance ef = 80",
    { a: [50, -40], b: [-50, -40], m: [0, -40], c: [-100, -40], d: [-100, 40], e: [100, 40], f: [100, -40] },
  ],
  ["a cap stays a quarter of a circle", mushroom, "radius cap = 32", { d: [32, 25], e: [0, 57] }],
  [
    "an arch gets higher with a wider doorway",
    gate,
    "distance bc de = 36",
    { b: [-18, 0], c: [-18, 40], m: [0, 38.5], d: [18, 40], e: [18, 0] },
  ],
  [
    "a quarter round shelf gets as deep as wide",
    shelf,
    "distance ab = 150",
    { b: [150, 0], c: [0, 150], m: [9.545, 9.545] },
  ],
  [
    "a cradle stays between its legs when these close up",
    cradle,
    "distance ab = 100",
    { b: [100, 0], c: [87.353, 79.843], d: [12.647, 79.843], m: [50, 95], p: [50, 27.5] },
  ],
  [
    "the boss of a gasket stays as large when its lugs go further apart",
    gasket,
    "distance n o = 130",
    {
      a: [12.812, 21.468],
      b: [-12.812, 21.468],
      c: [-12.812, -21.468],
      d: [12.812, -21.468],
      n: [-65, 0],
      e: [-65, 10],
      f: [-65, -10],
      o: [65, 0],
      g: [65, -10],
      h: [65, 10],
    },
  ],
  [
    "both lobes of a heart get as large as one",
    heart,
    "radius right = 26",
    { a: [-6, -60], b: [34, 21.909], c: [-6, 0], d: [-46, 21.909], m: [20, 0], n: [-32, 0] },
  ],
  [
    "an open ring gets larger about its middle, as thick as it was",
    openRing,
    "radius outer = 60",
    { a: [14, -58.344], b: [-14, -58.344], c: [14, -35.877], d: [-14, -35.877] },
  ],
  [
    "the strap of a clamp whose curves have one centre stays as thick round a larger bore",
    {
      ...openRing,
      points: { m: [0, 0], a: [14, -48], b: [-14, -48], c: [14, -26.533], d: [-14, -26.533] },
      curves: { ...openRing.curves, inner: arc("m", "c", "d") },
    },
    "radius inner = 40",
    { a: [14, -58.344], b: [-14, -58.344], c: [14, -37.47], d: [-14, -37.47] },
  ],
])("%s", async (_what, drawn, size, moved) => {
  // Points that a row doesn't list must be exactly where they were drawn, so each row also checks
  // what stays. The comparison has no tolerance; new rows need the places with the decimals that
  // resizedPlaces gives.
  expect(await resizedPlaces(drawn, size)).toEqual({ ...drawn.points, ...moved });
});

// Three clicks drew these arcs, a little off the angle that they were meant to have.
test.each<[what: string, WrittenSketch, size: string, joint: readonly string[]]>([
  [
    "the round end of a slot",
    {
      points: { a: [-2, 0], b: [2, 0], c: [2, 11.7], d: [-2, 11.7], m: [0, 11.5] },
      curves: { ab: line("a", "b"), bc: line("b", "c"), end: arc("m", "c", "d"), da: line("d", "a") },
      constraints: ["horizontal ab", "vertical bc", "vertical da"],
    },
    "distance bc da = 5.5",
    ["m", "c", "b"],
  ],
  [
    "the base of a cam",
    {
      points: { a: [-14, 5], d: [-5, 28], b: [14, 5], c: [5, 28], m: [0, -0.1], n: [0, 26.2], o: [0, 0] },
      curves: {
        da: line("d", "a"),
        bc: line("b", "c"),
        base: arc("m", "a", "b"),
        nose: arc("n", "c", "d"),
        bore: circle("o", 6),
      },
      constraints: ["coincident o origin"],
      dimensions: { nose: "distance c d = 10", reach: "distance o d = 28.443" },
    },
    "radius base = 19",
    ["m", "b", "c"],
  ],
])("%s meets a side at the same angle when a size changes", async (_what, drawn, size, joint) => {
  // The signed angle from the radius at the joint to the side that leaves there; a smooth joint
  // would give a quarter turn. The names in `joint` are the arc's centre, the shared end and the
  // side's other end, in this order.
  const angleIn = (places: Record<string, Vec2>): number => {
    const [center = [0, 0], end = [0, 0], other = [0, 0]] = joint.map((id) => places[id]);
    const [radius, side] = [sub2(end, center), sub2(other, end)];
    return Math.atan2(cross2(radius, side), dot2(radius, side));
  };
  // One decimal allows a difference of 0.05. The slot is drawn at about -1.67, which is 0.1 past a
  // quarter turn, so straightening the joint to -1.57 would fail as well.
  expect(angleIn(await resizedPlaces(drawn, size))).toBeCloseTo(angleIn(drawn.points), 1);
});

// The width goes from 80 to 30, so that half round lobes would shrink from a radius of 20 to 7.5,
// hardly more than their holes of 5.
test("a heart with a hole in each lobe keeps its dent when it gets narrower", async () => {
  // The holes use the centres of the lobes as their own, so they move with them. Of the dimensions
  // only the height is kept, as the width is what the test sets.
  const pierced: WrittenSketch = {
    ...heart,
    curves: { ...heart.curves, one: circle("m", 5), other: circle("n", 5) },
    dimensions: { height: "distance a c = 60" },
  };
  const { m = [0, 0], c = [0, 0] } = await resizedPlaces(pierced, "distance b d = 30");
  // The top of the right lobe is its centre plus its radius, and the dent is at c. Drawn, the
  // difference is 20; near 0 the lobes would have flattened into the dent.
  expect(m[1] + dist2(m, c) - c[1]).toBeGreaterThan(5);
});

// The deck narrows from 100 to 60. The sides could meet that by keeping their radius and turning
// further inwards, which would lift the deck.
test("a hull bends its sides for a narrower deck, and goes on round no further", async () => {
  const { a: corner = [] } = await resizedPlaces(hull, "distance ab = 60");
  // The corner is drawn at a height of 60, so it may rise by less than 15.
  expect(corner[1]).toBeLessThan(75);
});

// The seat has a radius of √(9² + 12²) = 15 and its opening is 18 wide.
test("a round seat gets smaller with its block", async () => {
  // It is wider inside than at its opening.
  const clip = writtenSketch({
    points: { a: [-20, 0], b: [20, 0], c: [20, 30], d: [9, 30], e: [-9, 30], f: [-20, 30], m: [0, 18] },
    curves: {
      ab: line("a", "b"),
      bc: line("b", "c"),
      cd: line("c", "d"),
      seat: arc("m", "e", "d"),
      ef: line("e", "f"),
      fa: line("f", "a"),
    },
    constraints: ["horizontal ab", "vertical bc", "horizontal cd", "horizontal ef", "vertical fa"],
    dimensions: { d: "distance ab = 24" },
  });
  // The block is drawn 40 wide but its dimension already says 24, so solving the sketch as written
  // is the resize. No earlier solve brings the drawing in line with the dimension first.
  const { sketch: solved } = await sketchSolver.solve({ sketch: clip });
  const [seat = [0, 0], end = [0, 0]] = ["m", "e"].map((id) => pointOf(entityMap(solved), id));
  // Half of the new width is 12. The centre's offset plus the radius has to stay below it, or the
  // seat would break through a side; the drawn radius of 15 would. This counts on the block
  // staying centred about x = 0.
  expect(Math.abs(seat[0]) + dist2(seat, end)).toBeLessThan(12);
});

// Only the left side gets the new length, from 25 to 35, and no constraint ties the right side to
// it. The upper corners keep their height, so both lower ends must go down by 10, from -15 to -25.
test("a bent lid gets higher on both sides", async () => {
  const { b, g } = await resizedPlaces(lid, "distance ab = 35");
  expect([b, g]).toEqual([
    [-30, -25],
    [30, -25],
  ]);
});

// The band is drawn with a span of 104, so one case closes it up and the other pulls it apart. The
// holes have no constraint that holds them between the arcs.
test.each([80, 150])("the holes of a bent band stay within it at a span of %d", async (span) => {
  const places = await resizedPlaces(grip, `distance a b = ${span}`);
  const { m = [0, 0], n = [0, 0], b = [0, 0], d = [0, 0], q = [0, 0] } = places;
  // The hole has a radius of 4, so its centre has to be more than 4 inside the upper arc, and in
  // the next check more than 4 outside the lower one. Drawn, these gaps are about 13.4 and 7.1.
  expect(dist2(m, b) - dist2(m, q)).toBeGreaterThan(4);
  expect(dist2(n, q) - dist2(n, d)).toBeGreaterThan(4);
  // The band gets no thicker.
  expect(m[1] + dist2(m, b) - n[1] - dist2(n, d)).toBeLessThan(27);
});

// The rims have radii 90 and 130 and the groove 115, so it runs 15 inside the outer rim.
test("the groove of a curved track bends as its rims do", async () => {
  const [x, y] = [Math.sin(0.4), Math.cos(0.4)];
  // A point at the given radius about (0, -100), 0.4 radians to the left (-1) or the right (1) of
  // straight up. Points with the same side thus lie on one straight line through the centre, as
  // the sides of the track do.
  const along = (radius: number, side: number): Vec2 => [side * radius * x, radius * y - 100];
  // The three arcs have centres of their own that merely coincide in the drawing. The groove's
  // ends are held on the sides, but they can slide along them, and nothing sets the groove's
  // radius.
  const track: WrittenSketch = {
    points: {
      m: [0, -100],
      n: [0, -100],
      o: [0, -100],
      a: along(90, -1),
      b: along(90, 1),
      c: along(130, 1),
      d: along(130, -1),
      e: along(115, 1),
      f: along(115, -1),
    },
    curves: {
      inner: arc("m", "b", "a"),
      right: line("b", "c"),
      outer: arc("n", "c", "d"),
      left: line("d", "a"),
      groove: arc("o", "e", "f"),
    },
    constraints: ["pointOnObject e right", "pointOnObject f left"],
  };
  const { n = [0, 0], o = [0, 0], c = [0, 0], e = [0, 0] } = await resizedPlaces(track, "radius outer = 180");
  // With the outer radius at 180, the groove should get about 165. Zero decimals allow a
  // difference of 0.5.
  expect(dist2(n, c) - dist2(o, e)).toBeCloseTo(15, 0);
});

// The outer arc has a radius of 32.5 over a chord of 60, and the wall is 4 thick both along the
// bow and at its flat side.
test("a bow with a thin wall stays a bow when it gets flatter", async () => {
  const bows: WrittenSketch = {
    points: { a: [0, 50], b: [60, 50], m: [30, 37.5], c: [6.762, 54], d: [53.238, 54], n: [30, 37.5] },
    curves: { outer: arc("m", "b", "a"), ba: line("b", "a"), dc: line("d", "c"), inner: arc("n", "d", "c") },
    constraints: ["horizontal ba"],
  };
  const { b = [0, 0], m = [0, 0] } = await resizedPlaces(bows, "radius outer = 40");
  // A chord of 65 puts the centre √(40² − 32.5²) ≈ 23.3 below it, so the bow rises 16.7 above its
  // chord instead of 20. The larger radius is thus shared between a wider and a flatter bow; both
  // figures may be off by 0.5.
  expect([b[0], m[1]]).toEqual([expect.closeTo(65, 0), expect.closeTo(26.5, 0)]);
});

// The seat has its centre at a height of 15 and a radius of 10, which leaves a floor of 5.
test("below a round seat that gets larger, most of the floor is left", async () => {
  const bracket: WrittenSketch = {
    points: {
      a: [0, 0],
      b: [55, 0],
      c: [55, 15],
      d: [50, 15],
      m: [40, 15],
      e: [30, 15],
      f: [25, 15],
      g: [25, 10],
      h: [0, 10],
    },
    curves: {
      ab: line("a", "b"),
      bc: line("b", "c"),
      cd: line("c", "d"),
      seat: arc("m", "e", "d"),
      ef: line("e", "f"),
      fg: line("f", "g"),
      gh: line("g", "h"),
      ha: line("h", "a"),
    },
    constraints: ["coincident a origin", ...["ab", "cd", "ef", "gh"].map((id) => `horizontal ${id}`)].concat(
      ["bc", "fg", "ha"].map((id) => `vertical ${id}`),
    ),
    dimensions: { length: "distance ab = 55" },
  };
  const { m = [0, 0] } = await resizedPlaces(bracket, "radius seat = 14");
  // If the centre stayed at 15, a radius of 14 would leave a floor of only 1. More than 3.4 means
  // that the rim has to rise with the seat.
  expect(m[1] - 14).toBeGreaterThan(3.4);
});

// The outer end h is drawn 2 above the inner end c. Raising fg from 16 to 24 sets one outer end
// only.
test("a bow between two arcs stays as thick when its ends are raised", async () => {
  const handle: WrittenSketch = {
    points: {
      a: [-68, 0],
      b: [-59, 0],
      c: [-59, 14],
      m: [0, -168.25],
      d: [59, 14],
      e: [59, 0],
      f: [68, 0],
      g: [68, 16],
      n: [0, -158.24],
      h: [-68, 16],
    },
    curves: {
      ab: line("a", "b"),
      bc: line("b", "c"),
      inner: arc("m", "d", "c"),
      de: line("d", "e"),
      ef: line("e", "f"),
      fg: line("f", "g"),
      outer: arc("n", "g", "h"),
      ha: line("h", "a"),
    },
    constraints: ["horizontal ab", "horizontal ef", ...["bc", "de", "fg", "ha"].map((id) => `vertical ${id}`)],
    dimensions: { foot: "distance ab = 9", apart: "distance b e = 118" },
  };
  const { c = [0, 0], h = [0, 0] } = await resizedPlaces(handle, "distance fg = 24");
  // As no dimension holds the inner ends, they should rise as far as the outer ones do. If they
  // stayed at 14, the difference would grow to 10.
  expect(h[1] - c[1]).toBeCloseTo(2, 1);
});

// The feet widen from 15 to 22 within a fixed width of 100, so the opening between them shrinks
// from 70 to 56 while the outer arc keeps its span.
test("an arched handle stays about as high when its feet get wide", async () => {
  const handle: WrittenSketch = {
    points: {
      a: [-50, 0],
      b: [-50, -20],
      c: [-35, -20],
      d: [-35, 0],
      m: [0, -20.625],
      e: [35, 0],
      f: [35, -20],
      g: [50, -20],
      h: [50, 0],
      n: [0, -26.667],
    },
    curves: {
      ab: line("a", "b"),
      bc: line("b", "c"),
      cd: line("c", "d"),
      inner: arc("m", "e", "d"),
      ef: line("e", "f"),
      fg: line("f", "g"),
      gh: line("g", "h"),
      outer: arc("n", "h", "a"),
    },
    constraints: ["horizontal bc", "horizontal fg", ...["ab", "cd", "ef", "gh"].map((id) => `vertical ${id}`)],
    dimensions: { width: "distance b g = 100" },
  };
  const { n = [0, 0], h = [0, 0] } = await resizedPlaces(handle, "distance bc = 22");
  // The top of the outer arc above its ends. Drawn, it is -26.667 + 56.667 − 0 = 30, so the bounds
  // of 25 and 32 let it sink a little more than rise.
  const height = n[1] + dist2(n, h) - h[1];
  expect(height).toBeGreaterThan(25);
  expect(height).toBeLessThan(32);
});
