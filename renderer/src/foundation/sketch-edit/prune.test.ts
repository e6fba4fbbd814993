/*
 * Pins down what disappears along with an edit and what has to survive it. The cases build small
 * sketches with a composer, delete, draw, measure or trim, and compare what is left. Much of it
 * turns on what counts as use: a curve holds its points, and a constraint that names a curve holds
 * what it refers to, but a dimension holds nothing. Points that stood alone before the edit are
 * the exception, and patterns and projections shrink or go with their curves.
 */
import { describe, expect, it } from "vitest";

import { addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH, ORIGIN_POINT_ID, type Sketch, type SketchProjection } from "#foundation/model/sketch/sketch.ts";

import { addComposerDimension, SketchComposer } from "./composer.ts";
import { deleteSketchItems } from "./delete-items.ts";
import { pruneSketch } from "./prune.ts";
import { addPolygonShape } from "./shapes/polygon.ts";
import { trimSketchCurve } from "./trim/trim-curve.ts";

const ids = (records: readonly { readonly id: string }[] | undefined) => records?.map(({ id }) => id);

/** Two lines that share a corner, the free end of one dimensioned from the origin. */
function corner() {
  // Each call starts from an empty sketch and so gives the same ids again, which lets cases
  // compare their result with a fresh corner.
  const composer = new SketchComposer(EMPTY_SKETCH);
  const [a, b, c] = [composer.addPoint([10, 0]), composer.addPoint([20, 0]), composer.addPoint([20, 10])];
  const [first, second] = [composer.addLine(a, b), composer.addLine(b, c)];
  return { composer, a, b, c, first, second };
}

function drawLine(sketch: Sketch): Sketch {
  const composer = new SketchComposer(sketch);
  // Runs along y = 4 from x = 15 to 25 and so crosses the corner's upright line at (20, 4), which
  // gives the trim below a place to cut.
  composer.addLine(composer.addPoint([15, 4]), composer.addPoint([25, 4]));
  return composer.result().sketch;
}

function measure(sketch: Sketch, refs: readonly string[]): Sketch {
  const composer = new SketchComposer(sketch);
  addComposerDimension(composer, "distance", refs, 5);
  return composer.result().sketch;
}

it("takes the ends of a deleted line along, with what measured them, but no shared corner", () => {
  const { composer, a, b, c, first, second } = corner();
  addComposerDimension(composer, "horizontalDistance", [ORIGIN_POINT_ID, a], 10);
  addComposerDimension(composer, "horizontalDistance", [ORIGIN_POINT_ID, b], 20);
  composer.constrain("perpendicular", [first, second]);
  const sketch = deleteSketchItems(composer.data, [first]);
  // The second line still ends on b, so b stays with its dimension. Nothing is built on a any
  // more, and the perpendicular constraint has lost one of its lines.
  expect(ids(sketch.entities)).toEqual([b, c, second]);
  expect(sketch.dimensions.map(({ refs }) => refs)).toEqual([[ORIGIN_POINT_ID, b]]);
  expect(sketch.constraints).toEqual([]);
});

it("leaves no loose dot on the curve that a deleted line ended on, unless it is measured", () => {
  const { composer, second } = corner();
  const [on, free] = [composer.addPoint([20, 5]), composer.addPoint([30, 5])];
  composer.constrain("pointOnObject", [on, second]);
  const line = composer.addLine(on, free);
  // `pruneSketch` alone would keep this point, since its constraint names a curve that is still
  // there; the deletion has to take it out.
  expect(deleteSketchItems(composer.data, [line])).toEqual(corner().composer.data);
  // The point (20, 5) is √425, about 20.6, from the origin, so the dimension agrees with the
  // drawing.
  addComposerDimension(composer, "distance", [ORIGIN_POINT_ID, on], 20.6);
  expect(ids(deleteSketchItems(composer.data, [line]).entities)).toContain(on);
});

it("deletes every curve that is built on a deleted point", () => {
  const { composer, b, c } = corner();
  const circle = composer.addCircle(c, 3);
  // Both lines end on b and go with it. Point a is then unused, while c remains as the centre of
  // the circle.
  expect(ids(deleteSketchItems(composer.data, [b]).entities)).toEqual([c, circle]);
});

it("keeps the centre of a shape, by which the shape is placed, as long as the shape", () => {
  const { sketch, pointIds, lineIds } = addRectangle(EMPTY_SKETCH, [5, 5], [15, 15], { size: true });
  const composer = new SketchComposer(sketch);
  const center = composer.addPoint([10, 10]);
  // No curve is built on the centre. It counts as used only because this constraint sets it
  // between two corners that are on curves.
  composer.constrain("symmetric", [pointIds[0], pointIds[2], center]);
  addComposerDimension(composer, "horizontalDistance", [ORIGIN_POINT_ID, center], 10);
  const placed = composer.result().sketch;
  // A second pass through a composer shows that the centre also outlasts later edits, not just the
  // one that placed it.
  const next = new SketchComposer(placed).result().sketch;
  expect(ids(next.entities)).toContain(center);
  expect(next.dimensions).toHaveLength(3);
  // Without the lines the corners are on no curve, so the centre loses its hold as well and the
  // dimensions follow.
  expect(deleteSketchItems(next, lineIds)).toEqual(EMPTY_SKETCH);
});

it("takes the corners of a deleted polygon along, but not those between which others hang", () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const around = { sides: 6, inscribed: false };
  const { lineIds, circleId } = addPolygonShape(composer, { pos: [0, 0] }, { pos: [4, 3] }, around);
  // With every curve gone nothing is left to hold a point, so the constraints between the points
  // can't keep them either.
  expect(deleteSketchItems(composer.data, [...lineIds, circleId])).toEqual(EMPTY_SKETCH);
  expect(deleteSketchItems(composer.data, lineIds.slice(1, 3)).entities).toHaveLength(12);
});

it("drops points that only each other refer to", () => {
  const { composer, a } = corner();
  const [loose, other] = [composer.addPoint([1, 1]), composer.addPoint([1, 1])];
  // Neither a coincidence between two points nor a dimension counts as use, so both points go,
  // although the dimension reaches a point of the line.
  composer.constrain("coincident", [loose, other]);
  addComposerDimension(composer, "distance", [loose, a], 9);
  expect(composer.result().sketch).toEqual(corner().composer.data);
});

describe("a drill mark of an imported drawing, on which nothing is built", () => {
  const mark = { id: "mark", kind: "point", x: 15, y: 5 } as const;
  const { composer, first, second } = corner();
  // The mark is put straight into the list, so that it is there, unused, before the edit begins.
  const drawing: Sketch = { ...composer.data, entities: [...composer.data.entities, mark] };

  it.each<[string, (sketch: Sketch) => Sketch | undefined]>([
    ["a line is drawn", drawLine],
    ["it is measured", (sketch) => measure(sketch, [mark.id, first])],
    ["a line is deleted", (sketch) => deleteSketchItems(sketch, [first])],
    ["a line is trimmed", (sketch) => trimSketchCurve(drawLine(sketch), second, [20, 8])?.sketch],
  ])("stays when %s", (_, edit) => {
    // Whatever the edit, the sketch before it held the mark with nothing built on it, and that
    // alone keeps it. The dimension in the second case would not.
    expect(edit(drawing)?.entities).toContainEqual(mark);
  });

  it("goes when it is deleted itself", () => {
    // Standing alone before only spares a point from pruning; it does not bring back one that the
    // edit itself removed.
    expect(deleteSketchItems(drawing, [mark.id])).toEqual(composer.data);
  });
});

const projection = (entities: readonly string[]): SketchProjection => ({
  id: "j1",
  source: {
    kind: "edge",
    ref: {
      bodyId: "body:a",
      key: "e",
      signature: { curve: "line", midpoint: [0, 0, 0], length: 1, direction: [1, 0, 0] },
    },
  },
  entities,
});

/** A circle repeated along a line: the second copy's centre is placed by the first's. */
function pattern(): { sketch: Sketch; source: string; line: string; copies: readonly string[]; last: string } {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const [base, handle, last] = [composer.addPoint([0, 0]), composer.addPoint([10, 0]), composer.addPoint([20, 0])];
  const line = composer.addLine(base, handle, true);
  const source = composer.addCircle(base, 2);
  const copies = [composer.addCircle(handle, 2), composer.addCircle(last, 2)];
  // Ties the step from `handle` to `last` to the step from `base` to `handle`, 10 along x each.
  // The first two refs are the ones through which copies keep each other.
  composer.constrain("translate", [handle, last, base, handle]);
  const created = [...copies, last];
  // The count of 3 includes the source circle. `handle` is not listed as created, because it is
  // the end of the line that gives the direction.
  composer.patterns.set({ id: "pat1", kind: "linear", sources: [source], created, count: 3, lines: [line] });
  return { sketch: composer.result().sketch, source, line, copies, last };
}

describe("patterns and projections", () => {
  it("narrows a projection to its curves that are left, and drops it with the last", () => {
    const { composer, first, second } = corner();
    composer.projections.set(projection([first, second]));
    const narrowed = deleteSketchItems(composer.data, [first]);
    expect(narrowed.projections).toEqual([projection([second])]);
    // A projection with no curves left is dropped, and the list disappears with its last record.
    expect(deleteSketchItems(narrowed, [second])).toEqual(EMPTY_SKETCH);
  });

  it("keeps the points by which copies follow each other when a copy is deleted", () => {
    const { sketch, copies, last } = pattern();
    const left = deleteSketchItems(sketch, copies);
    // No circle sits on `last` now, but the line still uses `handle`, and the translate constraint
    // carries that use over to `last`.
    expect(left.patterns?.[0]?.created).toEqual([last]);
    expect(ids(left.constraints)).toEqual(ids(sketch.constraints));
  });

  it.each(["source", "line"] as const)("drops the pattern without its %s", (gone) => {
    const fixture = pattern();
    // A pattern needs at least one source and all of its lines; losing either drops the whole
    // record, not just the part.
    expect(deleteSketchItems(fixture.sketch, [fixture[gone]])).not.toHaveProperty("patterns");
  });
});

it("answers the same sketch when there is nothing to drop", () => {
  const sketch = corner().composer.data;
  // Identity matters, not just equal content: pruning repeats until a pass answers the very sketch
  // it was given, so a needless copy would keep it going forever.
  expect(pruneSketch(sketch)).toBe(sketch);
});
