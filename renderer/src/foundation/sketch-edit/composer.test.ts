/*
 * Checks that `SketchComposer` gathers an edit without changing the sketch it was given, and that
 * its result holds just what the edit calls for. The tests start from one shared rectangle, whose
 * four points, four lines and four constraints use up the ids to p4, l4 and k4. They cover how a
 * pointer position becomes a point, how lists are kept or revised, and what pruning leaves in
 * `result`.
 */
import { expect, it } from "vitest";

import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH, ORIGIN_POINT_ID, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { addComposerDimension, SketchComposer } from "./composer.ts";
import { deleteSketchItems } from "./delete-items.ts";
import { sameSketch } from "./same-sketch.ts";
import type { PlacedPoint } from "./sketch-edit.ts";

/**
 * Shared by the tests below, so an edit that wrote to it would disturb the others.
 */
const { sketch: rectangle, lineIds, pointIds } = addRectangle(EMPTY_SKETCH, [0, 0], [40, 20]);
const [bottom] = lineIds;
const [corner] = pointIds;
const edge: EdgeRef = {
  bodyId: "body:a",
  key: "e",
  signature: { curve: "line", midpoint: [0, 0, 0], length: 1, direction: null },
};

// The first two rows also name the line as `curveId`: the origin and the midpoint must win over
// the curve, giving one constraint, not two.
it.each<[caught: string, placed: Omit<PlacedPoint, "pos">, constraint: readonly [string, string] | undefined]>([
  ["the origin", { pointId: ORIGIN_POINT_ID, curveId: bottom }, ["coincident", ORIGIN_POINT_ID]],
  ["the middle of a line", { midpointOf: bottom, curveId: bottom }, ["midpoint", bottom]],
  ["a curve", { curveId: bottom }, ["pointOnObject", bottom]],
  ["nothing", {}, undefined],
  ["a point that is gone", { pointId: "p99" }, undefined],
  ["a line that is gone", { midpointOf: "l99" }, undefined],
  ["a curve that is gone", { curveId: "c99" }, undefined],
])("ties a new point to what the pointer caught: %s", (_, placed, constraint) => {
  const composer = new SketchComposer(rectangle);
  const point = composer.pointFor({ pos: [7, 0], ...placed });
  expect(composer.entities.get(point)).toEqual({ id: "p5", kind: "point", x: 7, y: 0 });
  // Skips the rectangle's own constraints; the next one added is therefore k5.
  expect(composer.constraints.items.slice(4)).toEqual(
    constraint ? [{ id: "k5", kind: constraint[0], refs: [point, constraint[1]] }] : [],
  );
});

it("takes the point that the pointer caught, and leaves the sketch as it was", () => {
  const composer = new SketchComposer(rectangle);
  // A caught point that still exists is returned as it is: the position 0.01 is ignored and
  // nothing is added.
  expect(composer.pointFor({ pos: [0.01, 0], pointId: corner })).toBe(corner);
  expect(sameSketch(composer.result().sketch, rectangle)).toBe(true);
});

it("stores a sketch alike when an edit is taken back by another", () => {
  // The empty `regionMemory` matters too: a list that was present but empty has to come through
  // the edit for the sketches to compare alike.
  const sketch: Sketch = {
    ...rectangle,
    projections: [{ id: "j1", source: { kind: "edge", ref: edge }, entities: [bottom] }],
    regionMemory: [],
    patterns: [{ id: "pat1", kind: "circular", sources: [bottom], created: [], count: 2, center: corner, angle: 90 }],
  };
  const composer = new SketchComposer(sketch);
  const line = composer.addLine(corner, composer.addPoint([5, -5]));
  const drawn = composer.result().sketch;
  expect(sameSketch(drawn, sketch)).toBe(false);
  // Only the line is named, so the sketches match only if its free end at (5, -5) goes with it,
  // while the rectangle's corner stays.
  expect(sameSketch(deleteSketchItems(drawn, [line]), sketch)).toBe(true);
});

it("keeps every list that an edit doesn't touch, and the given sketch", () => {
  const before = structuredClone(rectangle);
  const composer = new SketchComposer(rectangle);
  addComposerDimension(composer, "distance", [bottom], 40);
  // The name is chosen from the composer's current data, which already holds d1, so this one
  // becomes d2.
  addComposerDimension(composer, "distance", [lineIds[1]], 20);
  const { sketch } = composer.result();
  // `toBe` asks for the very same array, not an equal copy.
  expect(sketch.entities).toBe(rectangle.entities);
  expect(sketch.constraints).toBe(rectangle.constraints);
  expect(sketch.dimensions.map(({ id, name, value }) => [id, name, value])).toEqual([
    ["m1", "d1", 40],
    ["m2", "d2", 20],
  ]);
  expect(rectangle).toEqual(before);
});

it("names only optional constraints that are still there", () => {
  const composer = new SketchComposer(rectangle);
  const line = composer.addLine(corner, composer.addPoint([5, -5]));
  const kept = composer.constrain("perpendicular", [line, bottom], true);
  // The line ends at that corner: it lies on the line anyway.
  composer.constrain("pointOnObject", [corner, line], true);
  // Pruning drops the second optional constraint, and `result` then filters the optional ids by
  // the constraints that survived.
  const edit = composer.result([line]);
  expect(edit.optional).toEqual([kept]);
  expect(edit.sketch.constraints.at(-1)?.id).toBe(kept);
  expect(edit.select).toEqual([line]);
});

it("replaces records in their place and drops what a change gives up", () => {
  const composer = new SketchComposer(rectangle);
  composer.entities.revise((entity) => (entity.kind === "point" ? { ...entity, x: entity.x + 1 } : entity));
  // Returning undefined removes the record; returning it unchanged keeps it in its place.
  composer.constraints.revise((constraint) => (constraint.kind === "vertical" ? undefined : constraint));
  const { sketch } = composer.result();
  expect(sketch.entities.map(({ id }) => id)).toEqual(rectangle.entities.map(({ id }) => id));
  expect(sketch.entities[0]).toMatchObject({ id: corner, x: 1, y: 0 });
  expect(sketch.constraints.map(({ kind }) => kind)).toEqual(["horizontal", "horizontal"]);
});
