/*
 * Checks linear and circular patterns from creation through later edits, using a washer whose two
 * circles share one centre. The patterned sketches are built once when the module loads and shared
 * by the tests, so an edit must return a new sketch and leave its input as it was. New patterns
 * are checked by their entities and constraints, changed ones mostly by the keys and places of
 * their regions. The last cases cover refusals, finding a pattern from an id, and aiming one with
 * the pointer.
 */
import { describe, expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { EMPTY_SKETCH, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { addComposerDimension, SketchComposer } from "../composer.ts";
import { deleteSketchItems } from "../delete-items.ts";
import type { EditRefusal, SketchEdit } from "../sketch-edit.ts";

import { circularSketchPattern, circularStepAngle } from "./circular-pattern.ts";
import { editSketchPattern, type PatternChanges } from "./edit-pattern.ts";
import { patternOf } from "./find-pattern.ts";
import { linearSketchPattern } from "./linear-pattern.ts";
import { patternDirection } from "./pattern-direction.ts";

/** A washer about (10, 0): two circles with one centre. */
function washer() {
  // The centre becomes p1 and the circles c1 and c2, so copies count on from p2 and c3. Each
  // washer encloses two regions, the ring and the disc within it.
  const composer = new SketchComposer(EMPTY_SKETCH);
  const center = composer.addPoint([10, 0]);
  const rings = [composer.addCircle(center, 3), composer.addCircle(center, 1)];
  return { center, rings, sketch: composer.data };
}

const { sketch, rings, center } = washer();
const along = (count: number, direction: Vec2 = [1, 0], spacing = 8) => ({ direction, spacing, count });
const origin = { pos: [0, 0] } as const;

/**
 * Turns a missing edit or a refusal into a thrown error, so that a test fails with the reason
 * rather than on an undefined sketch.
 */
function sketchOf(edit: SketchEdit | EditRefusal | undefined): Sketch {
  if (!edit || "reason" in edit) throw new Error(edit?.reason ?? "No pattern");
  return edit.sketch;
}

/**
 * The row stands at x = 10, 18, 26, 34 and 42. The grid has 3 · 4 = 12 instances, and the arch
 * turns by 160 / 4 = 40° per step.
 */
const row = sketchOf(linearSketchPattern(sketch, rings, along(5)));
const grid = sketchOf(linearSketchPattern(sketch, rings, along(3), along(4, [1, 2])));
const wheel = sketchOf(circularSketchPattern(sketch, rings, 5, origin));
const arch = sketchOf(circularSketchPattern(sketch, rings, 5, origin, 160));

/** Where the regions are, by their keys. */
const places = (edited: Sketch) =>
  Object.fromEntries(sketchProfiles(edited).map(({ key, sample }) => [key, sample.map((value) => value.toFixed(6))]));

describe("a new pattern", () => {
  // The first copy uses the line's end, p2, as its centre, so only the second copy needs a
  // "translate". The four "equal" constraints belong to the four copied circles.
  it("hangs its copies on the direction line, whose dimension spaces them", () => {
    const edit = linearSketchPattern(sketch, rings, along(3));
    const { entities, constraints, dimensions } = sketchOf(edit);
    expect(entities.filter(({ kind }) => kind === "point")).toMatchObject([{ x: 10 }, { x: 18 }, { x: 26 }]);
    expect(constraints.map(({ kind }) => kind).toSorted()).toEqual(["equal", "equal", "equal", "equal", "translate"]);
    expect(dimensions).toMatchObject([{ kind: "distance", refs: ["l1"], value: 8 }]);
    expect(edit?.select).toEqual(["c3", "c4", "c5", "c6", "l1"]);
  });

  // A full turn is divided by the count, since a last instance at 360° would cover the first. A
  // smaller angle is divided by one less: 180 / 3 = 60.
  it.each([
    [4, 360, 90],
    [4, 180, 60],
    [4, -360, -90],
    [2, 30, 30],
  ])("of %d instances over %d° has steps of %d°", (count, angle, step) => {
    expect(circularStepAngle(count, angle)).toBe(step);
  });

  // Two rings in three instances and a single hub make 7 circles. When the pattern turns about the
  // rings' own centre, nothing is left to repeat.
  it("leaves what stands in its centre alone", () => {
    const composer = new SketchComposer(sketch);
    const hub = composer.addCircle(composer.addPoint([0, 0]), 1);
    const edit = circularSketchPattern(composer.data, [hub, ...rings], 3, origin);
    const { entities, constraints } = sketchOf(edit);
    expect(entities.filter(({ kind }) => kind === "circle")).toHaveLength(7);
    expect(constraints.filter(({ kind }) => kind === "coincident")).toHaveLength(1);
    expect(circularSketchPattern(sketch, rings, 3, { pos: [10, 0], pointId: center })).toBeUndefined();
  });

  // The limits are 200 in a direction and 400 in all, which 20 · 21 = 420 exceeds. Opposite
  // directions count as the same one, because their cross product is zero.
  it.each([
    ["a single instance", () => linearSketchPattern(sketch, rings, along(1))],
    ["too many in a row", () => linearSketchPattern(sketch, rings, along(201))],
    ["too many in all", () => linearSketchPattern(sketch, rings, along(20), along(21, [0, 1]))],
    ["no spacing", () => linearSketchPattern(sketch, rings, along(3, [1, 0], 0))],
    ["no direction", () => linearSketchPattern(sketch, rings, along(3, [0, 0]))],
    ["one direction twice", () => linearSketchPattern(sketch, rings, along(3), along(3, [-2, 0]))],
    ["nothing", () => linearSketchPattern(sketch, ["c99"], along(3))],
    ["no angle", () => circularSketchPattern(sketch, rings, 3, origin, 0)],
    ["more than a turn", () => circularSketchPattern(sketch, rings, 3, origin, -361)],
  ])("can't be made of %s", (_, edit) => {
    expect(edit()).toBeUndefined();
  });

  // Exactly 400 instances are allowed: 400 points, 800 circles and the two direction lines make
  // 1202 entities.
  it("may fill a whole grid", () => {
    expect(sketchOf(linearSketchPattern(sketch, rings, along(20), along(20, [0, 1]))).entities).toHaveLength(1202);
  });
});

const circlesIn = ({ entities }: Sketch) => entities.filter(({ kind }) => kind === "circle");

describe("a changed pattern", () => {
  // Both numbers include the original instance. The arch goes from 160° to 320° with 9 instances,
  // and 320 / 8 is again 40°, so its five old instances stay where they are.
  it.each<[string, Sketch, PatternChanges, instances: number, kept: number]>([
    ["a shorter row", row, { count: 2 }, 2, 2],
    ["a longer row", row, { count: 7 }, 7, 5],
    ["a smaller grid", grid, { count2: 2 }, 6, 6],
    ["a larger grid", grid, { count: 4, count2: 6 }, 24, 12],
    ["more at the same steps", arch, { count: 9, angle: 320 }, 9, 5],
  ])("keeps the copies that stay, each in its place: %s", (_, before, changes, instances, kept) => {
    const then = places(before);
    const now = places(sketchOf(editSketchPattern(before, "pat1", changes)));
    const known = Object.keys(now).filter((key) => key in then);
    // Two regions each.
    expect([Object.keys(now).length, known.length]).toEqual([2 * instances, 2 * kept]);
    // A key that survives isn't enough: the region must also lie where it did, or steps that use
    // it would move.
    for (const key of known) expect(now[key]).toEqual(then[key]);
  });

  // Three instances over -180° turn by -90° each, measured from the instance before. The second
  // point is the pattern's centre, and the last two are the copies that remain.
  it("moves its copies to the new angle", () => {
    const after = sketchOf(editSketchPattern(wheel, "pat1", { count: 3, angle: -180 }));
    const points = after.entities.filter(({ kind }) => kind === "point");
    expect(points).toMatchObject([{ x: 10 }, { x: 0 }, { y: expect.closeTo(-10) }, { x: expect.closeTo(-10) }]);
    expect(after.constraints.filter(({ kind }) => kind === "rotate").map(({ value }) => value)).toEqual([-90, -90]);
  });

  // c5 is the large circle of the third instance. Four instances have eight regions only if it
  // returns, and the second dimension is the one set between p2 and p3.
  it("keeps what people set on its copies, and brings back a copy that they deleted", () => {
    const composer = new SketchComposer(deleteSketchItems(row, ["c5"]));
    addComposerDimension(composer, "distance", ["p2", "p3"], 8);
    const after = sketchOf(editSketchPattern(composer.data, "pat1", { count: 4 }));
    expect(after.dimensions).toHaveLength(2);
    expect(Object.keys(places(after))).toHaveLength(8);
  });

  // Each count is applied to the result of the one before. With all circles repeated, a row of 5
  // in a ring of 4 gives 20, less the deleted one: 19. With only c1 and c3 repeated, the row's 5
  // and the ring's 6 copies less one give 10. Shrinking to 2 drops c3, so at 3 its copies all
  // return, the deleted one too.
  it.each<[string, repeated: readonly string[], counts: readonly (readonly [count: number, circles: number])[]]>([
    [
      "all",
      ["c1", "c2", "c3"],
      [
        [5, 19],
        [2, 8],
        [3, 12],
      ],
    ],
    [
      "some",
      ["c1", "c3"],
      [
        [5, 10],
        [2, 5],
        [3, 9],
      ],
    ],
  ])("is repeated by a ring of %s of it as before, without what people deleted there", (_, repeated, counts) => {
    const composer = new SketchComposer(EMPTY_SKETCH);
    const circle = composer.addCircle(composer.addPoint([10, 0]), 3);
    const three = sketchOf(linearSketchPattern(composer.data, [circle], along(3)));
    const ring = sketchOf(circularSketchPattern(three, repeated, 4, origin));
    let edited = deleteSketchItems(ring, [circlesIn(ring).at(-1)?.id ?? ""]);
    for (const [count, circles] of counts) {
      edited = sketchOf(editSketchPattern(edited, "pat1", { count }));
      expect(circlesIn(edited)).toHaveLength(circles);
    }
  });

  // The grid has 4 instances in its second direction, so a count of 101 would make 404.
  it.each<[string, Sketch, PatternChanges]>([
    ["Use 2 to 200 instances.", row, { count: 201 }],
    ["Use 2 to 200 instances.", grid, { count2: 1 }],
    ["At most 400 instances per pattern.", grid, { count: 101 }],
    ["This pattern has one direction.", row, { count2: 3 }],
    ["This pattern has one direction.", wheel, { count2: 3 }],
    ["Use an angle above 0 and up to 360°.", wheel, { angle: 0 }],
    ["That pattern no longer exists.", sketch, { count: 3 }],
  ])("is refused: %s", (reason, before, changes) => {
    expect(editSketchPattern(before, "pat1", changes)).toEqual({ reason });
  });

  // p1 is only the centre of the sources, and p2 is the end of the direction line, which isn't
  // recorded among the copies. Neither leads to the pattern.
  it("is found from its sources, its copies and its direction lines", () => {
    const found = ["c1", "p4", "l1", "p1", "p2"].map((id) => patternOf(row, id)?.id);
    expect(found).toEqual(["pat1", "pat1", "pat1", undefined, undefined]);
  });
});

// Without typed spacing, the pointer's distance is shared among 4 gaps: about 40 / 4 = 10. The
// first two pointers are within the snapping slope of an axis, the third is not, and the last lies
// on the source itself. The unknown id "gone" is passed over.
it.each<[Vec2, typing: number | undefined, ReturnType<typeof patternDirection>]>([
  [[-30, 1.4], undefined, { direction: [-1, 0], spacing: expect.closeTo(10, 1), horizontal: true }],
  [[9, -40], undefined, { direction: [0, -1], spacing: expect.closeTo(10, 1), vertical: true }],
  [[34, 32], 7, { direction: [expect.closeTo(0.6), expect.closeTo(0.8)], spacing: 7 }],
  [[10, 0], 7, undefined],
])("points a pattern from its source to the pointer: %j", (pointer, spacing, direction) => {
  expect(patternDirection(sketch, ["gone", ...rings], pointer, 5, spacing)).toEqual(direction);
});
