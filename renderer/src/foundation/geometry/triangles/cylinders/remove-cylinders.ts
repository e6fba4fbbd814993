import { vecDot } from "#foundation/basics/math/vec3.ts";

import { fillHoles } from "../fill-holes.ts";
import { flipFoldedTriangles } from "../flip-folded-triangles.ts";
import { cornersOf, triangleCount, type IndexedMesh } from "../indexed-mesh.ts";
import { MeshEdges, spreadFrom } from "../mesh-edges.ts";
import { autoPlanarTolerance, regionsOfTriangles, type PlanarRegion } from "../planar-regions.ts";

import { findCylinders, trianglesAtEnds, type DetectedCylinder } from "./find-cylinders.ts";
import { isRoundRing } from "./is-round-ring.ts";

export interface WithoutCylinders {
  /** The part as if they had never been made. */
  readonly mesh: IndexedMesh;
  /** Those that were taken out. */
  readonly cylinders: readonly DetectedCylinder[];
  /** Which triangles are left: they come first in the mesh, in their order. */
  readonly left: readonly number[];
}

const COS_OF_SQUARE_CAP = 0.999;

export function extractCylinders(
  mesh: IndexedMesh,
  regions: readonly PlanarRegion[],
  isWanted: (ring: DetectedCylinder) => boolean = () => true,
  isFine = false,
): WithoutCylinders {
  const rings = findCylinders(mesh, regions, autoPlanarTolerance(mesh));
  const round = rings.filter((ring) => isWanted(ring) && isRoundRing(mesh, regions, ring, isFine));
  const extracted = removeCylinders(mesh, regions, round);
  if (partCount(extracted.mesh) <= partCount(mesh)) return extracted;
  return removeCylinders(
    mesh,
    regions,
    round.filter((ring) => !isNeck(ring)),
  );
}

/** Such as the floor of a groove round a shaft. It may hold two pieces together, and a solid is made of one. */
const isNeck = ({ kind, ends }: DetectedCylinder): boolean => kind === "boss" && !ends.includes("cap");

function partCount(mesh: IndexedMesh): number {
  const edges = new MeshEdges(mesh);
  const reached = new Uint8Array(triangleCount(mesh));
  let parts = 0;
  for (const seed of reached.keys()) {
    if (reached[seed]) continue;
    parts++;
    spreadFrom(
      seed,
      reached,
      (triangle) => edges.neighboursOf(triangle),
      () => true,
    );
  }
  return parts;
}

/** Takes out rings with their caps and closes the openings; nothing at all unless the mesh is closed afterwards. */
export function removeCylinders(
  mesh: IndexedMesh,
  regions: readonly PlanarRegion[],
  candidates: readonly DetectedCylinder[],
): WithoutCylinders {
  const unchanged = { mesh, cylinders: [], left: [] };
  if (candidates.length === 0) return unchanged;
  const edges = new MeshEdges(mesh);
  const regionOf = regionsOfTriangles(mesh, regions);

  /** Null unless it is one flat disc that ends at the ring. */
  function capOf({ axis, triangles }: DetectedCylinder, neighbours: readonly number[]): readonly number[] | null {
    const [number, second] = new Set(neighbours.map((triangle) => regionOf[triangle]));
    const region = number === undefined || second !== undefined ? undefined : regions[number];
    if (region?.loops?.length !== 1 || Math.abs(vecDot(region.normal, axis)) <= COS_OF_SQUARE_CAP) return null;
    const ring = new Set(triangles.flatMap((triangle) => cornersOf(mesh, triangle)));
    return region.loops.flat().every((vertex) => ring.has(vertex)) ? region.triangles : null;
  }

  const claimed = new Set<number>();
  const cylinders: DetectedCylinder[] = [];
  for (const cylinder of candidates) {
    const caps = trianglesAtEnds(mesh, edges, cylinder).map((neighbours, end) =>
      cylinder.ends[end] === "cap" ? capOf(cylinder, neighbours) : [],
    );
    const triangles = [...cylinder.triangles, ...caps.flatMap((cap) => cap ?? [])];
    if (caps.includes(null) || triangles.some((triangle) => claimed.has(triangle))) continue;
    for (const triangle of triangles) claimed.add(triangle);
    cylinders.push(cylinder);
  }
  if (cylinders.length === 0) return unchanged;

  const left = Array.from({ length: triangleCount(mesh) }, (_, triangle) => triangle).filter(
    (triangle) => !claimed.has(triangle),
  );
  const indices = mesh.indices.filter((_, at) => !claimed.has(Math.floor(at / 3)));
  const { mesh: closed } = fillHoles({ positions: mesh.positions, indices });
  // Where corners of an opening lie on one line, so may those of the last triangle.
  const filled = flipFoldedTriangles(closed, closed);
  return new MeshEdges(filled).isClosedManifold() ? { mesh: filled, cylinders, left } : unchanged;
}
