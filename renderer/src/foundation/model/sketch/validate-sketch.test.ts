/*
 * Validates one sketch that must pass, then altered copies of it that must fail with an exact path
 * and message. The first table replaces fields of single records through `withFields`; the second
 * replaces whole lists. Since the validator answers with the first problem only, a row also
 * depends on nothing earlier in the order of checks being refused. The paths contain positions in
 * `SKETCH`, so inserting a record before others shifts the indexes that the rows expect.
 */
import { describe, expect, it } from "vitest";

import type { UncheckedRecord } from "./sketch-problem.ts";
import type { Sketch } from "./sketch.ts";
import { validateSketch } from "./validate-sketch.ts";

/**
 * `as const` keeps "line" a literal and the midpoint a tuple, which the type of the sketch can
 * then accept.
 */
const SIGNATURE = { curve: "line", midpoint: [0, 0, 0], length: 1, direction: null } as const;

/** One of everything, with references to the origin and to what stands further down. */
const SKETCH: Sketch = {
  entities: [
    { id: "l1", kind: "line", a: "p1", b: "p2" },
    { id: "p1", kind: "point", x: 0, y: 0, construction: true },
    { id: "p2", kind: "point", x: 1, y: 0 },
    { id: "p3", kind: "point", x: 0, y: 1 },
    { id: "c1", kind: "circle", center: "p1", radius: 0.5 },
    { id: "a1", kind: "arc", center: "p1", start: "p2", end: "p3" },
    { id: "e1", kind: "ellipse", center: "p1", major: "p2", minor: "p3" },
    { id: "ea1", kind: "ellipticArc", center: "p1", major: "p2", minor: "p3", start: "p2", end: "p3" },
    { id: "s1", kind: "spline", mode: "control", points: ["p1", "p2", "p3"], degree: 3, knots: [0, 0, 0, 1, 1, 1] },
    { id: "s2", kind: "spline", mode: "fit", points: ["p1", "p2"], handles: ["p3", null] },
    {
      id: "t1",
      kind: "text",
      anchor: "p1",
      text: "",
      font: "inter",
      outline: "",
      height: 5,
      angle: -90,
      align: "right",
    },
    { id: "l2", kind: "line", a: "p2", b: "p3" },
  ],
  constraints: [
    { id: "k1", kind: "coincident", refs: ["origin", "p1"] },
    { id: "k2", kind: "rotate", refs: ["p2", "p3", "p1"], value: 90 },
    // The solver judges what the references are.
    { id: "k3", kind: "parallel", refs: ["p1", "p2"] },
  ],
  dimensions: [
    { id: "m1", name: "d1", kind: "distance", refs: ["l1"], value: 0, expression: "width / 2", offset: -5, along: 0.5 },
    { id: "m2", name: "width", kind: "angle", refs: ["l1", "l2"], value: 135, driven: true },
  ],
  projections: [
    { id: "j1", source: { kind: "edge", ref: { bodyId: "b", key: "f|g", signature: SIGNATURE } }, entities: ["l1"] },
  ],
  patterns: [
    { id: "pat1", kind: "linear", sources: ["c1"], created: [], count: 200, lines: ["l1", "l2"], count2: 2 },
    { id: "pat2", kind: "circular", sources: ["c1"], created: ["a1"], count: 2, center: "origin", angle: -360 },
  ],
  regionMemory: [
    { key: "c1", sample: [0, 0], area: 1, box: [0, 0, 1, 1] },
    { key: "l1", sample: [0, 0], area: 1, box: [0, 0, 1, 1], n: 0 },
  ],
  resized: [
    {
      id: "p2",
      places: [
        [2, 0],
        [1, 0],
      ],
    },
    { id: "c1", places: [[1], [0.5]] },
  ],
};

/** The sketch with some fields of the record with this id (or key) replaced. */
function withFields(id: string, fields: object): UncheckedRecord {
  // A record is recognised by the value of its first property, so the id or key must stand first
  // in the literals above. One id can hit several lists: "c1" is a circle, a remembered region and
  // a resized entity, and all three get the fields. With { radius: 0 } the circle is reported
  // first; with { sample: [0, NaN] } the circle gets a field that its check passes over, and the
  // region is reported.
  const entries = Object.entries(SKETCH).map(([name, list]: [string, readonly object[]]) => [
    name,
    list.map((record) => (Object.values(record)[0] === id ? { ...record, ...fields } : record)),
  ]);
  // Typed as an unchecked record, because the replaced fields may break the type of a sketch.
  return Object.fromEntries(entries);
}

// Several values sit on the edge of what is allowed: counts of 200 and 2, an angle of -360, a
// dimension of 0, an empty `created`. The line l1 names points that follow it, which works only if
// ids are gathered before references are followed.
it("accepts a sketch with one of everything", () => {
  expect(validateSketch(SKETCH)).toBeUndefined();
});

// The validator holds its sets of ids at module level, so what one call enters could leak into the
// next.
it("knows no ids of the sketch before", () => {
  validateSketch(SKETCH);
  // l1 still names p1. Were p1 remembered from the call before, the missing point would go
  // unnoticed.
  const entities = SKETCH.entities.filter(({ id }) => id !== "p1");
  expect(validateSketch({ ...SKETCH, entities })).toMatchObject({ message: "expected the id of a point entity" });
});

describe("refuses", () => {
  // Some rows pin down more than a message. "constructor" is a name that plain objects inherit, so
  // it must not be taken for a known kind, and { toString: 1 } cannot be converted to a string:
  // putting it into a text directly would throw. The row with a wrong angle and a wrong height
  // fixes which is reported first. In ["p1", "k1"], k1 is already a known id, but that of a
  // constraint, so it is refused as an entity. For pat1, ["l1"] fails because its `count2` of 2
  // stays behind.
  it.each<[id: string, fields: object, path: string, message: string]>([
    ["p1", { id: "origin" }, "entities[1].id", "expected a non-empty, non-reserved string"],
    ["p2", { id: "p1" }, "entities[2].id", 'duplicate id "p1"'],
    ["p1", { construction: null }, "entities[1].construction", "expected a boolean"],
    ["p1", { kind: "constructor" }, "entities[1].kind", 'unknown entity kind "constructor"'],
    ["p1", { kind: { toString: 1 } }, "entities[1].kind", 'unknown entity kind "[object]"'],
    ["p1", { x: Infinity }, "entities[1].x", "expected a number"],
    ["c1", { radius: 0 }, "entities[4].radius", "expected a positive number"],
    ["t1", { angle: "90", height: 0 }, "entities[10].angle", "expected a number"],
    ["t1", { height: 0 }, "entities[10].height", "expected a positive number"],
    ["t1", { outline: undefined }, "entities[10].outline", "expected a string"],
    ["t1", { align: "left" }, "entities[10].align", 'expected "center" or "right"'],
    ["s1", { mode: "nurbs" }, "entities[8].mode", 'expected "control" or "fit"'],
    ["s1", { points: ["p1"] }, "entities[8].points", "expected at least two point ids"],
    ["s1", { degree: 1.5 }, "entities[8].degree", "expected a positive integer"],
    ["s1", { knots: [0, 0, 0, 0, 1, 1, 1] }, "entities[8].knots", "expected a clamped knot vector"],
    ["s2", { knots: [0, 1] }, "entities[9].knots", "expected a clamped knot vector"],
    ["s2", { handles: ["p3"] }, "entities[9].handles", "expected [point id | null, point id | null]"],
    ["l1", { b: "origin" }, "entities[0].b", "expected the id of a point entity"],
    ["a1", { end: "l1" }, "entities[5].end", "expected the id of a point entity"],
    ["s1", { points: ["p1", null, "p2"] }, "entities[8].points", "expected ids of point entities"],
    ["s2", { handles: ["l1", null] }, "entities[9].points", "expected ids of point entities"],
    ["k1", { id: "" }, "constraints[0].id", "expected a non-empty string"],
    ["k1", { id: "l1" }, "constraints[0].id", 'duplicate id "l1"'],
    ["k1", { kind: "glued" }, "constraints[0].kind", 'unknown constraint kind "glued"'],
    ["k2", { refs: [] }, "constraints[1].refs", "expected ids of entities of this sketch"],
    ["k2", { refs: ["p1", "k1"] }, "constraints[1].refs", "expected ids of entities of this sketch"],
    ["k2", { value: undefined }, "constraints[1].value", "expected the rotation angle in degrees"],
    ["m1", { name: "2w" }, "dimensions[0].name", "expected an identifier"],
    ["m2", { name: "d1" }, "dimensions[1].name", 'duplicate name "d1"'],
    ["m2", { value: -1 }, "dimensions[1].value", "expected a non-negative number"],
    ["m1", { along: null }, "dimensions[0].along", "expected a number"],
    [
      "j1",
      { source: { kind: "edge", ref: { bodyId: "b", key: "f" } } },
      "projections[0].source",
      "expected an edge or face reference",
    ],
    ["j1", { entities: ["p1"] }, "projections[0].entities", "expected ids of curve entities"],
    ["pat1", { count: 201 }, "patterns[0].count", "expected an integer 2..200"],
    ["pat1", { sources: ["origin"] }, "patterns[0].sources", "expected ids of entities of this sketch"],
    ["pat1", { lines: ["c1"] }, "patterns[0].lines", "expected one or two line ids"],
    ["pat1", { count2: undefined }, "patterns[0].count2", "expected an integer 2..200 with two lines"],
    ["pat1", { lines: ["l1"] }, "patterns[0].count2", "expected an integer 2..200 with two lines"],
    ["pat2", { center: "c1" }, "patterns[1].center", "expected the id of a point entity"],
    ["pat2", { angle: 360.5 }, "patterns[1].angle", "expected a non-zero angle within ±360"],
    ["c1", { sample: [0, NaN] }, "regionMemory[0]", "expected { key, sample, area, box }"],
    ["l1", { n: -1 }, "regionMemory[1].n", "expected a non-negative integer"],
    ["l1", { outline: [{ id: "l1", kind: "line" }] }, "regionMemory[1].outline", "expected curves and their points"],
  ])("%s with %o", (id, fields, path, message) => {
    // The whole problem is compared, so a right message at a wrong path fails too.
    expect(validateSketch(withFields(id, fields))).toEqual({ path, message });
  });

  // The second row has a bad entity and a bad list of dimensions: the list wins, because the three
  // required lists are tested before any record is opened. A null for `patterns` is not the same
  // as leaving it out. The places [2, 0] and [1] are each of an allowed length, but the places of
  // one entity must agree in length.
  it.each<[sketch: UncheckedRecord, path: string, message: string]>([
    [{}, "entities", "expected an array"],
    [{ ...SKETCH, entities: [null], dimensions: {} }, "dimensions", "expected an array"],
    [{ ...SKETCH, entities: [null] }, "entities[0]", "expected an object"],
    [{ ...SKETCH, patterns: null }, "patterns", "expected an array"],
    [{ ...SKETCH, resized: [{ id: "p2", places: [[2, 0], [1]] }] }, "resized[0]", "expected { id, places }"],
    [{ ...SKETCH, regionMemory: ["c1"] }, "regionMemory[0]", "expected { key, sample, area, box }"],
  ])("lists and records of the wrong type: %#", (sketch, path, message) => {
    expect(validateSketch(sketch)).toEqual({ path, message });
  });
});
