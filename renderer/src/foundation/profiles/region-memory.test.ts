/*
 * Follows the numbers of regions while shapes come and go. The steps hand the edited sketch and
 * the one before it to `rememberRegions`, then look up the number at a place that lies inside a
 * known shape.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "../math/vec2.ts";
import { addCircle, addRectangle } from "../sketch/shapes.ts";
import { EMPTY_SKETCH, type Sketch } from "../sketch/sketch.ts";

import { MAX_REMEMBERED_REGIONS, regionNumbers, rememberRegions } from "./region-memory.ts";
import { sketchProfiles } from "./sketch-profiles.ts";

/**
 * Squares have sides of 5, so those placed 10 apart do not touch and bound one region each.
 */
const withSquare = (sketch: Sketch, [x, y]: Vec2): Sketch => addRectangle(sketch, [x, y], [x + 5, y + 5]).sketch;

const without = (sketch: Sketch, ids: readonly string[]): Sketch => ({
  ...sketch,
  entities: sketch.entities.filter(({ id }) => !ids.includes(id)),
});

/** The number of the region around a point. */
function numberAt(sketch: Sketch, [x, y]: Vec2): number | undefined {
  // Compares with the box and not the outline, which is enough for shapes that lie apart. Without
  // a match the answer is undefined.
  const region = sketch.regionMemory?.find(({ box }) => box[0] < x && x < box[2] && box[1] < y && y < box[3]);
  return region?.n;
}

const inOrder = [0, 10, 20, 30].reduce<Sketch>((sketch, x) => withSquare(sketch, [x, 0]), EMPTY_SKETCH);
// Regions count in the order of their keys, in which l10 stands before l5: the third square has number 1.
const LINES_OF_THIRD = ["l9", "l10", "l11", "l12"];

it("numbers the regions of an older sketch in their order, and keeps the numbers when one goes", () => {
  const written = rememberRegions(without(inOrder, LINES_OF_THIRD), inOrder);
  // The order of keys is first, third, fourth, second square, hence 0, 1, 2, 3. With the third
  // gone, the rest keep 0, 3 and 2 from left to right.
  expect([2, 12, 32].map((x) => numberAt(written, [x, 2]))).toEqual([0, 3, 2]);
  expect(regionNumbers(sketchProfiles(written), written.regionMemory)).toEqual([0, 2, 3]);
});

it("gives a region that is drawn anew its old number, and another one a new number", () => {
  const cleared = rememberRegions(without(inOrder, LINES_OF_THIRD), inOrder);
  const again = rememberRegions(withSquare(cleared, [20, 0]), cleared);
  expect(numberAt(again, [22, 2])).toBe(1);
  const elsewhere = rememberRegions(withSquare(cleared, [50, 50]), cleared);
  // 0 to 3 are taken, and 1 stays reserved for the square that went.
  expect(numberAt(elsewhere, [52, 52])).toBe(4);
});

it("never gives a number out twice, however many regions came and went", () => {
  let sketch = rememberRegions(withSquare(EMPTY_SKETCH, [0, 0]));
  const given = new Set([0]);
  // Runs past the limit of the memory, so that regions are forgotten on the way.
  for (let i = 1; i <= MAX_REMEMBERED_REGIONS + 10; i++) {
    const { sketch: drawn, circleId } = addCircle(sketch, [100 + 10 * i, 0], 1 + i / 100);
    const added = rememberRegions(drawn, sketch);
    // A missing number becomes -1, which fails at its second occurrence.
    const number = numberAt(added, [100 + 10 * i, 0.1]) ?? -1;
    expect(given.has(number)).toBe(false);
    given.add(number);
    // The circle stays in the list but, as construction, no longer bounds a region.
    const entities = added.entities.map((entity) =>
      entity.id === circleId ? { ...entity, construction: true } : entity,
    );
    sketch = rememberRegions({ ...added, entities }, added);
  }
  // The square that is still drawn, and as many vanished circles as the limit allows.
  expect(sketch.regionMemory).toHaveLength(1 + MAX_REMEMBERED_REGIONS);
});

it("leaves a sketch without regions as it is", () => {
  // `toBe` asks for the same object, not an equal copy.
  expect(rememberRegions(EMPTY_SKETCH)).toBe(EMPTY_SKETCH);
});
