/*
 * Checks the data that drawing and picking derive from a body's mesh: joined edges, the face of
 * each vertex, silhouette candidates, curvature, and triangles grouped by look. The bodies are
 * cylinders whose faces come in the order bottom, top, wall, so the wall is face 2. Results of
 * `displayMeshOf` and `facesByStyle` are cached by the identity of the mesh or its indices, so
 * some tests compare with `toBe` and others copy the mesh to get past the cache.
 */
import { expect, it } from "vitest";

import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { near } from "#test/support/values/near.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";
import { isStatic } from "#view/render/frame.ts";

import { displayMeshOf } from "./display-mesh.ts";
import { facesByStyle } from "./face-styles.ts";
import { curvedFaceFlags, silhouetteCandidates } from "./silhouette-candidates.ts";
import { vertexCurvature } from "./vertex-curvature.ts";

it("joins the edges of a body, and knows the face of each vertex", () => {
  const body = cylinderBody("a");
  const [bottom, top] = body.edges;
  // A segment takes six numbers, so 13 of them give floor(13 / 6) = 2 whole segments and the odd
  // number is dropped.
  if (!bottom || !top) throw new Error("The cylinder has two edges");
  // A cut-off segment, and an edge without any.
  const edges = [
    { ...bottom, segments: bottom.segments.slice(0, 13) },
    { ...bottom, segments: new Float32Array() },
    top,
  ];
  const display = displayMeshOf({ ...body, edges });
  expect(display.edgeRanges).toEqual([
    { first: 0, count: 2 },
    { first: 2, count: 0 },
    { first: 2, count: 12 },
  ]);
  expect([...display.edgeIndex]).toEqual([0, 0, ...Array.from({ length: 12 }, () => 2)]);
  expect(display.edgeSegments.subarray(12)).toEqual(top.segments);
  // Takes the first corner of each triangle: the face stored for that vertex must be the
  // triangle's own.
  expect(
    Array.from(
      body.mesh.indices.filter((_, at) => at % 3 === 0),
      (vertex) => display.faceIndex[vertex],
    ),
  ).toEqual([...body.mesh.triangleFaces]);

  expect(displayMeshOf({ ...body, edges })).toBe(display);
  expect([display.edgeSegments, display.faceIndex, body.mesh.positions, body.mesh.indices].every(isStatic)).toBe(true);
  // The cache also compares the number of edges: two instead of three for the same mesh makes it
  // join them anew.
  expect(displayMeshOf(body).edgeRanges).toHaveLength(2);
});

it("leaves out the seam of a closed body", () => {
  const body = cylinderBody("a");
  const seam = { key: "wall", faceIndices: [2], segments: new Float32Array(6) };
  const edges = body.edges.map((edge, index) => (index === 0 ? { ...edge, ...seam } : edge));
  // Each run gets its own copy of the mesh object; with a shared one the second would get the
  // first's cached result, as the edge count is the same.
  const drawn = [true, false].map((valid) => displayMeshOf({ ...body, mesh: { ...body.mesh }, edges, valid }));
  // As a seam, edge 0 has no segments and its index is missing; in a body that isn't valid, the
  // same edge is drawn.
  expect(drawn.map(({ edgeIndex }) => edgeIndex.indexOf(0))).toEqual([-1, 0]);
});

it("looks for silhouettes only inside curved faces", () => {
  const body = cylinderBody("a");
  const candidates = silhouetteCandidates(body.mesh, curvedFaceFlags(body));
  // The borders between the 12 strips of the wall, and the diagonal of each.
  expect(candidates).toHaveLength(12 * 24);
  // A candidate is 12 numbers: the two ends of the edge, then the normals of the triangles beside
  // it. This picks the upright border at angle 0.
  const border = Array.from({ length: 24 }, (_, index) => [...candidates.subarray(12 * index, 12 * index + 12)]).find(
    ([x0, y0, z0, x1, y1, z1]) => x0 === 5 && y0 === 0 && x1 === 5 && y1 === 0 && z0 !== z1,
  );
  // Its triangles look to both sides of the border, 10° away when the normals at their corners are averaged.
  expect(border?.slice(6).map((value) => Math.abs(value))).toEqual(near([0.985, 0.173, 0, 0.985, 0.173, 0], 1));
  // The signs dropped above matter here: the y parts of the two normals must point to opposite
  // sides.
  expect(Math.sign(border?.[7] ?? 0)).toBe(-Math.sign(border?.[10] ?? 0));

  const flat: ResultBody = { ...body, faces: body.faces.map((face) => ({ ...face, surface: "plane" })) };
  expect(silhouetteCandidates(body.mesh, curvedFaceFlags(flat))).toHaveLength(0);
  // Each triangle a face of its own: no edge lies within one.
  const split = { ...body.mesh, triangleFaces: body.mesh.triangleFaces.map((_, index) => index + 100) };
  expect(silhouetteCandidates(split, new Uint8Array())).toHaveLength(0);
});

it("measures how strongly a surface bends", () => {
  const body = cylinderBody("a", [0, 0, 0], { radius: 4, height: 10, sides: 90, rows: 3 });
  const curvature = vertexCurvature(body);
  const { faceIndex } = displayMeshOf(body);
  const wall = curvature.filter((_, vertex) => faceIndex[vertex] === 2);
  // Curvature is one over the radius, and checking both the least and the greatest value covers
  // the whole wall.
  expect(Math.min(...wall)).toBeCloseTo(1 / 4, 3);
  expect(Math.max(...wall)).toBeCloseTo(1 / 4, 3);
  expect(curvature.filter((_, vertex) => faceIndex[vertex] !== 2).every((value) => value === 0)).toBe(true);
});

it("gathers the faces that look the same", () => {
  const body = cylinderBody("a");
  expect(facesByStyle(body)).toBeNull();
  const red = { color: "#ff0000" };
  const styled = { ...body, faceStyles: { top: red, wall: { ...red, material: "steel" } } };
  const groups = facesByStyle(styled);
  // A 12-sided cap has 10 triangles, so 30 indices; the wall has 24, so 72. The wall shares the
  // colour of the top, but its material sets it apart.
  expect(groups?.map(({ style, indices }) => [style, indices.length])).toEqual([
    [null, 30],
    [red, 30],
    [{ ...red, material: "steel" }, 72],
  ]);
  expect(facesByStyle(styled)).toBe(groups);
  const whole = { ...body, faceStyles: { top: red, wall: { ...red }, bottom: { ...red } } };
  // With one look for all faces the group without a style is empty and left out, and the runs join
  // up to the original indices.
  expect(facesByStyle(whole)?.map(({ indices }) => indices)).toEqual([body.mesh.indices]);
});
