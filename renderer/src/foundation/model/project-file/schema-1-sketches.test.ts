/*
 * Tests the migration of first-schema sketches together with the rewriting of the steps that refer
 * to them, all through `migrateSchema1Sketches`. The helpers build a sketch with the fixed id "s",
 * references to its profiles and references to faces; `migrateAfter` then returns only the later
 * steps, so a case can compare references without spelling out the rebuilt sketch.
 */
import { expect, it } from "vitest";

import { addRectangle } from "../sketch/shapes.ts";
import { EMPTY_SKETCH } from "../sketch/sketch.ts";

import { migrateSchema1Sketches } from "./schema-1-sketches.ts";

const PLATE = { kind: "rectangle", x: 0, y: 0, width: 80, height: 50 };
const HOLE = { kind: "circle", cx: 20, cy: 20, radius: 5 };
/** From (110, 0) to (100, 10). */
const TAB = { kind: "rectangle", x: 110, y: 0, width: -10, height: 10 };

const sketchStep = (...profiles: readonly object[]) => ({ id: "s", kind: "sketch", name: "Sketch 1", profiles });
/**
 * Without an index the reference means the whole sketch. The test is against undefined, so profile
 * 0 still gets its index written.
 */
const reference = (profileIndex?: number) => ({
  kind: "sketch",
  featureId: "s",
  ...(profileIndex !== undefined && { profileIndex }),
});
/**
 * The empty signature matters: a `key` is renamed only when a signature record stands beside it.
 */
const face = (key: string) => ({ bodyId: "b", key, signature: {} });

/** What becomes of steps after the sketch. */
const migrateAfter = (sketch: object, ...steps: readonly object[]): unknown => {
  const migrated = migrateSchema1Sketches([sketch, ...steps]);
  return Array.isArray(migrated) ? migrated.slice(1) : migrated;
};

// The expected entities come from `addRectangle` itself, so the migrated plate must equal a
// rectangle drawn with both dimension options on. The old `profiles` member must be gone.
it("rebuilds a profile as a sketch of entities with all its dimensions", () => {
  const plate = addRectangle(EMPTY_SKETCH, [0, 0], [80, 50], { position: true, size: true }).sketch;
  expect(migrateSchema1Sketches([sketchStep(PLATE)])).toEqual([
    { id: "s", kind: "sketch", name: "Sketch 1", ...plate },
  ]);
});

// Line ids run on across profiles, so the tab owns l5 to l8 and its edge number 3 becomes l8. Step
// 1 keeps its whole-sketch reference, step 3 names profile 7, which does not exist, and gets an
// empty list, and step 8 stays as it is because its sketch was not migrated.
it("names the profiles, edges and paths of every kind of step anew", () => {
  const plate = "l1+l2+l3+l4";
  const tab = "l5+l6+l7+l8";
  expect(
    migrateAfter(
      sketchStep(PLATE, TAB),
      { id: "1", kind: "extrude", profile: reference() },
      { id: "2", kind: "extrude", profile: reference(1) },
      { id: "3", kind: "extrude", profile: reference(7) },
      {
        id: "4",
        kind: "revolve",
        profile: reference(0),
        axis: { kind: "sketchEdge", featureId: "s", profileIndex: 1, segment: 3 },
      },
      { id: "5", kind: "sweep", profile: reference(0), path: reference(1) },
      { id: "6", kind: "loft", profiles: [reference(0), reference(1)] },
      {
        id: "7",
        kind: "pattern",
        pattern: { direction: { kind: "sketchEdge", featureId: "s", profileIndex: 0, segment: 0 } },
      },
      { id: "8", kind: "extrude", profile: { kind: "sketch", featureId: "other", profileIndex: 0 } },
    ),
  ).toEqual([
    { id: "1", kind: "extrude", profile: reference() },
    { id: "2", kind: "extrude", profile: { ...reference(), regions: [tab] } },
    { id: "3", kind: "extrude", profile: { ...reference(), regions: [] } },
    {
      id: "4",
      kind: "revolve",
      profile: { ...reference(), regions: [plate] },
      axis: { kind: "sketchLine", featureId: "s", entityId: "l8" },
    },
    {
      id: "5",
      kind: "sweep",
      profile: { ...reference(), regions: [plate] },
      path: { kind: "sketch", featureId: "s", region: tab },
    },
    {
      id: "6",
      kind: "loft",
      profiles: [
        { ...reference(), regions: [plate] },
        { ...reference(), regions: [tab] },
      ],
    },
    { id: "7", kind: "pattern", pattern: { direction: { kind: "sketchLine", featureId: "s", entityId: "l1" } } },
    { id: "8", kind: "extrude", profile: { kind: "sketch", featureId: "other", profileIndex: 0 } },
  ]);
});

// Here `f:start:1` becomes `f:start:2` while `f:start:2` becomes `f:start:0`; renaming one after
// the other could carry the first on to 0.
it("renames faces at once, so that no name is renamed twice", () => {
  // The regions are the hole, the plate around it, and the tab.
  const extrude = { id: "f", kind: "extrude", profile: reference() };
  const loft = { id: "loft", kind: "loft", profiles: [reference(1), reference(0)] };
  // Old keys on the left, expected ones on the right. Side 2 of the plate becomes `f:side:1:l3`
  // because l3 bounds region 1, not the hole. In the key joining the tab's and the hole's sides,
  // the new names sort the other way round, so the two halves swap while the counter `~1` stays at
  // the end.
  const renamed = {
    "f:start:1": "f:start:2",
    "f:end:2#1": "f:end:0#1",
    "f:side:0:2": "f:side:1:l3",
    "f:end:1|f:side:1:3~1": "f:end:2|f:side:2:l8~1",
    "f:side:0:0|f:start:2~2": "f:side:1:l1|f:start:0~2",
    "f:side:1:0|f:side:2:0~1": "f:side:0:c1|f:side:2:l5~1",
    "shell:inner:f:side:2:0": "shell:inner:f:side:0:c1",
    "g:start:1": "g:start:1",
    // Only the first profile of a loft names its faces.
    "loft:side:1:0": "loft:side:0:l5",
    "loft:side:0:0": "loft:side:0:0",
  };
  // The last step has a bare `key` without a signature, which must survive although it reads like
  // a face name.
  expect(
    migrateAfter(sketchStep(PLATE, TAB, HOLE), extrude, loft, {
      faces: Object.keys(renamed).map(face),
      key: "f:start:1",
    }),
  ).toEqual([expect.anything(), expect.anything(), { faces: Object.values(renamed).map(face), key: "f:start:1" }]);
});

// The four rectangles enclose the square from (10, 10) to (20, 20), which none of them covers. A
// reference to the whole sketch would fill it, so the migrated step has to list regions instead.
it("lists the regions of profiles that surround a gap, which stays open", () => {
  const ring = [
    { kind: "rectangle", x: 0, y: 0, width: 30, height: 10 },
    { kind: "rectangle", x: 0, y: 20, width: 30, height: 10 },
    { kind: "rectangle", x: 0, y: 10, width: 10, height: 10 },
    { kind: "rectangle", x: 20, y: 10, width: 10, height: 10 },
  ];
  // Only the number of regions is checked, one for each rectangle, not their keys.
  expect(migrateAfter(sketchStep(...ring), { id: "f", kind: "extrude", profile: reference() })).toEqual([
    { id: "f", kind: "extrude", profile: { ...reference(), regions: expect.objectContaining({ length: 4 }) } },
  ]);
});

// In the second case the plate is readable, but its unreadable neighbour keeps the whole sketch
// from being rebuilt, so the extrude must keep its old `profileIndex` too. The last case includes
// a sketch without an id.
it.each([
  ["a list of steps that is none", { features: [] }],
  [
    "a profile of an unknown kind",
    [sketchStep(PLATE, { kind: "polygon" }), { id: "f", kind: "extrude", profile: reference(0) }],
  ],
  ["a profile with a damaged number", [sketchStep({ ...HOLE, radius: "5" })]],
  ["steps that are none", [null, 5, { kind: "sketch", profiles: [PLATE] }]],
])("leaves %s alone", (_, features) => {
  expect(migrateSchema1Sketches(features)).toEqual(features);
});
