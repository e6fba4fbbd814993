/*
 * Tests the numbering, adjacency and edge descriptions of buildTopologyIndex on small solids made
 * by the real library. The library loads once, before the first test, and the solids are made
 * inside the tests because the maker needs it.
 */
import { beforeAll, expect, it } from "vitest";

import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, facesOf } from "#kernel/library/shapes.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { buildTopologyIndex } from "./build-topology-index.ts";

let oc: Oc;
let make: ReturnType<typeof solidMaker>;
beforeAll(async () => {
  oc = await loadKernelLibrary();
  make = solidMaker(oc);
});

const compound = (...shapes: readonly TopoDS_Shape[]): TopoDS_Shape => {
  const result = new oc.TopoDS_Compound();
  const builder = new oc.TopoDS_Builder();
  // Makes the compound an empty one that can take shapes; Add needs that first.
  builder.MakeCompound(result);
  for (const shape of shapes) builder.Add(result, shape);
  return result;
};

it("describes the edges of a cylinder, whose seam has one face", () => {
  const { edgeFaces, edgeGeoms } = buildTopologyIndex(oc, make.cylinder(3, 20));
  // The length is 2π · 3; half way round from the seam at x = 3 lies x = −3.
  const rim = { curve: "circle", length: 18.84956, direction: null, radius: 3 };
  expect(rounded(edgeGeoms)).toEqual([
    { ...rim, midpoint: [-3, 0, 20], center: [0, 0, 20] },
    { curve: "line", midpoint: [3, 0, 10], length: 20, direction: [0, 0, 1], radius: null },
    { ...rim, midpoint: [-3, 0, 0], center: [0, 0, 0] },
  ]);
  // The side, face 0, meets the seam twice but is listed once for it.
  expect(edgeFaces).toEqual([[0, 1], [0], [0, 2]]);
});

it("numbers faces and edges as they are listed, each once, also where shapes share them or lie loose", () => {
  const box = make.box([10, 10, 10]);
  const loose = new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Pnt(0, 0, 0), new oc.gp_Pnt(-5, 0, 0)).Edge();
  // The box's third face comes up a second time and must not get a new number: 6 + 1 faces remain.
  const shape = compound(loose, box, make.ball(3, [50, 0, 0]), facesOf(oc, box)[2] ?? box);
  const index = buildTopologyIndex(oc, shape);
  expect([index.faces.length, index.edges.length]).toEqual([7, 1 + 12 + 3]);
  expect(facesOf(oc, shape).map(index.faceIndexOf)).toEqual([...index.faces.keys()]);
  expect(edgesOf(oc, shape).map(index.edgeIndexOf)).toEqual([...index.edges.keys()]);
  // The loose edge is numbered before those of faces and has an empty list, not a gap.
  expect(index.edgeFaces[0]).toEqual([]);
  for (const [face, edges] of index.faceEdges.entries()) {
    for (const edge of edges) expect(index.edgeFaces[edge]).toContain(face);
  }
  // An equal box made anew is another shape: identity counts, not measures.
  expect(index.faceIndexOf(facesOf(oc, make.box([10, 10, 10]))[0] ?? box)).toBe(-1);
});

it("tells shapes apart whose hash codes collide", () => {
  const ReplicadShapeHasher = { HashCode: () => 7 };
  // Only the hasher is replaced; all else is still found through the prototype.
  const colliding: Oc = Object.assign(Object.create(oc), { ReplicadShapeHasher });
  const { edges, edgeIndexOf } = buildTopologyIndex(colliding, make.box([10, 10, 10]));
  expect(edges.map(edgeIndexOf)).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11]);
});

it("takes over the descriptions of edges that an operation left alone", () => {
  const box = make.box([10, 10, 10]);
  const before = buildTopologyIndex(oc, box);
  const after = buildTopologyIndex(oc, make.cut(box, make.cylinder(2, 4, [5, 5, 8])), [before]);
  // Compares by reference, so an equal description made anew wouldn't count. The blind hole adds
  // three edges to the box's twelve: two rims and a seam.
  const kept = after.edgeGeoms.filter((edge) => before.edgeGeoms.includes(edge));
  expect([kept.length, after.edges.length]).toEqual([12, 15]);
});
