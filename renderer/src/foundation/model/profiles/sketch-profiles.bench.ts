/*
 * Times sketchProfiles on a generated sketch of 500 curves, once with a fresh list of entities on
 * each run and once with a list it has already seen. Before timing, the number of regions is
 * checked, so that a fast but wrong answer can't pass.
 */
import { expect, test } from "vitest";

import { measure } from "#test/support/bench/measure.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";

import type { Sketch, SketchEntity } from "../sketch/sketch.ts";

import { sketchProfiles } from "./sketch-profiles.ts";

/** A plate with rows of holes, slots, ellipses and splines: 500 curves, a row of circles crossing its neighbours. */
function largeSketch(): SketchEntity[] {
  const entities: SketchEntity[] = [];
  let curves = 0;
  // The list only grows, so its length makes a new id each time. Points don't add to the count of
  // curves.
  const point = (x: number, y: number): string => {
    const id = `p${entities.length}`;
    entities.push({ id, kind: "point", x, y });
    return id;
  };
  const id = (): string => `e${++curves}`;
  const outline = [point(-10, -10), point(510, -10), point(510, 210), point(-10, 210)];
  // Counting back three of four corners gives the next one, and from the last the first.
  outline.forEach((a, i) => entities.push({ id: id(), kind: "line", a, b: outline.at(i - 3) ?? a }));
  // Eight curves in each of 62 columns, and the four edges of the plate, make 500.
  for (let column = 0; column < 62; column++) {
    const x = 8 * column;
    const [left, right] = [point(x, 0), point(x + 4, 0)];
    const [leftTop, rightTop] = [point(x, 10), point(x + 4, 10)];
    entities.push({ id: id(), kind: "line", a: left, b: leftTop }, { id: id(), kind: "line", a: right, b: rightTop });
    entities.push({ id: id(), kind: "arc", center: point(x + 2, 10), start: rightTop, end: leftTop });
    entities.push({ id: id(), kind: "arc", center: point(x + 2, 0), start: left, end: right });
    entities.push({ id: id(), kind: "ellipse", center: point(x, 40), major: point(x + 3, 41), minor: point(x, 42) });
    entities.push({ id: id(), kind: "circle", center: point(x, 60), radius: 3 });
    // Wider than the spacing of 8, so each circle overlaps the next; those of radius 3 stay apart.
    entities.push({ id: id(), kind: "circle", center: point(x, 80), radius: 5 });
    const first = point(x, 100);
    // The first point comes again at the end to close the spline.
    const points = [first, point(x + 5, 103), point(x + 2, 110), first];
    entities.push({ id: id(), kind: "spline", mode: "fit", points });
  }
  expect(curves).toBe(500);
  return entities;
}

test("the regions of a sketch with 500 curves", () => {
  const sketch: Sketch = { entities: largeSketch(), constraints: [], dimensions: [] };
  // The plate, then a slot, ellipse, small circle and spline per column, then 62 large circles
  // less their overlaps, and the 61 overlaps.
  expect(sketchProfiles(sketch)).toHaveLength(1 + 62 * 4 + 62 + 61);

  // Copies, since the result is remembered with the list.
  reportAgainstYardstick(
    "regions of 500 curves",
    measure(() => sketchProfiles({ entities: [...sketch.entities] })).median,
    60,
  );
  // This list was already used for the check above, so even the first timed run finds its result
  // remembered.
  reportAgainstYardstick("the same regions again", measure(() => sketchProfiles(sketch)).median, 1);
});
