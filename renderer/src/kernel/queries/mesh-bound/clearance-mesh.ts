import type { Triangle } from "#foundation/geometry/triangles/tree/triangle-distance.ts";
import { buildTriangleTree, type TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";
import type { SurfaceKind } from "#foundation/model/references/face-and-edge-refs.ts";

import { FacetNode, marksOf } from "./facet-node.ts";
import { facetOf, FacetRun, type Facet, type Facets } from "./facets.ts";

export interface ClearanceMesh {
  readonly tree: TriangleTree;
  readonly root: FacetNode;
  readonly faces: ReadonlyMap<number, FacetRun>;
}

/** `tolerance` is the one that the mesh was made with. */
export function buildClearanceMesh(mesh: BodyMesh, surfaces: readonly SurfaceKind[], tolerance: number): ClearanceMesh {
  const indices = new Uint32Array(mesh.indices.length);
  const faces = new Uint32Array(mesh.triangleFaces.length);
  const devs = new Float64Array(mesh.triangleFaces.length);
  let count = 0;
  for (let triangle = 0; triangle < faces.length; triangle++) {
    const a = mesh.indices[3 * triangle] ?? 0;
    const b = mesh.indices[3 * triangle + 1] ?? 0;
    const c = mesh.indices[3 * triangle + 2] ?? 0;
    if (!hasArea(mesh.positions, 3 * a, 3 * b, 3 * c)) continue;
    const face = mesh.triangleFaces[triangle] ?? 0;
    const surface = surfaces[face] ?? "other";
    const bulge =
      surface === "other" || surface === "plane"
        ? Infinity
        : Math.max(sagitta(mesh, 3 * a, 3 * b), sagitta(mesh, 3 * b, 3 * c), sagitta(mesh, 3 * c, 3 * a));
    devs[count] = surface === "plane" ? 0 : Math.min(2 * tolerance, 3 * bulge + 1e-5);
    faces[count] = face;
    indices[3 * count] = a;
    indices[3 * count + 1] = b;
    indices[3 * count + 2] = c;
    count++;
  }
  return meshOfFacets({
    positions: mesh.positions,
    indices: indices.subarray(0, 3 * count),
    faces: faces.subarray(0, count),
    devs: devs.subarray(0, count),
  });
}

/** Of a single face or edge, which may be as far from each of the triangles. */
export function clearanceMeshOfPiece(triangles: readonly Triangle[], dev: number): ClearanceMesh {
  return meshOfFacets({
    positions: new Float64Array(triangles.flat(2)),
    indices: new Uint32Array(3 * triangles.length).map((_, at) => at),
    faces: new Uint32Array(triangles.length),
    devs: new Float64Array(triangles.length).fill(dev),
  });
}

/**
 * Most bodies are far apart, and a search of them meets few of their thousands of facets. So only numbers are computed
 * for all; records are made of what a search asks for.
 */
function meshOfFacets(facets: Facets): ClearanceMesh {
  const { faces } = facets;
  const tree = buildTriangleTree(facets);
  const known = new Map<number, Facet>();
  const facetAt = (at: number): Facet => {
    const facet = known.get(at) ?? facetOf(facets, at);
    known.set(at, facet);
    return facet;
  };
  const runs = new Map<number, FacetRun>();
  for (let start = 0, end = 0; start < faces.length; start = end) {
    const face = faces[start] ?? 0;
    while (end < faces.length && faces[end] === face) end++;
    runs.set(face, new FacetRun(facetAt, start, end - start));
  }
  return { tree, root: new FacetNode(tree, facetAt, marksOf(tree, facets), 0), faces: runs };
}

// Every triangle of a body passes the functions below, so they make no lists.

/** Vertices are given by where their coordinates begin. */
function hasArea(positions: BodyMesh["positions"], a: number, b: number, c: number): boolean {
  const x = positions[a] ?? 0;
  const y = positions[a + 1] ?? 0;
  const z = positions[a + 2] ?? 0;
  const bx = (positions[b] ?? 0) - x;
  const by = (positions[b + 1] ?? 0) - y;
  const bz = (positions[b + 2] ?? 0) - z;
  const cx = (positions[c] ?? 0) - x;
  const cy = (positions[c + 1] ?? 0) - y;
  const cz = (positions[c + 2] ?? 0) - z;
  return (by * cz - bz * cy) ** 2 + (bz * cx - bx * cz) ** 2 + (bx * cy - by * cx) ** 2 > 0;
}

/** How far an arc with the normals of its ends bulges over a side. */
function sagitta({ positions, normals }: BodyMesh, from: number, to: number): number {
  const nx = normals[from] ?? 0;
  const ny = normals[from + 1] ?? 0;
  const nz = normals[from + 2] ?? 0;
  const mx = normals[to] ?? 0;
  const my = normals[to + 1] ?? 0;
  const mz = normals[to + 2] ?? 0;
  if (nx * nx + ny * ny + nz * nz < 0.5 || mx * mx + my * my + mz * mz < 0.5) return Infinity;
  const cosine = nx * mx + ny * my + nz * mz;
  // What the second normal has across the first.
  const ax = mx - cosine * nx;
  const ay = my - cosine * ny;
  const az = mz - cosine * nz;
  const sine = Math.sqrt(ax * ax + ay * ay + az * az);
  if (sine < 1e-12) return 0;
  const dx = (positions[to] ?? 0) - (positions[from] ?? 0);
  const dy = (positions[to + 1] ?? 0) - (positions[from + 1] ?? 0);
  const dz = (positions[to + 2] ?? 0) - (positions[from + 2] ?? 0);
  const width = Math.hypot(dx * nx + dy * ny + dz * nz, (dx * ax + dy * ay + dz * az) / sine);
  return (width / 2) * Math.tan(Math.min(Math.atan2(sine, cosine), 3) / 4);
}
