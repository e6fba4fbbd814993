/*
 * Recognises round holes and bosses in a triangle mesh by grouping flat regions that turn gently
 * into one another and fitting a cylinder to each group. findCylinders grows the groups, and
 * fitRing derives axis, radius, extent and kind from a group or rejects it. What lies beyond the
 * two ends is then judged by the slope of the faces that trianglesAtEnds collects there. Triangle
 * and region numbers refer to the mesh and regions passed in, so these two must belong together.
 */
import { angleOf } from "#foundation/basics/math/direction.ts";
import { dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { fitCircle2D } from "../fit-circle.ts";
import { flatFrame } from "../flat-frame.ts";
import { areaOf, cornersOf, pointOf, type IndexedMesh } from "../indexed-mesh.ts";
import { MeshEdges, spreadFrom } from "../mesh-edges.ts";
import { regionsOfTriangles, type PlanarRegion } from "../planar-regions.ts";
import { symmetricEigen3 } from "../symmetric-eigen.ts";

/** Open: the material around goes on there. Cap: a face across the axis closes it. */
export type CylinderEnd = "open" | "cap";

/** A ring of facets that stands for a round hole or boss. */
export interface DetectedCylinder {
  /** The centre of the low end. */
  readonly origin: Vec3;
  /**
   * Its sign is that of the eigenvector found in fitRing, so low and high are relative to it and
   * not to the part.
   */
  readonly axis: Vec3;
  readonly radius: number;
  readonly length: number;
  readonly kind: "hole" | "boss";
  readonly ends: readonly [low: CylinderEnd, high: CylinderEnd];
  readonly triangles: readonly number[];
  /** Of the vertex that is farthest from the cylinder. */
  readonly deviation: number;
}

type Ring = Omit<DetectedCylinder, "ends">;

/**
 * A regular ring of eight facets turns 45° at each edge and passes; one of seven turns 51.4° and
 * falls apart into single facets.
 */
const COS_50_DEGREES = 0.642_787_6;
const FEWEST_FACETS = 6;
/** The mean square of the normals' components along the axis, and along the narrower direction across it. */
const SPREAD = { mostAlong: 0.001, leastAcross: 0.1 };
const DEVIATION_PER_RADIUS = 0.005;
/**
 * Between neighbouring vertices, seen from the centre. A quarter-round fillet leaves 270° empty
 * and is refused.
 */
const WIDEST_GAP = Math.PI / 2;
const MOST_CONTRARY_SHARE = 0.01;

/** The regions must cover all triangles. */
export function findCylinders(
  mesh: IndexedMesh,
  regions: readonly PlanarRegion[],
  tolerance: number,
): readonly DetectedCylinder[] {
  const edges = new MeshEdges(mesh);
  const regionOf = regionsOfTriangles(mesh, regions);
  const normalOfRegion = (region: number): Vec3 => regions[region]?.normal ?? [0, 0, 0];
  // An edge where three or more triangles meet is not crossed. A region may come up repeatedly,
  // once for each edge shared with it.
  const neighboursOf = (region: number): readonly number[] =>
    (regions[region]?.triangles ?? [])
      .flatMap((triangle) => edges.around(triangle))
      .flatMap(({ others }) => (others.length === 1 ? others.map((other) => regionOf[other] ?? 0) : []));
  const turnsGently = (next: number, from: number): boolean =>
    vecDot(normalOfRegion(next), normalOfRegion(from)) >= COS_50_DEGREES;

  // Shared by all seeds, so a region lands in one group at most, even if that group turns out to
  // be no ring.
  const taken = new Uint8Array(regions.length);
  const cylinders: DetectedCylinder[] = [];
  for (const seed of regions.keys()) {
    if (taken[seed]) continue;
    const facets = spreadFrom(seed, taken, neighboursOf, turnsGently).flatMap((region) => regions[region] ?? []);
    const ring = facets.length >= FEWEST_FACETS ? fitRing(mesh, facets, tolerance) : null;
    if (!ring) continue;
    const [low, high] = trianglesAtEnds(mesh, edges, ring).map((triangles, end) => {
      const slopes = triangles.map((triangle) => vecDot(normalOfRegion(regionOf[triangle] ?? 0), ring.axis));
      // The axis points into the ring at the low end, so slopes change sign there to be positive
      // when a face looks outward.
      return kindOfEnd(ring, end === 0 ? slopes.map((slope) => -slope) : slopes);
    });
    // An end without neighbours gives null, so a ring at the rim of an open mesh is dropped.
    if (low && high) cylinders.push({ ...ring, ends: [low, high] });
  }
  return cylinders;
}

/** The triangles just outside a ring, once for each edge that they share with it. */
export function trianglesAtEnds(
  mesh: IndexedMesh,
  edges: MeshEdges,
  { origin, axis, length, triangles }: Ring,
): readonly [low: readonly number[], high: readonly number[]] {
  const inRing = new Set(triangles);
  const heightOf = (vertex: number): number => vecDot(vecSub(pointOf(mesh, vertex), origin), axis);
  const ends: [number[], number[]] = [[], []];
  for (const { from, to, others } of triangles.flatMap((triangle) => edges.around(triangle))) {
    // Compares the middle of the edge with half the length: for a length of 10, a bottom edge sums
    // to 0 and goes low, a top edge sums to 20 and goes high.
    ends[heightOf(from) + heightOf(to) < length ? 0 : 1].push(...others.filter((other) => !inRing.has(other)));
  }
  return ends;
}

/** The surface around the mouth of a hole looks away from the ring, and so does the top of a boss. */
function kindOfEnd({ kind }: Ring, slopesOutward: readonly number[]): CylinderEnd | null {
  if (slopesOutward.length === 0) return null;
  // A tie counts as outward: with 2 of 4 slopes above 0, 4 >= 4 holds.
  const looksOutward = 2 * slopesOutward.filter((slope) => slope > 0).length >= slopesOutward.length;
  return looksOutward === (kind === "hole") ? "open" : "cap";
}

function fitRing(mesh: IndexedMesh, regions: readonly PlanarRegion[], tolerance: number): Ring | null {
  const facets = regions.map(({ normal, triangles }) => ({
    normal,
    area: triangles.reduce((area, triangle) => area + areaOf(mesh, triangle), 0),
    point: pointOf(mesh, cornersOf(mesh, triangles[0] ?? 0)[0]),
  }));
  const total = facets.reduce((sum, { area }) => sum + area, 0);
  // One row of the area-weighted mean of each normal's products with itself. Normals round a ring
  // have no part along its axis, so the smallest eigenvalue marks the axis: an even ring gives
  // about 0, 0.5 and 0.5. A flat group gives 0, 0 and 1 and fails on the second value. This relies
  // on eigenvalues in ascending order.
  const spreadRow = (row: 0 | 1 | 2): Vec3 =>
    facets.reduce<Vec3>(
      (sum, { normal, area }) => vecAdd(sum, vecScale(normal, (normal[row] * area) / total)),
      [0, 0, 0],
    );
  const [along, across] = total > 0 ? symmetricEigen3([spreadRow(0), spreadRow(1), spreadRow(2)]) : [];
  if (!along || !across || along.value > SPREAD.mostAlong || across.value < SPREAD.leastAcross) return null;

  const axis = along.vector;
  const [u, v] = flatFrame(axis);
  const triangles = regions.flatMap((region) => region.triangles);
  // Each vertex counts once, however many triangles share it, so none weighs more in the fit.
  const points = [...new Set(triangles.flatMap((triangle) => cornersOf(mesh, triangle)))].map((at) =>
    pointOf(mesh, at),
  );
  const flat = points.map((point): Vec2 => [vecDot(point, u), vecDot(point, v)]);
  const circle = fitCircle2D(flat);
  if (!circle) return null;
  const { centre, radius } = circle;
  const deviation = flat.reduce((most, point) => Math.max(most, Math.abs(dist2(point, centre) - radius)), 0);
  // With a radius of 10, vertices may stray by 0.05, or by the tolerance if that is larger.
  if (deviation > Math.max(tolerance, DEVIATION_PER_RADIUS * radius) || widestGap(flat, centre) > WIDEST_GAP)
    return null;

  // Has no part along the axis, so heights stay plain dot products and adding the axis times the
  // lowest height gives the origin.
  const onAxis = vecAdd(vecScale(u, centre[0]), vecScale(v, centre[1]));
  const radialOf = (point: Vec3): Vec3 => vecSub(vecSub(point, onAxis), vecScale(axis, vecDot(point, axis)));
  const outward = facets.reduce(
    (sum, { normal, area, point }) => sum + (vecDot(normal, radialOf(point)) > 0 ? area : 0),
    0,
  );
  // Of an area of 100, 99.5 facing outward passes as a boss, while 98 is too mixed to be either
  // kind.
  if (Math.min(outward, total - outward) > MOST_CONTRARY_SHARE * total) return null;

  const heights = points.map((point) => vecDot(point, axis)).toSorted((a, b) => a - b);
  const [low = 0, high = 0] = [heights[0], heights.at(-1)];
  if (high <= low) return null;
  const kind = total - outward > outward ? "hole" : "boss";
  return { origin: vecAdd(onAxis, vecScale(axis, low)), axis, radius, length: high - low, kind, triangles, deviation };
}

function widestGap(points: readonly Vec2[], centre: Vec2): number {
  const angles = points.map((point) => angleOf(sub2(point, centre))).toSorted((a, b) => a - b);
  // The gap after the last angle runs to the first one a full turn later: 0°, 120° and 240° give
  // 360° - 240° = 120° there.
  const afterLast = (angles[0] ?? 0) + 2 * Math.PI;
  return angles.reduce((widest, angle, index) => Math.max(widest, (angles[index + 1] ?? afterLast) - angle), 0);
}
