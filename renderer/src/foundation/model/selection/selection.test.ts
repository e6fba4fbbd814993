/*
 * Checks how selection items survive a new evaluation, how they compare, and how faces and edges
 * are looked up by older keys. One hand-made result serves all the tests: a body with four faces
 * and two edges, a sketch with one region and one curve, and a datum plane. The list of kept items
 * is used twice, first as items that must come through unchanged and then as part of a set whose
 * members must all differ.
 */
import { expect, it } from "vitest";

import { EMPTY_EVALUATION, type EvaluationResult } from "../evaluation/evaluation-result.ts";
import { edgeRefAt, faceRefAt, isPlanarFaceAt } from "../evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "../evaluation/result-body.ts";
import { principalPlaneFrame } from "../references/plane-frame.ts";

import { remapSelectionItem } from "./remap-selection-item.ts";
import { selectionItemsEqual, type SelectionItem } from "./selection-item.ts";

/**
 * A planar face looking along +Z unless told otherwise; the overrides are spread last, so they win
 * over these defaults.
 */
const face = (key: string, aliases: readonly string[] = [], more: Partial<ResultFace> = {}): ResultFace => ({
  key,
  aliases,
  surface: "plane",
  normal: [0, 0, 1],
  centroid: [1, 2, 3],
  area: 4,
  triangleStart: 0,
  triangleCount: 2,
  edgeIndices: [],
  adjacentFaces: 4,
  ...more,
});
const edge = (key: string): ResultEdge => ({
  key,
  faceIndices: [0, 1],
  curve: "line",
  midpoint: [1, 0, 0],
  length: 2,
  direction: [1, 0, 0],
  radius: null,
  segments: new Float32Array(),
});

/**
 * The mesh is empty because the lookups tested here go by keys, not triangles. The first face has
 * the alias "e:side#2", which is missing among the keys of the other side faces, so asking for
 * that key must lead to "e:top".
 */
const block: ResultBody = {
  id: "body:e",
  name: "Block",
  color: "#888888",
  createdBy: "e",
  min: [0, 0, 0],
  max: [1, 1, 1],
  volume: 1,
  valid: true,
  mesh: {
    positions: new Float32Array(),
    normals: new Float32Array(),
    indices: new Uint32Array(),
    triangleFaces: new Uint32Array(),
  },
  faces: [
    face("e:top", ["e:side#2"]),
    face("e:side#1"),
    face("e:side#3"),
    face("e:hole", [], { surface: "cylinder", normal: null }),
  ],
  edges: [edge("e:top|e:side~1"), edge("e:top|e:side~2")],
};
const frame = principalPlaneFrame("XY", 0);
const result: EvaluationResult = {
  ...EMPTY_EVALUATION,
  bodies: [block],
  sketches: [
    {
      featureId: "s",
      frame,
      profiles: [{ key: "r1", outline: [], holes: [], triangles: [], center: [0, 0, 0], area: 1 }],
      curves: [{ entityId: "l1", kind: "line", construction: false, points: [] }],
    },
  ],
  datums: [{ featureId: "p", kind: "plane", frame, center: [0, 0, 0], size: 20 }],
};

const bodyId = block.id;
const onFace = (faceKey: string): SelectionItem => ({ kind: "face", bodyId, faceKey });
const onEdge = (edgeKey: string): SelectionItem => ({ kind: "edge", bodyId, edgeKey });

/**
 * Holds an item of each kind, and the sketch profile both with and without a region. Every id here
 * exists in the result or in the feature set passed below, except for the mesh and the world axis,
 * which are not looked up at all.
 */
const kept: readonly SelectionItem[] = [
  { kind: "body", bodyId },
  onFace("e:side#3"),
  onEdge("e:top|e:side~2"),
  { kind: "sketchProfile", featureId: "s" },
  { kind: "sketchProfile", featureId: "s", regionKey: "r1" },
  { kind: "sketchCurve", featureId: "s", entityId: "l1" },
  { kind: "feature", featureId: "s" },
  { kind: "datum", featureId: "p" },
  { kind: "mesh", meshId: "m" },
  { kind: "worldAxis", axis: "Z" },
];

it("keeps what is still there as the very same items", () => {
  const after = kept.map((item) => remapSelectionItem(item, result, new Set(["s"])));
  // Checks identity with toBe, since an equal copy would not show that an unchanged item is handed
  // back as it is.
  for (const [index, item] of kept.entries()) expect(after[index]).toBe(item);
});

// Pairs an item with what it must become. A face is found by its alias, by a key without its
// number ("e:side" gives "e:side#1") or by one with a number too many ("e:top#1" gives "e:top").
// Feature "e" ends as null although the body names it as its creator, because only the given set
// of feature ids counts, and that holds just "s".
it.each<[SelectionItem, SelectionItem | null]>([
  [onFace("e:side#2"), onFace("e:top")],
  [onFace("e:side"), onFace("e:side#1")],
  [onFace("e:top#1"), onFace("e:top")],
  [onFace("e:bottom"), null],
  [onEdge("e:top|e:side"), onEdge("e:top|e:side~1")],
  [onEdge("e:top|e:hole"), null],
  [{ kind: "body", bodyId: "body:f" }, null],
  [{ kind: "face", bodyId: "body:f", faceKey: "e:top" }, null],
  [{ kind: "sketchProfile", featureId: "s", regionKey: "r2" }, null],
  [{ kind: "sketchProfile", featureId: "t" }, null],
  [{ kind: "sketchCurve", featureId: "s", entityId: "l2" }, null],
  [{ kind: "feature", featureId: "e" }, null],
  [{ kind: "datum", featureId: "s" }, null],
])("turns %j into %j", (item, after) => {
  // Compares by content, because a changed key gives a new object.
  expect(remapSelectionItem(item, result, new Set(["s"]))).toEqual(after);
});

it("tells items of every kind apart by all that they name", () => {
  const others: readonly SelectionItem[] = [
    ...kept,
    onFace("e:top"),
    { kind: "face", bodyId: "body:f", faceKey: "e:side#3" },
    onEdge("e:top|e:side~1"),
    { kind: "sketchCurve", featureId: "s", entityId: "l2" },
    { kind: "feature", featureId: "p" },
    { kind: "mesh", meshId: "n" },
    { kind: "worldAxis", axis: "X" },
  ];
  for (const [index, item] of others.entries()) {
    // The clone gets past the shortcut for identical objects, so the fields themselves are
    // compared. The first match must be the item's own place: were kinds ignored, feature "p" at
    // 14 would already match datum "p" at 7.
    expect(others.findIndex((other) => selectionItemsEqual(structuredClone(item), other))).toBe(index);
  }
});

it("refers to faces and edges as they are named now", () => {
  expect(faceRefAt(result, bodyId, "e:side#2")).toEqual({
    bodyId,
    key: "e:top",
    signature: { surface: "plane", normal: [0, 0, 1], centroid: [1, 2, 3], area: 4, adjacentFaces: 4 },
  });
  // The radius of the fixture is null, and toEqual would reject a null radius here, so the
  // signature must leave it out.
  expect(edgeRefAt(result, bodyId, "e:top|e:side")).toEqual({
    bodyId,
    key: "e:top|e:side~1",
    signature: { curve: "line", midpoint: [1, 0, 0], length: 2, direction: [1, 0, 0] },
  });
  // An unknown body gives null, and so does a face key where an edge is asked for.
  expect([faceRefAt(result, "body:f", "e:top"), edgeRefAt(result, bodyId, "e:top")]).toEqual([null, null]);
  // The hole is there but cylindrical, while the bottom does not exist; both count as not planar.
  expect(["e:top", "e:hole", "e:bottom"].map((key) => isPlanarFaceAt(result, bodyId, key))).toEqual([
    true,
    false,
    false,
  ]);
});
