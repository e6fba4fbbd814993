/*
 * Checks that the regions of a sketch keep their numbers while curves are deleted, redrawn,
 * divided or moved. Small sketches are built from shapes and run through `rememberRegions`, often
 * with the sketch before the edit as second argument, since the numbers are carried over from
 * there. Results are compared by place, so that the tests needn't know the keys.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { addCircle, addRectangle } from "../../../sketch/shapes.ts";
import { EMPTY_SKETCH, type PointEntity, type Sketch } from "../../../sketch/sketch.ts";
import { sketchProfiles } from "../../sketch-profiles.ts";

import { MAX_REMEMBERED_REGIONS, regionNumbers, rememberRegions } from "./region-memory.ts";

const withSquare = (sketch: Sketch, [x, y]: Vec2): Sketch => addRectangle(sketch, [x, y], [x + 5, y + 5]).sketch;

/**
 * Takes away just the listed entities: the end points of a deleted line stay, and so does
 * `regionMemory`.
 */
const without = (sketch: Sketch, ids: readonly string[]): Sketch => ({
  ...sketch,
  entities: sketch.entities.filter(({ id }) => !ids.includes(id)),
});

/** The number of the region around a point. */
function numberAt(sketch: Sketch, [x, y]: Vec2): number | undefined {
  // Goes by the box, not by the outline, and leaves out the border. Present regions stand before
  // lost ones in the memory, so a present one wins where both boxes hold the point.
  const region = sketch.regionMemory?.find(({ box }) => box[0] < x && x < box[2] && box[1] < y && y < box[3]);
  return region?.n;
}

const inOrder = [0, 10, 20, 30].reduce<Sketch>((sketch, x) => withSquare(sketch, [x, 0]), EMPTY_SKETCH);
// Regions count in the order of their keys, in which l10 stands before l5: the third square has number 1.
const LINES_OF_THIRD = ["l9", "l10", "l11", "l12"];

/** A ring with an arm on each side, of which the right one becomes the broader. */
const clamp = (radius: number, right: number): Sketch => {
  // Both arms have their inner end on x = 0. With `right` at 3 the left end, 4 to each side,
  // reaches beyond the right one; with 6 it is the other way round.
  const { sketch: ring } = addCircle(EMPTY_SKETCH, [0, 0], radius);
  const { sketch: withArm } = addRectangle(ring, [-20, -4], [0, 4]);
  return addRectangle(withArm, [0, -right], [20, right]).sketch;
};

// In the order of their keys the squares at 0, 20, 30 and 10 get 0 to 3. Without the one at 20 the
// others keep 0, 2 and 3.
it("numbers the regions of an older sketch in their order, and keeps the numbers when one goes", () => {
  const written = rememberRegions(without(inOrder, LINES_OF_THIRD), inOrder);
  expect([2, 12, 32].map((x) => numberAt(written, [x, 2]))).toEqual([0, 3, 2]);
  expect(regionNumbers(sketchProfiles(written), written.regionMemory)).toEqual([0, 2, 3]);
});

it("gives a region that is drawn anew its old number, and another one a new number", () => {
  const cleared = rememberRegions(without(inOrder, LINES_OF_THIRD), inOrder);
  const again = rememberRegions(withSquare(cleared, [20, 0]), cleared);
  expect(numberAt(again, [22, 2])).toBe(1);
  // The only new region, but that is no evidence while the sketch has others: it gets the highest
  // number plus one, 3 + 1.
  const elsewhere = rememberRegions(withSquare(cleared, [50, 50]), cleared);
  expect(numberAt(elsewhere, [52, 52])).toBe(4);
});

// Each part has three of the four old sides among its four curves, a likeness of 0.75. The part
// around the remembered sample point gets 1 more and with it the number 0; the other takes the
// next one.
it("leaves the number to what lies in a region's place when a line divides it", () => {
  const whole = rememberRegions(addRectangle(EMPTY_SKETCH, [0, 0], [20, 10]).sketch);
  const ends = [-5, 15].map((y, i): PointEntity => ({ id: `end${i}`, kind: "point", x: 6, y }));
  const line = { id: "across", kind: "line", a: "end0", b: "end1" } as const;
  const divided = rememberRegions({ ...whole, entities: [...whole.entities, ...ends, line] }, whole);
  expect([2, 16].map((x) => numberAt(divided, [x, 5]))).toEqual([1, 0]);
});

it("keeps the numbers when a new size changes the order in which curves cross", () => {
  const before = rememberRegions(clamp(15, 3));
  const after = rememberRegions(clamp(8, 6), before);
  for (const place of [
    [0.1, 7],
    [0.1, -7],
    [-6, 3],
  ] as const) {
    expect(numberAt(after, place)).toBe(numberAt(before, place));
  }
});

it("follows regions whose keys count them from left to right when the first of them goes", () => {
  // A wave across a line: the humps above it are "l1+s1@L#0" and so on.
  const points = Array.from({ length: 13 }, (_, i): PointEntity => {
    return { id: `p${i}`, kind: "point", x: 5 * i, y: [0, 5, 0, -5][i % 4] ?? 0 };
  });
  const wave = (from: string): Sketch => ({
    ...EMPTY_SKETCH,
    entities: [
      ...points,
      { id: "s1", kind: "spline", mode: "fit", points: points.map(({ id }) => id) },
      { id: "l1", kind: "line", a: from, b: "p12" },
    ],
  });
  const whole = rememberRegions(wave("p0"));
  // The line now starts at x = 10, which opens the first hump. The hump around x = 25 moves up to
  // its key, so the key alone would pass on the wrong number.
  const shortened = rememberRegions(wave("p2"), whole);
  expect(whole.regionMemory?.[0]?.key).toBe("l1+s1@L#0");
  for (const place of [
    [15, -2],
    [25, 2],
    [45, 2],
  ] as const) {
    expect(numberAt(shortened, place)).toBe(numberAt(whole, place));
  }
});

it("gives no two regions one number when the one that was replaced comes back", () => {
  const { sketch: first, circleId } = addCircle(EMPTY_SKETCH, [0, 0], 5);
  const { sketch: second, centerId } = addCircle(first, [0, 0], 5);
  const alone = rememberRegions(first);
  // The second circle looks just like the first and takes over its number 0. The entry of the
  // first stays in the memory without a number, so it can't claim 0 when its circle returns.
  const replaced = rememberRegions({ ...without(second, [circleId]), regionMemory: alone.regionMemory ?? [] }, alone);
  const moved: PointEntity = { id: centerId, kind: "point", x: 20, y: 0 };
  const entities = [...without(second, [centerId]).entities, moved];
  const both = rememberRegions({ ...replaced, entities }, replaced);
  expect([alone, replaced].map((sketch) => numberAt(sketch, [0, 0]))).toEqual([0, 0]);
  expect([numberAt(both, [20, 0]), numberAt(both, [0, 0])]).toEqual([0, 1]);
});

it("never gives a number out twice, however many regions came and went", () => {
  let sketch = rememberRegions(withSquare(EMPTY_SKETCH, [0, 0]));
  const given = new Set([0]);
  // 42 rounds are more than the memory holds, so entries drop out on the way. The square stays
  // throughout: a circle alone in its sketch would take over a lost number.
  for (let i = 1; i <= MAX_REMEMBERED_REGIONS + 10; i++) {
    const { sketch: drawn, circleId } = addCircle(sketch, [100 + 10 * i, 0], 1 + i / 100);
    const added = rememberRegions(drawn, sketch);
    const number = numberAt(added, [100 + 10 * i, 0.1]) ?? -1;
    expect(given.has(number)).toBe(false);
    given.add(number);
    // As construction the circle bounds no region any more, though its entity stays in the sketch.
    const entities = added.entities.map((entity) =>
      entity.id === circleId ? { ...entity, construction: true } : entity,
    );
    sketch = rememberRegions({ ...added, entities }, added);
  }
  expect(sketch.regionMemory).toHaveLength(1 + MAX_REMEMBERED_REGIONS);
});

it("leaves a sketch without regions as it is", () => {
  expect(rememberRegions(EMPTY_SKETCH)).toBe(EMPTY_SKETCH);
});
