/*
 * Changes slots, or the shapes around them, and checks that they keep their middle, width or
 * length. Some tests call the solver directly on a whole sketch, where a dimension already has a
 * value other than the drawn one; the others add a dimension through `resizedPlaces`.
 */
import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { EMPTY_SKETCH, entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { addArcSlotShape } from "#foundation/sketch-edit/shapes/arc-slot.ts";
import { rectangle, together } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { arc, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

test.each([4, 9])("a curved slot gets %s mm wide about its middle, which stays", async (width) => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  addArcSlotShape(composer, { pos: [10, 5] }, { pos: [30, 5] }, [10, 25], 3, true, { width: 6 });
  const before = composer.data;
  // Relies on the composer adding the centre and the two ends of the middle arc before any other
  // point.
  const [center = "", first = "", last = ""] = before.entities.flatMap(({ id, kind }) =>
    kind === "point" ? [id] : [],
  );
  // Sets every dimension to the new width, which only works while the slot has no other one. The
  // copies leave `before` as it was, to compare with later.
  const dimensions = before.dimensions.map((each) => Object.assign({}, each, { value: width }));
  const { sketch } = await sketchSolver.solve({ sketch: { ...before, dimensions } });
  // Rounds to six decimals, so that tiny remainders of the solving don't count as moves.
  const placesIn = (some: Sketch) =>
    [center, first, last].map((id) => pointOf(entityMap(some), id)?.map((value) => roundTo(value, 6)));
  expect(placesIn(sketch)).toEqual(placesIn(before));
});

test("a slot stays level and as wide at both ends when one of them gets another radius", async () => {
  // The arcs are drawn with a radius of 12, but the right one is to get 9. No constraint makes
  // them equal: tangents alone would also allow a slot that tapers from 24 to 18.
  const slot = writtenSketch({
    points: { m: [0, 0], n: [50, 0], a: [0, -12], b: [50, -12], c: [50, 12], d: [0, 12] },
    curves: { foot: line("a", "b"), right: arc("n", "b", "c"), top: line("c", "d"), left: arc("m", "d", "a") },
    constraints: [
      "horizontal foot",
      ...["foot right", "right top", "top left", "left foot"].map((on) => `tangent ${on}`),
    ],
    dimensions: { r: "radius right = 9" },
  });
  const { sketch } = await sketchSolver.solve({ sketch: slot });
  const [a = [0, 0], b = [0, 0], c = [0, 0], d = [0, 0]] = ["a", "b", "c", "d"].map((id) =>
    pointOf(entityMap(sketch), id),
  );
  // Twice the radius of 9 at both ends, measured upright, which also shows that the top is still
  // level.
  expect([c[1] - b[1], d[1] - a[1]].map((width) => roundTo(width, 6))).toEqual([18, 18]);
});

test("a slot stays as long in a label that gets wider", async () => {
  // The dashed line joins the centres of both round ends, so its length of 40 is that of the slot.
  // Nothing ties the slot to the label's sides.
  const slot: WrittenSketch = {
    points: { l: [-20, 0], r: [20, 0], p: [-20, -5], q: [20, -5], s: [20, 5], t: [-20, 5] },
    curves: {
      middle: { ...line("l", "r"), construction: true },
      pq: line("p", "q"),
      st: line("s", "t"),
      qs: arc("r", "q", "s"),
      tp: arc("l", "t", "p"),
    },
    constraints: ["tangent pq tp", "tangent pq qs", "tangent st tp", "tangent st qs", "equal tp qs", "horizontal pq"],
  };
  const label = together(rectangle("abcd", [-40, -20], [40, 20]), slot);
  // The label grows from 80 to 110. Only the two centres are compared, so its own corners are free
  // to move either way.
  expect(await resizedPlaces(label, "distance ab = 110")).toMatchObject({ l: [-20, 0], r: [20, 0] });
});

test("a curved slot about the centre of its dome keeps its length when that gets lower", async () => {
  const dome: WrittenSketch = {
    points: { m: [0, 0], a: [-50, 0], b: [-50, -40], c: [50, -40], d: [50, 0] },
    curves: { top: arc("m", "d", "a"), ab: line("a", "b"), bc: line("b", "c"), cd: line("c", "d") },
    constraints: ["vertical ab", "horizontal bc", "vertical cd", "tangent ab top", "tangent cd top"],
  };
  // Both long arcs turn about m, the centre of the dome, which comes from the other sketch. With
  // radii of 30 and 20, the round ends have their centres at 25.
  const slot: WrittenSketch = {
    points: { l: [-20, 15], r: [20, 15], p: [-24, 18], q: [24, 18], s: [16, 12], t: [-16, 12] },
    curves: {
      outer: arc("m", "q", "p"),
      inner: arc("m", "s", "t"),
      left: arc("l", "p", "t"),
      right: arc("r", "s", "q"),
    },
    constraints: ["outer left", "outer right", "inner left", "inner right"].map((pair) => `tangent ${pair}`),
    dimensions: { radius: "radius outer = 30" },
  };
  const plate = together(dome, slot);
  // Compares all points: the bottom corners come up by 10, from -40 to -30, and everything else
  // stays where it was drawn, the shared centre included.
  expect(await resizedPlaces(plate, "distance ab = 30")).toEqual({ ...plate.points, b: [-50, -30], c: [50, -30] });
});
