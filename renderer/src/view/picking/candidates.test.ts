/*
 * Checks the way from a ray or screen position to the rows offered for a click. Two stacked
 * cylinders supply the ray hits, which the later cases reuse as the faces under the pointer, and
 * the last cases check the labels.
 */
import { expect, it } from "vitest";

import { cylinderBody } from "#test/support/view/cylinder-body.ts";

import { needsChooser, overlapCandidates, type Overlaps } from "./candidates.ts";
import { nearestEdgesOnScreen, rayFaceHitPoint, rayFaceHits } from "./ray-picks.ts";
import { edgeReadout } from "./readouts.ts";

/**
 * The front cylinder spans z 20 to 30 and the other 0 to 10. The list has them in the opposite
 * order of the hits, so the expected order must come from the distances.
 */
const [front, behind] = [cylinderBody("front", [0, 0, 20]), cylinderBody("behind")];
const bodies = [behind, front];
const down = { origin: [1, 1, 50], direction: [0, 0, -1] } as const;

const names = { bodies, units: "mm", bodyName: (id: string) => `Body ${id}`, sketchName: () => "Sketch 1" } as const;
const profile = { kind: "sketchProfile", featureId: "s", regionKey: "r" } as const;
const top = { kind: "face", bodyId: "front", faceKey: "top" } as const;
const rim = { kind: "edge", bodyId: "front", edgeKey: "top|wall" } as const;

it("finds all faces along a ray, and none behind its start", () => {
  const hits = rayFaceHits(bodies, down);
  // The ray starts at z 50, so t is 50 minus the height of the face: 20 for the front top at z 30.
  expect(hits.map(({ bodyId, faceKey, t }) => [bodyId, faceKey, Math.round(t)])).toEqual([
    ["front", "top", 20],
    ["front", "bottom", 30],
    ["behind", "top", 40],
    ["behind", "bottom", 50],
  ]);
  // From z 15, between the two cylinders, just the lower one is still ahead.
  expect(rayFaceHits(bodies, { ...down, origin: [1, 1, 15] })).toHaveLength(2);
  expect(rayFaceHits(bodies, { ...down, origin: [9, 1, 50] })).toEqual([]);
  expect(rayFaceHitPoint(front, "bottom", down)).toEqual([1, 1, expect.closeTo(20, 4)]);
});

it("finds hidden edges near a place", () => {
  // This projection drops z, so the rims of both cylinders fall on one circle, and all four are
  // found 0.5 from the pointer.
  const near = nearestEdgesOnScreen(bodies, ([x, y]) => [x, y], [5.5, 0], 2);
  expect(near).toHaveLength(4);
  expect(near[0]?.distancePx).toBeCloseTo(0.5, 6);
});

const rayFaces = rayFaceHits(bodies, down);
const click: Overlaps = { visible: [top], rayFaces, nearEdges: [], selectThrough: false, profileT: null };

// The front top lies at t 20: a profile at 20 brings that face along, one at 5 doesn't. In the
// last case the visible top is also the first ray hit but is listed once, which leaves three faces
// behind.
it.each<[string, Partial<Overlaps>, keys: readonly string[], asks: boolean, asksOverFace: boolean]>([
  ["a face", {}, ["face"], false, false],
  ["an edge before its face", { visible: [rim, top] }, ["edge", "face"], false, false],
  [
    "a profile, with the face it was drawn on",
    { visible: [profile, top, top], profileT: 20 },
    ["sketchProfile", "face"],
    false,
    true,
  ],
  ["a profile in front of everything", { visible: [profile, top], profileT: 5 }, ["sketchProfile"], false, false],
  [
    "everything, once hidden things count",
    { selectThrough: true, nearEdges: [{ ...rim, distancePx: 1 }] },
    ["face", "edge behind", "face behind", "face behind", "face behind"],
    true,
    true,
  ],
])("a click can mean %s", (_name, overlaps, kinds, asks, asksOverFace) => {
  const rows = overlapCandidates({ ...click, ...overlaps }, names);
  expect(rows.map(({ kind, occluded }) => (occluded ? `${kind} behind` : kind))).toEqual(kinds);
  const selectThrough = overlaps.selectThrough ?? false;
  // Asks without and then with profileOverFace, in the order of the last two columns.
  expect([false, true].map((profileOverFace) => needsChooser(rows, { selectThrough, profileOverFace }))).toEqual([
    asks,
    asksOverFace,
  ]);
});

it("names what it offers", () => {
  const mesh = { kind: "face", bodyId: "mesh:m", faceKey: "m#mesh" } as const;
  const rows = overlapCandidates({ ...click, visible: [top, mesh] }, names);
  expect(rows).toMatchObject([
    { label: "Face · Planar, 1 mm²", owner: "Body front" },
    { label: "Reference mesh", item: { kind: "mesh", meshId: "m" } },
  ]);
});

// A length of 10π is the full circle for radius 5, so the diameter is shown; 7 is less and makes
// an arc. Inches divide by 25.4: 12.7 becomes 0.5.
it.each([
  [{ curve: "circle", radius: 5, length: 10 * Math.PI }, "mm", "Edge · Circle Ø10"],
  [{ curve: "circle", radius: 5, length: 7 }, "mm", "Edge · Arc R5"],
  [{ curve: "circle", radius: 12.7, length: 7 }, "in", "Edge · Arc R0.5 in"],
  [{ curve: "line", radius: null, length: 12.5 }, "mm", "Edge · Line 12.5 mm"],
  [{ curve: "other", radius: null, length: 25.4 }, "in", "Edge · Curve 1 in"],
] as const)("tells how large an edge is: %j in %s", (fields, units, text) => {
  const [edge] = front.edges;
  if (!edge) throw new Error("The cylinder has edges.");
  expect(edgeReadout({ ...edge, ...fields }, units)).toBe(text);
  expect(edgeReadout(undefined, units)).toBe("Edge");
});
