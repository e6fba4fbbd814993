/*
 * Runs drawings through the sketch solver with one size changed, and compares where their points
 * end with places worked out from the geometry. The drawings have lines that end on a disc or an
 * arc, and `reach` gives where such a line meets the rim, in the drawings as well as in many of
 * the expected places. The table names only the points that should move; the other ones are
 * expected where they were drawn. Rounded handles take a longer way, as their corners are rounded
 * at the old size before that is changed. The wing is held only loosely, to within a few
 * millimetres.
 */
import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { length2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { roundSketchCorner } from "#foundation/sketch-edit/corner/round-corner.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/**
 * Drawn, solved and expected places all pass through here, so that differences far below the
 * fourth decimal don't matter and toEqual will do. An id without a point gives undefined instead
 * of an error, which then differs from the pair that is expected.
 */
const placesIn = (sketch: Sketch, ids: readonly string[]) =>
  Object.fromEntries(ids.map((id) => [id, pointOf(entityMap(sketch), id)?.map((value) => roundTo(value, 4))]));

/** Where a level line meets a circle of this radius, from its centre. */
const reach = (radius: number, height: number): number => Math.sqrt(radius ** 2 - height ** 2);

/** The head of a paddle, a circle of 40 mm trimmed inside of its handle, which is 20 mm wide and ends 80 mm from its centre. */
const paddle = (x: number, y: number): WrittenSketch => ({
  points: {
    m: [x, y],
    a: [x + reach(20, 10), y + 10],
    b: [x + 80, y + 10],
    c: [x + 80, y - 10],
    d: [x + reach(20, 10), y - 10],
  },
  curves: { head: arc("m", "a", "d"), top: line("a", "b"), end: line("b", "c"), foot: line("c", "d") },
  constraints: ["horizontal top", "vertical end", "horizontal foot"],
});

/**
 * Curves and constraints are those of the paddle, only the points are replaced. With the centre at
 * a height of 45, the upper side passes it at 56 - 45 = 11 and the lower one at 45 - 36 = 9. The
 * handle is still 20 mm wide, but its middle lies 1 mm above that of the head.
 */
const crooked: WrittenSketch = {
  ...paddle(30, 45),
  points: { m: [30, 45], a: [30 + reach(20, 11), 56], b: [110, 56], c: [110, 36], d: [30 + reach(20, 9), 36] },
};

/** The same one upright, with the length of its handle typed. */
const hanging: WrittenSketch = {
  points: {
    m: [30, 145],
    a: [40, 145 - reach(20, 10)],
    b: [40, 65],
    c: [20, 65],
    d: [20, 145 - reach(20, 10)],
  },
  curves: { head: arc("m", "a", "d"), right: line("a", "b"), end: line("b", "c"), left: line("c", "d") },
  constraints: ["vertical right", "horizontal end", "vertical left"],
  dimensions: { length: `distance right = ${80 - reach(20, 10)}` },
};

/** A bore of 40 mm with a keyway that is 10 mm wide. */
const bore: WrittenSketch = {
  points: { m: [0, 0], a: [reach(20, 5), 5], b: [28, 5], c: [28, -5], d: [reach(20, 5), -5] },
  curves: { head: arc("m", "a", "d"), top: line("a", "b"), end: line("b", "c"), foot: line("c", "d") },
  constraints: ["coincident m origin", "horizontal top", "vertical end", "horizontal foot"],
};

/**
 * Where the bore ends up with a diameter of 26 mm. Its sides stay at 5 and -5, so they meet the
 * rim at reach(13, 5) = 12 rather than at about 19.365. The keyway was 28 - 19.365 = 8.635 deep,
 * and adding this to the new 12 puts its floor at about 20.635.
 */
const smallerBore: Readonly<Record<string, Vec2>> = {
  a: [reach(13, 5), 5],
  b: [28 - reach(20, 5) + reach(13, 5), 5],
  c: [28 - reach(20, 5) + reach(13, 5), -5],
  d: [reach(13, 5), -5],
};

/** Two such heads of 40 and 30 mm, 100 mm apart. */
const dumbbell: WrittenSketch = {
  points: {
    m: [30, 40],
    n: [130, 40],
    a: [30 + reach(20, 6), 46],
    b: [130 - reach(15, 6), 46],
    c: [130 - reach(15, 6), 34],
    d: [30 + reach(20, 6), 34],
  },
  curves: { head: arc("m", "a", "d"), tail: arc("n", "c", "b"), top: line("a", "b"), foot: line("c", "d") },
  constraints: ["horizontal top", "horizontal foot"],
};

/** A plate whose long sides run on into the head, which was trimmed between them. */
const fan: WrittenSketch = {
  points: {
    m: [90, 0],
    a: [90 - reach(20, 10), 10],
    b: [90 - reach(20, 10), -10],
    e: [0, -10],
    f: [80, -10],
    g: [80, 10],
    h: [0, 10],
  },
  curves: { head: arc("m", "b", "a"), foot: line("e", "f"), top: line("g", "h"), end: line("h", "e") },
  constraints: ["horizontal foot", "horizontal top", "vertical end", "pointOnObject a top", "pointOnObject b foot"],
};

/** A shaft of 20 mm with two flats, 12 mm apart. */
const flattened: WrittenSketch = {
  points: { m: [30, 45], a: [38, 51], b: [22, 51], c: [22, 39], d: [38, 39] },
  curves: { head: arc("m", "d", "a"), left: arc("m", "b", "c"), top: line("a", "b"), foot: line("c", "d") },
  constraints: ["horizontal top", "horizontal foot", "pointOnObject b head"],
};

/** Two spokes of 8 mm, on both sides of a hub of 30 mm. */
const spokes: WrittenSketch = {
  points: {
    m: [0, 0],
    a: [reach(15, 4), 4],
    b: [40, 4],
    c: [-reach(15, 4), 4],
    d: [-40, 4],
    e: [reach(15, 4), -4],
    f: [40, -4],
    g: [-reach(15, 4), -4],
    h: [-40, -4],
  },
  curves: {
    hub: circle("m", 15),
    top: line("a", "b"),
    leftTop: line("c", "d"),
    foot: line("e", "f"),
    leftFoot: line("g", "h"),
  },
  constraints: [
    "coincident m origin",
    ...["a", "c", "e", "g"].map((end) => `pointOnObject ${end} hub`),
    ...["top", "leftTop", "foot", "leftFoot"].map((side) => `horizontal ${side}`),
  ],
};

/** A boss of 50 mm, and lugs with round ends that aren't joined. */
const flange: WrittenSketch = {
  points: {
    m: [0, 0],
    n: [-40, 0],
    o: [40, 0],
    a: [-reach(25, 10), 10],
    b: [-40, 10],
    c: [-40, -10],
    d: [-reach(25, 10), -10],
    e: [reach(25, 10), 10],
    f: [40, 10],
    g: [40, -10],
    h: [reach(25, 10), -10],
  },
  curves: {
    boss: circle("m", 25),
    ab: line("a", "b"),
    left: arc("n", "b", "c"),
    cd: line("c", "d"),
    ef: line("e", "f"),
    right: arc("o", "g", "f"),
    gh: line("g", "h"),
  },
  constraints: [
    "coincident m origin",
    ...["a", "d", "e", "h"].map((end) => `pointOnObject ${end} boss`),
    ...["ab", "cd", "ef", "gh"].map((side) => `horizontal ${side}`),
  ],
};

/** A ring of 28 mm on a base 60 mm wide and 10 mm high. */
const ring: WrittenSketch = {
  points: {
    e: [5, 10],
    f: [65, 10],
    g: [65, 20],
    a: [35 + reach(14, 10), 20],
    m: [35, 30],
    b: [35 - reach(14, 10), 20],
    h: [5, 20],
  },
  curves: {
    foot: line("e", "f"),
    right: line("f", "g"),
    top: line("g", "a"),
    head: arc("m", "a", "b"),
    rest: line("b", "h"),
    left: line("h", "e"),
  },
  constraints: [
    "horizontal foot",
    "vertical right",
    "horizontal top",
    "vertical left",
    "pointOnObject b top",
    "pointOnObject h top",
  ],
};

/** The head of a wrench of 40 mm with a mouth at its upper side, on a handle of 12 mm. */
const wrench: WrittenSketch = {
  points: {
    m: [0, 0],
    a: [reach(20, 6), 6],
    b: [100, 6],
    c: [100, -6],
    d: [reach(20, 6), -6],
    e: [-8, reach(20, 8)],
    f: [-8, 4],
    g: [8, 4],
    h: [8, reach(20, 8)],
  },
  curves: {
    right: arc("m", "a", "h"),
    left: arc("m", "e", "d"),
    top: line("a", "b"),
    end: line("b", "c"),
    foot: line("c", "d"),
    jaw: line("e", "f"),
    back: line("f", "g"),
    otherJaw: line("g", "h"),
  },
  constraints: [
    ...["top", "foot", "back"].map((side) => `horizontal ${side}`),
    ...["end", "jaw", "otherJaw"].map((side) => `vertical ${side}`),
  ],
};

/** The same with its mouth opposite the handle, as it is left when a circle was trimmed at both. */
const spanner: WrittenSketch = {
  ...wrench,
  points: {
    m: [0, 0],
    a: [reach(20, 5), 5],
    b: [100, 5],
    c: [100, -5],
    d: [reach(20, 5), -5],
    e: [-reach(20, 5), -5],
    f: [-5, -5],
    g: [-5, 5],
    h: [-reach(20, 5), 5],
  },
  constraints: [
    ...["top", "foot", "jaw", "otherJaw"].map((side) => `horizontal ${side}`),
    ...["end", "back"].map((side) => `vertical ${side}`),
    "pointOnObject a left",
  ],
};

/** A boss of 40 mm with a lug on both sides. */
const boss: WrittenSketch = {
  points: {
    m: [0, 0],
    a: [reach(20, 6), 6],
    b: [32, 6],
    c: [32, -6],
    d: [reach(20, 6), -6],
    e: [-reach(20, 6), -6],
    f: [-32, -6],
    g: [-32, 6],
    h: [-reach(20, 6), 6],
  },
  curves: {
    upper: arc("m", "a", "h"),
    lower: arc("m", "e", "d"),
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    ef: line("e", "f"),
    fg: line("f", "g"),
    gh: line("g", "h"),
  },
  constraints: [...["ab", "cd", "ef", "gh"].map((side) => `horizontal ${side}`), "vertical bc", "vertical fg"],
};

// Each row gives a drawing, the size that is set, and only the points that move. For the crooked
// handle, 4 mm more are nearly halved: its sides go from 11 and 9 to about 12.79 and 11.21 from
// the centre, and so a is at 30 + reach(20, 12.79), or 45.379. For the ring that moves, `rest` of
// 30 mm puts b at 35, which is reach(14, 10), about 9.8, further right. The base gets longer by
// twice as much, from 60 to 79.6, and its middle of 44.8 is again below the centre of the ring.
test.each<[what: string, drawn: WrittenSketch, size: string, moved: Readonly<Record<string, Vec2>>]>([
  [
    "a handle keeps its width when its head gets larger",
    paddle(0, 0),
    "diameter head = 50",
    { a: [reach(25, 10), 10], d: [reach(25, 10), -10] },
  ],
  [
    "a handle that is only tied to its head keeps its width",
    {
      points: { ...paddle(0, 0).points, e: [reach(20, 10), 10], f: [reach(20, 10), -10] },
      curves: { ...paddle(0, 0).curves, head: arc("m", "e", "f") },
      constraints: [...(paddle(0, 0).constraints ?? []), "coincident a e", "coincident f d"],
    },
    "diameter head = 50",
    {
      a: [reach(25, 10), 10],
      d: [reach(25, 10), -10],
      e: [reach(25, 10), 10],
      f: [reach(25, 10), -10],
    },
  ],
  [
    "a handle keeps its width and place when its head gets larger away from the axes",
    paddle(30, 45),
    "diameter head = 50",
    { a: [30 + reach(25, 10), 55], d: [30 + reach(25, 10), 35] },
  ],
  [
    "a handle of a typed length keeps its width when its head gets larger",
    hanging,
    "diameter head = 50",
    {
      a: [40, 145 - reach(25, 10)],
      b: [40, 65 + reach(20, 10) - reach(25, 10)],
      c: [20, 65 + reach(20, 10) - reach(25, 10)],
      d: [20, 145 - reach(25, 10)],
    },
  ],
  [
    "a handle a bit beside the middle of its head gets wider to both sides",
    crooked,
    "distance end = 24",
    { a: [45.379, 57.7862], b: [110, 57.7862], c: [110, 33.7862], d: [46.5605, 33.7862] },
  ],
  [
    "a head stays as it is when its handle gets longer",
    paddle(30, 45),
    "distance top = 75",
    { b: [30 + reach(20, 10) + 75, 55], c: [30 + reach(20, 10) + 75, 35] },
  ],
  [
    "both heads of a handle stay in place when one gets larger",
    dumbbell,
    "diameter tail = 40",
    { b: [130 - reach(20, 6), 46], c: [130 - reach(20, 6), 34] },
  ],
  [
    "a keyway stays as deep when the bore of a wheel gets smaller",
    { ...bore, curves: { ...bore.curves, rim: circle("m", 70) } },
    "diameter head = 26",
    smallerBore,
  ],
  [
    "a head that a plate runs into stays in place when it gets larger",
    fan,
    "diameter head = 50",
    { a: [90 - reach(25, 10), 10], b: [90 - reach(25, 10), -10] },
  ],
  [
    "a handle gets thinner on both sides of a head with a mouth",
    wrench,
    "distance end = 8",
    { a: [reach(20, 4), 4], b: [100, 4], c: [100, -4], d: [reach(20, 4), -4] },
  ],
  [
    "lugs stay where they are on a boss that gets larger",
    boss,
    "radius upper = 24",
    {
      a: [reach(24, 6), 6],
      d: [reach(24, 6), -6],
      e: [-reach(24, 6), -6],
      h: [-reach(24, 6), 6],
    },
  ],
  [
    "a mouth stays as deep in a larger head",
    spanner,
    "radius left = 28",
    {
      a: [reach(28, 5), 5],
      d: [reach(28, 5), -5],
      e: [-reach(28, 5), -5],
      f: [-5 + reach(20, 5) - reach(28, 5), -5],
      g: [-5 + reach(20, 5) - reach(28, 5), 5],
      h: [-reach(28, 5), 5],
    },
  ],
  [
    "a spoke gets wider to both sides, and the opposite one as wide",
    spokes,
    "distance top foot = 14",
    {
      a: [reach(15, 7), 7],
      b: [40, 7],
      c: [-reach(15, 7), 7],
      d: [-40, 7],
      e: [reach(15, 7), -7],
      f: [40, -7],
      g: [-reach(15, 7), -7],
      h: [-40, -7],
    },
  ],
  [
    "both lugs of a flange go as far out when they are set further apart",
    flange,
    "distance n o = 110",
    { n: [-55, 0], b: [-55, 10], c: [-55, -10], o: [55, 0], f: [55, 10], g: [55, -10] },
  ],
  [
    "a ring stays in place on its base when it gets larger",
    ring,
    "diameter head = 40",
    { a: [35 + reach(20, 10), 20], b: [35 - reach(20, 10), 20] },
  ],
  [
    "a ring moves along its base as it is, and stays in the middle of that",
    ring,
    "distance rest = 30",
    {
      a: [35 + 2 * reach(14, 10), 20],
      m: [35 + reach(14, 10), 30],
      b: [35, 20],
      f: [65 + 2 * reach(14, 10), 10],
      g: [65 + 2 * reach(14, 10), 20],
    },
  ],
  [
    "a ring gets higher, and its base doesn't",
    ring,
    "distance m foot = 22",
    { a: [35 + reach(14, 12), 20], m: [35, 32], b: [35 - reach(14, 12), 20] },
  ],
  [
    "the only flat of a shaft goes along when it gets thicker",
    {
      points: { m: [0, 0], a: [-6, 8], b: [6, 8] },
      curves: { head: arc("m", "a", "b"), top: line("a", "b") },
      constraints: ["horizontal top"],
    },
    "radius head = 15",
    { a: [-9, 12], b: [9, 12] },
  ],
  [
    "the flats of a shaft stay as far apart when it gets thicker",
    flattened,
    "diameter head = 30",
    {
      a: [30 + reach(15, 6), 51],
      b: [30 - reach(15, 6), 51],
      c: [30 - reach(15, 6), 39],
      d: [30 + reach(15, 6), 39],
    },
  ],
])("%s", async (_what, drawn, size, moved) => {
  // The changed size comes on top of those that the drawing has already. The hanging handle keeps
  // its typed length this way: its upper end goes down by reach(25, 10) - reach(20, 10), about 5.6
  // mm, and its lower end has to go down as far.
  const dimensions = { ...drawn.dimensions, size };
  // The points are still those of the old size here, such as a head drawn with a radius of 20 mm
  // beside a diameter of 50. It is for the solver to bring them together.
  const { message, sketch } = await sketchSolver.solve({ sketch: writtenSketch({ ...drawn, dimensions }) });
  // Places in `moved` take precedence over the drawn ones. No curves or constraints are needed,
  // since only points are read from this sketch. For the mouth of the spanner these are f and g,
  // too: they go about 8.2 mm further out with the rim, from -5 to -13.2, which leaves the mouth
  // as deep.
  const expected = writtenSketch({ points: { ...drawn.points, ...moved } });
  // Taken from the whole drawing rather than from `moved`, so that a point which should have
  // stayed but was pushed aside makes the row fail as well.
  const ids = Object.keys(drawn.points);
  // The message is compared along with the places: a sketch that ends in the right shape but comes
  // with a message doesn't pass. One array for both shows them together when they differ.
  expect([message, placesIn(sketch, ids)]).toEqual([null, placesIn(expected, ids)]);
});

// With 56 mm, the rounded corners could stay where they are and touch the head from inside.
test.each([50, 56])("a handle keeps its width and its rounded corners at a head of %s mm", async (diameter) => {
  // The size agrees with the drawing at first, 40 mm for a radius of 20, so the corners are
  // rounded on a sketch that needs no solving. Its key becomes the id by which it is found again
  // below.
  const drawn = writtenSketch({ ...paddle(0, 0), dimensions: { size: "diameter head = 40" } });
  // The second corner is rounded in the sketch that the first rounding returns. Starting from
  // `drawn` twice would lose one of them.
  const rounded = ["a", "d"].reduce((sketch, corner) => {
    const next = roundSketchCorner(sketch, corner, 4, "fillet");
    // A refused rounding ends the test with its reason. Going on would measure a handle with sharp
    // corners.
    if ("reason" in next) throw new Error(next.reason);
    return next.sketch;
  }, drawn);
  // Only the value of this one dimension is replaced, in a new object, and other dimensions pass
  // through as they are. `rounded` itself isn't changed.
  const dimensions = rounded.dimensions.map((each) =>
    each.id === "size" ? Object.assign({}, each, { value: diameter }) : each,
  );
  const { sketch } = await sketchSolver.solve({ sketch: { ...rounded, dimensions } });
  // The centre of the head and both far corners at (80, 10) and (80, -10) are where they were, so
  // the handle is still 20 mm wide and ends as far out. The corners a and d are left out, as they
  // were rounded.
  expect(placesIn(sketch, ["m", "b", "c"])).toEqual(placesIn(drawn, ["m", "b", "c"]));
  // The roundings are the arcs apart from the head itself. Their ids come from the rounding, so
  // they are found by kind and not by name.
  const corners = sketch.entities.flatMap((each) => (each.kind === "arc" && each.id !== "head" ? [each.center] : []));
  // The head's centre was just found to be at the origin, so the length of a rounding's place is
  // its distance from that centre.
  const away = corners.map((center) => length2(pointOf(entityMap(sketch), center) ?? [0, 0]));
  // A rounding of 4 mm that touches the head from outside has its centre at the radius plus 4: 29
  // mm for a head of 50, and 32 for one of 56. Before the change it was 20 + 4 = 24, which is also
  // 28 - 4, where it would touch the larger head from inside. Two entries are expected, one for
  // each rounded corner.
  expect(away).toEqual([expect.closeTo(diameter / 2 + 4), expect.closeTo(diameter / 2 + 4)]);
});

/** On a disc of 40 mm. Its sides are nearly parallel, and the lower one passes the centre at 11 mm. */
const wing: WrittenSketch = {
  points: { m: [0, 0], a: [20, 0], b: [50, 20], c: [50, 36], d: [12, 16] },
  curves: { disc: circle("m", 20), foot: line("a", "b"), tip: line("b", "c"), top: line("c", "d") },
  constraints: ["pointOnObject a disc", "pointOnObject d disc", "vertical tip"],
};

// With 16 mm the radius is 8, less than the 11 mm at which the lower side passes the centre. That
// side can't keep both its distance and its end on the disc, so something has to give way, and the
// far end of the wing shouldn't be what runs off.
test.each(["diameter disc = 16", "diameter disc = 48", "distance tip = 22"])(
  "a wing still ends near where it did with %s",
  async (size) => {
    const { sketch } = await sketchSolver.solve({ sketch: writtenSketch({ ...wing, dimensions: { size } }) });
    const { m, b, c } = placesIn(sketch, ["m", "b", "c"]);
    // A precision of -1 allows for less than 10 / 2 = 5 mm of difference, while the centre has to
    // stay exactly. Of c only the place across is compared: a tip of 22 instead of 16 mm has to
    // change the height of one of its ends.
    expect([m, b, c?.[0]]).toEqual([[0, 0], [expect.closeTo(50, -1), expect.closeTo(20, -1)], expect.closeTo(50, -1)]);
  },
);
