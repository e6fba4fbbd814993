/*
 * Checks that steps still name the intended regions or path curves after the sketch below them is
 * edited. Most cases build a sketch before and after an edit, let `followRegions` compare the two,
 * apply the result with `withFollowing` and look at the step's new reference; two look at the
 * patches themselves. Regions are told by keys made of the curve ids on their outer boundary, so
 * the expected keys depend on the ids that the helpers give in drawing order. The sketch has the
 * id "s" throughout, and the steps refer to it by that.
 */
import { beforeAll, expect, it } from "vitest";

import { circles, extrudeStep, polygon, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";
import { arc, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { registerDocumentModel } from "../../document-model.ts";
import type { SketchFeature } from "../../sketch/sketch.ts";
import { sketchProfiles } from "../sketch-profiles.ts";

import { followRegions, withFollowing } from "./follow-regions.ts";
import { rememberRegions } from "./region-memory/region-memory.ts";

// Vitest runs this after it has collected the tables below, so sketches built right in a table,
// such as the notched discs, are made before the model is registered.
beforeAll(registerDocumentModel);

const PLATE = rectangle([0, 0], 60, 40);
/**
 * The plate's key. Only the outer boundary counts, so it stays the same whether or not there are
 * holes inside.
 */
const EDGE = "line0+line1+line2+line3";
const HOLE = [15, 20, 8] as const;
const PIN = [15, 20, 3] as const;
/**
 * Three regions: the plate around the hole, the ring "circle0" between the radii 3 and 8, and the
 * pin "circle1". The order of the arguments decides these ids.
 */
const PINNED = together(PLATE, circles(HOLE, PIN));

/**
 * The corner at the origin gives way to a line from [5, 0] to [0, 5]. The four edges keep their
 * ids, so the key only gains "cut".
 */
const CHAMFERED: WrittenSketch = {
  points: { ...PLATE.points, cut0: [5, 0], cut1: [0, 5] },
  curves: {
    ...PLATE.curves,
    line0: line("cut0", "corner1"),
    line3: line("corner3", "cut1"),
    cut: line("cut0", "cut1"),
  },
};
/**
 * The circle is centred on the right edge, line1, and crosses it at [60, 14] and [60, 26]. That
 * makes three regions: the plate without the notch, the half disc inside it and the half disc
 * outside.
 */
const NOTCHED = together(PLATE, circles([60, 20, 6]));
/** What trimming leaves of that circle and of the edge that it crosses. */
const EAR: WrittenSketch = {
  points: { ...NOTCHED.points, low: [60, 14], high: [60, 26] },
  curves: { ...PLATE.curves, circle0: arc("centre0", "low", "high") },
};
/**
 * Here the edge is missing between the two crossings, so the plate and the ear outside it are one
 * region. In `EAR` line1 still runs the whole way and keeps them apart.
 */
const JOINED: WrittenSketch = {
  points: EAR.points,
  curves: { ...EAR.curves, line1: line("corner1", "low"), rest: line("high", "corner2") },
};
/**
 * Reaches 5 beyond the plate at both ends, so that it surely crosses line0 and line2. The part to
 * the left is 40 wide and the one to the right 20.
 */
const across: WrittenSketch = { points: { low: [40, -5], high: [40, 45] }, curves: { across: line("low", "high") } };
/** Of the plate, when that line divides it. */
const LEFT = "across+line0+line2+line3";
/** A plate whose edge is gone where a tab lies over it. */
const TABBED: WrittenSketch = {
  points: { ...PLATE.points, left: [30, 0], right: [40, 0], a: [30, -5], b: [40, -5], c: [40, 5], d: [30, 5] },
  curves: {
    ...PLATE.curves,
    line0: line("corner0", "left"),
    rest: line("right", "corner1"),
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    da: line("d", "a"),
  },
};
/** With lines from `<name>0` to `<name>3`. */
const bar = (name: string, end: number, half: number): WrittenSketch => ({
  points: { [`${name}a`]: [0, -half], [`${name}b`]: [end, -half], [`${name}c`]: [end, half], [`${name}d`]: [0, half] },
  curves: {
    [`${name}0`]: line(`${name}a`, `${name}b`),
    [`${name}1`]: line(`${name}b`, `${name}c`),
    [`${name}2`]: line(`${name}c`, `${name}d`),
    [`${name}3`]: line(`${name}d`, `${name}a`),
  },
});
/** A circle with a bar across each side. */
const clamp = (right: number, left: number): WrittenSketch =>
  together(circles([0, 0, 12]), bar("r", 30, right), bar("l", -30, left));
/**
 * Points stay even if no curve uses them any more.
 */
const without = ({ points, curves }: WrittenSketch, ...ids: readonly string[]): WrittenSketch => ({
  points,
  curves: Object.fromEntries(Object.entries(curves ?? {}).filter(([id]) => !ids.includes(id))),
});

/** Letters of a square each, those with a gap as in an "o". */
function text(...letters: readonly ("solid" | "open")[]): WrittenSketch {
  // Contours are numbered through the whole text, gaps included. An open letter followed by a
  // solid one has its regions at "t.0" and "t.2", since "t.1" is the gap. Rows with texts rely on
  // this: in "solid", "solid", "open" the second letter is "t.1", but in "open", "open" that
  // number is a gap, so the step loses it.
  const contours = letters.map((letter, x) => {
    // A square from 0.3 to 0.6 within the letter's 0.9, drawn the opposite way round to the
    // letter's own contour.
    const gap = `M${x + 0.3} 0.3L${x + 0.3} 0.6L${x + 0.6} 0.6L${x + 0.6} 0.3Z`;
    return `M${x} 0L${x + 0.9} 0L${x + 0.9} 0.9L${x} 0.9Z${letter === "open" ? gap : ""}`;
  });
  const drawn = {
    kind: "text",
    anchor: "at",
    text: "",
    font: "",
    outline: contours.join(""),
    height: 5,
    angle: 0,
  } as const;
  return { points: { at: [5, 30] }, curves: { t: drawn } };
}

it.each<[what: string, before: WrittenSketch, after: WrittenSketch, named: string[], naming: string[]]>([
  ["a pin was deleted", PINNED, together(PLATE, circles(HOLE)), ["circle1", EDGE], ["#", EDGE]],
  [
    "a new hole has the id of a deleted pin",
    PINNED,
    together(PLATE, circles(HOLE, [45, 20, 4])),
    ["circle1", EDGE],
    ["#", EDGE],
  ],
  ["the hole around a pin is gone", PINNED, without(PINNED, "circle0"), ["circle1", EDGE], ["circle1", EDGE]],
  ["its only region was deleted", PINNED, together(PLATE, circles(HOLE)), ["circle1"], ["#"]],
  ["what it had lost is drawn anew", together(PLATE, circles(HOLE)), PINNED, ["#"], ["circle1"]],
  [
    "a corner was cut off",
    PINNED,
    together(CHAMFERED, circles(HOLE, PIN)),
    ["circle1", EDGE],
    ["circle1", `cut+${EDGE}`],
  ],
  ["others of its sketch were changed", PINNED, together(CHAMFERED, circles(HOLE)), ["#"], ["#"]],
  ["a pin goes with its hole while a corner is cut off", PINNED, CHAMFERED, ["circle1", EDGE], ["#", `cut+${EDGE}`]],
  [
    "a line divides the plate",
    PINNED,
    together(PINNED, across),
    ["circle1", EDGE],
    ["circle1", "across+line0+line1+line2", "across+line0+line2+line3"],
  ],
  [
    "a line divides the plate through its hole and the pin in it",
    together(PLATE, circles([40, 20, 8], [40, 20, 3])),
    together(PLATE, circles([40, 20, 8], [40, 20, 3]), across),
    ["circle1"],
    ["across+circle1@L", "across+circle1@R"],
  ],
  [
    "that line is deleted again",
    together(PINNED, across),
    PINNED,
    ["across+line0+line1+line2", "across+line0+line2+line3"],
    [EDGE],
  ],
  [
    "a new outline has taken some of its place",
    PINNED,
    together(TABBED, circles(HOLE, PIN)),
    ["circle1", EDGE],
    ["circle1", EDGE],
  ],
  [
    "half of what it leaves out joins the rest",
    together(PLATE, across),
    PLATE,
    ["across+line0+line1+line2"],
    ["across+line0+line1+line2"],
  ],
  ["the line that bounded it is drawn again", PLATE, together(PLATE, across), [LEFT], [LEFT]],
  [
    "one bar across its ring becomes the narrower one",
    clamp(6.5, 8),
    clamp(6.5, 4),
    ["circle0+l0+l2+l3+r3", "circle0+l0+l3+r0", "circle0+l2+l3+r2"],
    ["circle0+l0+l2+r3", "circle0+l0+r0+r3", "circle0+l2+r2+r3"],
  ],
  [
    "its outline grows out of another one that it overlaps",
    together(rectangle([5, -5], 20, 30), bar("b", 30, 11)),
    together(rectangle([5, -5], 35, 30), bar("b", 30, 11)),
    ["b2+line0+line1+line3", "b2+line1+line2+line3"],
    ["b1+b2+line0+line3", "b1+b2+line0+line1+line2+line3"],
  ],
  [
    "a circle moves across it, and one part leaves its key to another",
    together(rectangle([-11.5, -10], 23, 36), circles([-17, 6, 19.5], [-10, -17, 13])),
    together(rectangle([-11.5, -10], 23, 36), circles([-17, 12, 19.5], [-10, -17, 13])),
    ["circle0+circle1+line0@L", "circle0+circle1+line0+line3@LL"],
    ["circle0+circle1+line0+line3@LL", "circle0+circle1+line3@L"],
  ],
  [
    "its outline moves off another one that it overlapped",
    together(rectangle([5, -5], 20, 30), bar("b", 30, 11)),
    together(rectangle([5, 15], 20, 30), bar("b", 30, 11)),
    ["b2+line0+line1+line3", "b2+line1+line2+line3"],
    ["#", EDGE],
  ],
  [
    "its hole moves over its edge",
    together(PLATE, circles([45, 20, 6])),
    together(PLATE, circles([58, 20, 6])),
    [EDGE],
    [`circle0+${EDGE}`],
  ],
  ["a notch is drawn into its edge", PLATE, NOTCHED, [EDGE], [`circle0+${EDGE}`]],
  ["that notch is deleted again", NOTCHED, PLATE, [`circle0+${EDGE}`], [EDGE]],
  ["that notch is trimmed into one outline with it", NOTCHED, JOINED, [`circle0+${EDGE}`], [`circle0+${EDGE}+rest`]],
  [
    "a circle beside it moves over its edge, while a notch is drawn into another",
    together(PLATE, circles([75, 20, 6])),
    together(PLATE, circles([60, 20, 6], [30, 40, 6])),
    [EDGE],
    [`circle0+circle1+${EDGE}`],
  ],
  [
    "a keyway is drawn into its rim",
    circles([0, 0, 12]),
    together(circles([0, 0, 12]), bar("k", 30, 3)),
    ["circle0"],
    ["circle0+k0+k2+k3@LLR"],
  ],
  [
    "an outline covers one of its sides",
    PLATE,
    together(PLATE, circles([60, 20, 30])),
    [EDGE],
    ["circle0+line0+line1+line2@LLL", "circle0+line0+line2+line3"],
  ],
  [
    "another ear is drawn beside the one that it takes in",
    NOTCHED,
    together(PLATE, circles([60, 20, 6], [0, 20, 6])),
    [`circle0+${EDGE}`, "circle0+line1@L", "circle0+line1@R"],
    ["circle0+circle1+line0+line1+line2+line3", "circle0+line1@L", "circle0+line1@R", "circle1+line3@L"],
  ],
  [
    "a neighbour's hole moves over their common line",
    together(PLATE, across, circles([50, 20, 4])),
    together(PLATE, across, circles([40, 20, 4])),
    [LEFT],
    ["across+circle0+line0+line2+line3"],
  ],
  [
    "the same happens after another line was turned round",
    together(PLATE, across, circles([50, 20, 4])),
    together(
      { ...PLATE, curves: { ...PLATE.curves, line3: line("corner0", "corner3") } },
      across,
      circles([40, 20, 4]),
    ),
    [LEFT],
    ["across+circle0+line0+line2+line3"],
  ],
  [
    "a neighbour's hole moves off their common line",
    together(PLATE, across, circles([40, 20, 4])),
    together(PLATE, across, circles([50, 20, 4])),
    ["across+circle0+line0+line2+line3"],
    [LEFT],
  ],
  [
    "it moves over the edge of the plate around it",
    together(PLATE, circles([45, 20, 6])),
    together(PLATE, circles([60, 20, 6])),
    ["circle0"],
    ["circle0+line1@L", "circle0+line1@R"],
  ],
  [
    "it moves from one edge of that plate to another",
    together(PLATE, circles([60, 20, 6])),
    together(PLATE, circles([30, 0, 6])),
    ["circle0+line1@L", "circle0+line1@R"],
    ["circle0+line0@L", "circle0+line0@R"],
  ],
  [
    "a frame is drawn around the plate",
    PINNED,
    together(PINNED, circles(HOLE, PIN, [30, 20, 50])),
    ["circle1", EDGE],
    ["circle1", EDGE],
  ],
  [
    "another outline crosses its neighbour, which was counted with it",
    circles([0, 0, 10], [8, 0, 10]),
    circles([0, 0, 10], [8, 0, 10], [-10, 0, 4]),
    ["circle0+circle1#1"],
    ["circle0+circle1#0"],
  ],
  [
    "another name is written on the plate",
    together(PLATE, text("solid", "solid", "open")),
    together(PLATE, text("open", "open")),
    ["t.0", "t.1", "t.2"],
    ["t.0", "#", "t.2"],
  ],
  [
    "a longer name is written on the plate",
    together(PLATE, text("open", "solid")),
    together(PLATE, text("solid", "open", "solid")),
    ["t.0", "t.2"],
    ["t.0", "t.1", "t.3"],
  ],
  ["its outline is open", PINNED, without(PINNED, "line2"), ["circle1", EDGE], ["circle1", EDGE]],
  ["nothing is left", PINNED, polygon(), ["circle1", EDGE], ["circle1", EDGE]],
])("a step names the regions that are meant when %s", (_what, before, after, named, naming) => {
  const step = extrudeStep("e", "s", { profile: { kind: "sketch", featureId: "s", regions: named } });
  // Names no regions, so no edit may change it.
  const whole = extrudeStep("w", "s");
  const features = [sketchStep("s", before), step, whole];
  const followed = withFollowing(features, followRegions(features, sketchStep("s", after)));
  // The first feature is the sketch itself, and only the steps on it are compared. Since `toEqual`
  // minds the order, new regions have to come out at the expected position.
  expect(followed.slice(1)).toEqual([{ ...step, profile: { ...step.profile, regions: naming } }, whole]);
});

it("a pocket stays whole when a finger notch is drawn over its edge", () => {
  const profile = { kind: "sketch", featureId: "s", regions: [EDGE] } as const;
  const features = [sketchStep("s", PLATE), extrudeStep("e", "s", { profile, operation: "cut" })];
  const followed = followRegions(features, sketchStep("s", NOTCHED));
  // The half disc inside the plate is named as well, because a cut that left it out would leave
  // material standing in the pocket. The row above with the same notch has a step without this
  // operation, which names only the notched plate.
  const regions = [`circle0+${EDGE}`, "circle0+line1@L"];
  expect(followed).toEqual([{ id: "e", patch: { profile: { ...profile, regions } } }]);
});

it("a step on a notched plate is one on the whole plate when the notch is trimmed to an ear", () => {
  const step = extrudeStep("e", "s", { profile: { kind: "sketch", featureId: "s", regions: [`circle0+${EDGE}`] } });
  // The arc bulges out of the plate and line1 is whole again, so the notch is no longer on the
  // plate's edge and "circle0" drops out of the key.
  const followed = followRegions([sketchStep("s", NOTCHED), step], sketchStep("s", EAR));
  expect(followed).toMatchObject([{ id: "e", patch: { profile: { regions: [EDGE] } } }]);
});

// `rest` is the sketch while the named part is gone. The step has to get through two edits: one
// that takes the part away and one that draws it again.
it.each<[what: string, rest: WrittenSketch, named: string[]]>([
  ["pin", together(PLATE, circles(HOLE)), ["circle1", EDGE]],
  ["plate", circles(HOLE, PIN), ["circle1", EDGE]],
  ["dividing line", PLATE, [LEFT]],
])("a step names a %s again that was gone for an edit", (what, rest, named) => {
  const whole = what === "dividing line" ? together(PLATE, across) : PINNED;
  const before = rememberRegions(sketchStep("s", whole));
  // The sketch before is passed on here, so that the regions lost in this edit can still be known
  // in the next one.
  const between = rememberRegions(sketchStep("s", rest), before);
  // Curves that were gone in between come back under new ids, as if drawn by hand. With the pin,
  // "circle0" keeps its id and "circle1" becomes "new-circle1", so the old key can't simply be
  // found again.
  const redrawn = sketchStep("s", {
    points: whole.points,
    curves: Object.fromEntries(
      Object.entries(whole.curves ?? {}).map(([id, curve]) => [rest.curves?.[id] ? id : `new-${id}`, curve]),
    ),
  });
  const step = extrudeStep("e", "s", { profile: { kind: "sketch", featureId: "s", regions: named } });
  const once = withFollowing([between, step], followRegions([before, step], between));
  const [, { profile } = step] = withFollowing(once, followRegions(once, redrawn));
  const areas = new Map(sketchProfiles(redrawn).map(({ key, area }) => [key, area]));
  // The keys differ after redrawing, so areas are compared instead. They are listed in the order
  // of `sketchProfiles`, which the step's regions must share for the arrays to be equal.
  const regions = sketchProfiles(before).filter(({ key }) => named.includes(key));
  expect(Object(profile).regions.map((key: string) => areas.get(key))).toEqual(regions.map(({ area }) => area));
});

/** A row of rings; those behind the first are copies. */
function rings(count: number) {
  // The rings stand 10 apart and have the radius 4, so neighbours keep a distance of 2 and don't
  // cross.
  const places = Array.from({ length: count }, (_, index) => 10 * index);
  const written = circles(...places.flatMap((x) => [[x, 0, 4] as const, [x, 0, 2] as const]));
  // Two circles are written per ring, so ring n has the ids 2n and 2n + 1: "circle4" is the outer
  // circle of the third. The first pair is the source and the others count as created by the
  // pattern.
  const [outer = "", inner = "", ...created] = Object.keys(written.curves ?? {});
  const pattern = { id: "row", kind: "linear", sources: [outer, inner], created, count, lines: [] } as const;
  return sketchStep("s", written, undefined, { patterns: [pattern] });
}

// A step on all of the rings gains the new copies, while one on two of three, or one of two, stays
// as it is. A "#" among its regions doesn't count against that, and keeps its place before the
// added key.
it.each<[named: string[], before: number, after: number, naming: string[]]>([
  [["circle0", "circle2"], 2, 4, ["circle0", "circle2", "circle4", "circle6"]],
  [["circle0", "circle2", "#"], 2, 3, ["circle0", "circle2", "#", "circle4"]],
  [["circle0", "circle2"], 3, 4, ["circle0", "circle2"]],
  [["circle0"], 2, 3, ["circle0"]],
])("a step on %j of %i copied rings is one on the same share of %i", (regions, before, after, naming) => {
  const step = extrudeStep("e", "s", { profile: { kind: "sketch", featureId: "s", regions } });
  const features = [rings(before), step];
  const [, followed] = withFollowing(features, followRegions(features, rings(after)));
  expect(followed?.["profile"]).toEqual({ kind: "sketch", featureId: "s", regions: naming });
});

/** A disc with notches around its rim; those behind the first are copies. */
function notchedDisc(count: number, rest: WrittenSketch = polygon()) {
  // The notches share the full turn evenly, so a new count moves the copies too: the first one
  // goes from 60° to 45° when 6 become 8. The source stays at [30, 0].
  const angles = Array.from({ length: count }, (_, index) => (2 * Math.PI * index) / count);
  const written = circles([0, 0, 30], ...angles.map((a) => [30 * Math.cos(a), 30 * Math.sin(a), 4] as const));
  // The first circle is the disc, which the pattern doesn't repeat, so the source is "circle1".
  const [, source = "", ...created] = Object.keys(written.curves ?? {});
  const pattern = {
    id: "p",
    kind: "circular",
    sources: [source],
    created,
    count,
    center: "origin",
    angle: 360,
  } as const;
  const constraints = created.map((copy) => ({ id: `of-${copy}`, kind: "equal", refs: [source, copy] }) as const);
  // A single notch has no copies, and so gets no pattern; going from 1 to 6 notches therefore also
  // tests a pattern that is new with the edit.
  return sketchStep("s", together(written, rest), undefined, { patterns: count > 1 ? [pattern] : [], constraints });
}

/**
 * The disc is by far the largest region, as its radius is 30 and the notches have 4. Finding it by
 * area saves writing out a key with every notch in it.
 */
const discIn = (sketch: SketchFeature): string =>
  sketchProfiles(sketch).toSorted((a, b) => b.area - a.area)[0]?.key ?? "";

/**
 * Lies wholly inside the disc, so it makes a region of its own but isn't part of the disc's key.
 * The step must not take it in.
 */
const BORE: WrittenSketch = {
  points: { middle: [0, 0] },
  curves: { bore: { kind: "circle", center: "middle", radius: 5 } },
};

it.each([
  ["6 notches", notchedDisc(1), notchedDisc(6)],
  ["8 notches", notchedDisc(6), notchedDisc(8)],
  ["4 notches", notchedDisc(6), notchedDisc(4)],
  ["8 notches and a bore", notchedDisc(6), notchedDisc(8, BORE)],
])("a step on a notched disc is one on it with %s", (_what, before, after) => {
  // The step names the disc by its key from before the edit, and must end up with just the one
  // that the disc has afterwards.
  const step = extrudeStep("e", "s", { profile: { kind: "sketch", featureId: "s", regions: [discIn(before)] } });
  const [, followed] = withFollowing([before, step], followRegions([before, step], after));
  expect(followed?.["profile"]).toEqual({ kind: "sketch", featureId: "s", regions: [discIn(after)] });
});

const BEND: WrittenSketch = {
  points: { start: [0, 0], corner: [50, 0], end: [50, 40] },
  curves: { low: line("start", "corner"), high: line("corner", "end") },
};
/**
 * The corner at [50, 0] is replaced by a line between [45, 0] and [50, 5], so "low" and "high" no
 * longer meet and only "cut" connects them.
 */
const CUT_BEND: WrittenSketch = {
  points: { start: [0, 0], a: [45, 0], b: [50, 5], end: [50, 40] },
  curves: { low: line("start", "a"), high: line("b", "end"), cut: line("a", "b") },
};

// A new curve joins the path only where it fills the gap between two curves of it. At a free end
// it stays out, and so does a line that would close the path. An added curve goes to the end of
// the list, not to its place along the path.
it.each<[what: string, after: WrittenSketch, curves: string[], present: string[]]>([
  ["takes in its new corner", CUT_BEND, ["low", "high"], ["low", "high", "cut"]],
  ["leaves out the corner at its end", CUT_BEND, ["low"], ["low"]],
  [
    "is not closed by a line",
    together(BEND, { points: {}, curves: { back: line("end", "start") } }),
    ["low", "high"],
    ["low", "high"],
  ],
])("a path along curves %s", (_what, after, curves, present) => {
  const path = { kind: "sketchCurves", featureId: "s", curves };
  // The profile is on another sketch, "p", which isn't among the features, so only the path
  // depends on the edited one.
  const step = { ...extrudeStep("e", "p"), kind: "sweep", path };
  const features = [sketchStep("s", BEND), step];
  const [, followed] = withFollowing(features, followRegions(features, sketchStep("s", after)));
  expect(followed?.["path"]).toEqual({ ...path, curves: present });
});
