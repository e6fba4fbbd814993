/*
 * Checks which rectangles drawn near a projected rim are recognised as offsets of it. The sketches
 * carry no record of an offset, so geometry, constraints and dimensions alone decide.
 */
import { expect, it } from "vitest";

import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { rectangle } from "#test/support/kernel/solid-steps.ts";
import { writtenSketch } from "#test/support/sketch/written-sketch.ts";

import { findOffsets } from "./find-offsets.ts";

/**
 * The entity ids are those that withLip gives to the four lines of the outline, and they come back
 * as the keys of what is found.
 */
const RIM = {
  id: "j1",
  source: {
    kind: "face",
    ref: {
      bodyId: "b",
      key: "top",
      signature: { surface: "plane", normal: [0, 0, 1], centroid: [30, 20, 0], area: 2400, adjacentFaces: 4 },
    },
  },
  entities: ["south", "east", "north", "west"],
} as const;

/**
 * The rim is 60 by 40 and the lip starts at (2, 2) with a height of 36, so three sides are 2 away
 * from it. The fourth is 58 - width away: 2 for a width of 56, 8 for 50.
 */
const withLip = (width: number, relations: object = {}): Sketch => {
  const lip = rectangle([2, 2], width, 36);
  const drawn = {
    points: { ...lip.points, a: [0, 0], b: [60, 0], c: [60, 40], d: [0, 40] },
    curves: {
      ...lip.curves,
      south: { kind: "line", a: "a", b: "b" },
      east: { kind: "line", a: "b", b: "c" },
      north: { kind: "line", a: "c", b: "d" },
      west: { kind: "line", a: "d", b: "a" },
    },
    ...relations,
  } as const;
  return { ...writtenSketch(drawn), projections: [RIM] };
};

it.each<[what: string, sketch: Sketch, found: number]>([
  ["a lip beside its rim", withLip(56), 1],
  ["a lip with one side dimensioned from its rim", withLip(50, { dimensions: { d1: "distance line1 east = 8" } }), 1],
  ["no rectangle of a size of its own", withLip(56, { dimensions: { d1: "distance line1 line3 = 56" } }), 0],
  ["no rectangle that was drawn there", withLip(56, { constraints: ["horizontal line0"] }), 0],
])("finds %s", (_what, sketch, found) => {
  expect(findOffsets(sketch, RIM)).toEqual(
    found ? [{ south: "line0", east: "line1", north: "line2", west: "line3" }] : [],
  );
});
