import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecAdd, vecMean, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { findCylinders } from "#foundation/geometry/triangles/cylinders/find-cylinders.ts";
import {
  areaOf,
  cornersOf,
  pointOf,
  triangleCount,
  type IndexedMesh,
} from "#foundation/geometry/triangles/indexed-mesh.ts";
import { autoPlanarTolerance, growPlanarRegions } from "#foundation/geometry/triangles/planar-regions.ts";
import { weldMesh } from "#foundation/geometry/triangles/weld-mesh.ts";

/** A plane by its normal, or an axis by its direction. */
export interface Finding {
  readonly point: Vec3;
  readonly direction: Vec3;
  /** Half of what it is drawn at. */
  readonly size: number;
}

/** What was found of one kind, in flat arrays: a scan has as many flat regions as triangles. */
export interface Findings {
  /** For each triangle the number of the finding that it belongs to, or −1. */
  readonly ofTriangle: Int32Array;
  readonly values: Float64Array;
}

export type FindingKind = "facets" | "cylinders";

const WELD_TOLERANCE = 1e-5;
const VALUES_PER_FINDING = 7;

export function findingAt({ ofTriangle, values }: Findings, triangle: number): Finding | null {
  const index = ofTriangle[triangle] ?? -1;
  if (index < 0) return null;
  const at = (offset: number): number => values[VALUES_PER_FINDING * index + offset] ?? 0;
  return { point: [at(0), at(1), at(2)], direction: [at(3), at(4), at(5)], size: at(6) };
}

/** Grows the flat regions of the mesh, from which both kinds are then read. Takes seconds for a large one. */
export function surveyMesh(source: IndexedMesh): Readonly<Record<FindingKind, () => Findings>> {
  const { positions, indices, sourceTriangles } = weldMesh(source, WELD_TOLERANCE);
  const mesh: IndexedMesh = { positions: Float32Array.from(positions), indices };
  const tolerance = autoPlanarTolerance(mesh);
  const regions = growPlanarRegions(mesh, tolerance);

  function tabulate<Item extends { readonly triangles: readonly number[] }>(
    items: readonly Item[],
    measure: (item: Item) => Finding | null,
  ): Findings {
    const ofTriangle = new Int32Array(triangleCount(source)).fill(-1);
    const values = new Float64Array(VALUES_PER_FINDING * items.length);
    for (const [index, item] of items.entries()) {
      const finding = measure(item);
      if (!finding) continue;
      values.set([...finding.point, ...finding.direction, finding.size], VALUES_PER_FINDING * index);
      for (const triangle of item.triangles) ofTriangle[sourceTriangles[triangle] ?? 0] = index;
    }
    return { ofTriangle, values };
  }

  return {
    facets: () => tabulate(regions, ({ triangles, normal }) => measureFacet(mesh, triangles, normal)),
    cylinders: () =>
      tabulate(findCylinders(mesh, regions, 10 * tolerance), ({ origin, axis, length, radius }) => ({
        point: vecAdd(origin, vecScale(axis, length / 2)),
        direction: axis,
        size: clamp(0.75 * length + radius, 10, 400),
      })),
  };
}

function measureFacet(mesh: IndexedMesh, triangles: readonly number[], normal: Vec3): Finding | null {
  let area = 0;
  let moment: Vec3 = [0, 0, 0];
  for (const triangle of triangles) {
    const own = areaOf(mesh, triangle);
    area += own;
    moment = vecAdd(moment, vecScale(vecMean(cornersOf(mesh, triangle).map((at) => pointOf(mesh, at))), own));
  }
  if (area === 0) return null;
  return { point: vecScale(moment, 1 / area), direction: normal, size: clamp(0.75 * Math.sqrt(area), 8, 200) };
}
