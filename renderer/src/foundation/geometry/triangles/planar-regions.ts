import { vecAdd, vecDot, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { regionBoundaryLoops } from "./boundary-loops.ts";
import {
  areaVector,
  cornersOf,
  meshDiagonal,
  normalOf,
  pointOf,
  triangleCount,
  type IndexedMesh,
} from "./indexed-mesh.ts";
import { MeshEdges, spreadFrom } from "./mesh-edges.ts";

/** Neighbouring triangles in one plane. */
export interface PlanarRegion {
  readonly triangles: readonly number[];
  readonly normal: Vec3;
  /** Null when the boundary is not a set of simple loops, or wasn't asked for. */
  readonly loops: readonly (readonly number[])[] | null;
}

const COS_60_DEGREES = 0.5;
const COS_OF_EQUAL_NORMALS = 1 - 5e-9;
const SMALLEST_WEIGHT = 1e-30;

/** How far from flat a face of a mesh of this size may be, in millimetres. */
export const autoPlanarTolerance = (mesh: IndexedMesh): number =>
  Math.min(0.01, Math.max(0.001, meshDiagonal(mesh) * 1e-4));

/** What single precision leaves of a plane. */
const roundingOf = (mesh: IndexedMesh): number => Math.max(1e-9, meshDiagonal(mesh) * 1e-6);

/** The regions that become the faces of a solid; `tolerant` for a mesh whose vertices were snapped onto planes. */
export const planarFaceRegions = (mesh: IndexedMesh, tolerant: boolean): readonly PlanarRegion[] =>
  tolerant ? growPlanarRegions(mesh, roundingOf(mesh), regionBoundaryLoops) : exactPlanarRegions(mesh);

const liesIn = (mesh: IndexedMesh, triangle: number, normal: Vec3, offset: number, tolerance: number): boolean =>
  cornersOf(mesh, triangle).every((vertex) => Math.abs(vecDot(normal, pointOf(mesh, vertex)) - offset) <= tolerance);

/** Begins with the largest triangles; the plane of a region follows it as it grows. */
export function growPlanarRegions(
  mesh: IndexedMesh,
  tolerance: number,
  loopsOf: typeof regionBoundaryLoops = () => null,
): readonly PlanarRegion[] {
  const edges = new MeshEdges(mesh);
  const vectors = Array.from({ length: triangleCount(mesh) }, (_, triangle) =>
    areaVector(mesh, cornersOf(mesh, triangle)),
  );
  const normals = vectors.map(vecNormalize);
  const areas = vectors.map((vector) => Math.sqrt(vecDot(vector, vector)));
  const normalAt = (triangle: number): Vec3 => normals[triangle] ?? [0, 0, 0];
  const taken = new Uint8Array(areas.length);
  const regions: PlanarRegion[] = [];

  for (const seed of [...areas.keys()].toSorted((a, b) => (areas[b] ?? 0) - (areas[a] ?? 0))) {
    if (taken[seed]) continue;
    let [normalSum, centreSum, normal]: [Vec3, Vec3, Vec3] = [
      [0, 0, 0],
      [0, 0, 0],
      [0, 0, 0],
    ];
    let [weightSum, offset] = [0, 0];
    const add = (triangle: number): true => {
      const weight = Math.max(SMALLEST_WEIGHT, areas[triangle] ?? 0);
      normalSum = vecAdd(normalSum, vecScale(normalAt(triangle), weight));
      for (const vertex of cornersOf(mesh, triangle)) {
        centreSum = vecAdd(centreSum, vecScale(pointOf(mesh, vertex), weight / 3));
      }
      weightSum += weight;
      normal = vecNormalize(normalSum);
      offset = vecDot(normal, centreSum) / weightSum;
      return true;
    };
    const fits = (triangle: number): boolean =>
      vecDot(normalAt(triangle), normal) >= COS_60_DEGREES && liesIn(mesh, triangle, normal, offset, tolerance);
    add(seed);
    const triangles = spreadFrom(
      seed,
      taken,
      (triangle) => edges.neighboursOf(triangle),
      (triangle) => fits(triangle) && add(triangle),
    );
    regions.push({ triangles, normal, loops: loopsOf(mesh, triangles) });
  }
  return regions;
}

/** Each region keeps the plane of its first triangle. */
export function exactPlanarRegions(mesh: IndexedMesh): readonly PlanarRegion[] {
  const edges = new MeshEdges(mesh);
  const tolerance = roundingOf(mesh);
  const taken = new Uint8Array(triangleCount(mesh));
  const regions: PlanarRegion[] = [];
  for (const seed of taken.keys()) {
    if (taken[seed]) continue;
    const normal = normalOf(mesh, seed);
    const offset = vecDot(normal, pointOf(mesh, cornersOf(mesh, seed)[0]));
    const triangles = spreadFrom(
      seed,
      taken,
      (triangle) => edges.neighboursOf(triangle),
      (triangle) =>
        vecDot(normalOf(mesh, triangle), normal) >= COS_OF_EQUAL_NORMALS &&
        liesIn(mesh, triangle, normal, offset, tolerance),
    );
    regions.push({ triangles, normal, loops: regionBoundaryLoops(mesh, triangles) });
  }
  return regions;
}

/** For each triangle, the number of its region. */
export function regionsOfTriangles(mesh: IndexedMesh, regions: readonly PlanarRegion[]): Int32Array {
  const regionOf = new Int32Array(triangleCount(mesh));
  for (const [region, { triangles }] of regions.entries()) {
    for (const triangle of triangles) regionOf[triangle] = region;
  }
  return regionOf;
}
