import { vecAdd, vecDot, vecLength, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { meetingPoint } from "#foundation/geometry/meeting-point.ts";
import { cornersOf, pointOf, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { growPlanarRegions } from "#foundation/geometry/triangles/planar-regions.ts";

export interface SnapReport {
  readonly moved: number;
  readonly maxMove: number;
  /** Vertices that would have had to go too far. */
  readonly kept: number;
  readonly tolerance: number;
}

interface Plane {
  readonly normal: Vec3;
  readonly offset: number;
}

const COS_OF_PARALLEL = 0.9999;
/** How much more it counts to lie on the planes than to stay in place. */
const PLANE_WEIGHT = 1e8;
/** Less is the rounding of the calculation, which near zero shows even in single precision. */
const LEAST_MOVE = 1e-9;

/** Makes what is nearly flat exactly so. */
export function snapVerticesToPlanes(
  mesh: IndexedMesh,
  tolerance: number,
): { readonly mesh: IndexedMesh; readonly report: SnapReport } {
  const snapped = { positions: mesh.positions.slice(), indices: mesh.indices };
  let [moved, maxMove, kept] = [0, 0, 0];
  for (const [vertex, planes] of planesOfVertices(mesh, tolerance)) {
    const point = pointOf(mesh, vertex);
    const way = wayToPlanes(point, planes.slice(0, 3));
    const distance = way ? vecLength(way) : Infinity;
    if (!way || distance > 2 * tolerance) kept++;
    else if (distance > LEAST_MOVE) snapped.positions.set(vecAdd(point, way), 3 * vertex);
    if (pointOf(snapped, vertex).every((value, axis) => value === point[axis])) continue;
    moved++;
    maxMove = Math.max(maxMove, distance);
  }
  return { mesh: snapped, report: { moved, maxMove, kept, tolerance } };
}

function planesOfVertices(mesh: IndexedMesh, tolerance: number): ReadonlyMap<number, readonly Plane[]> {
  const planes = new Map<number, readonly Plane[]>();
  for (const { triangles, normal } of growPlanarRegions(mesh, tolerance)) {
    if (triangles.length < 2) continue;
    const vertices = [...new Set(triangles.flatMap((triangle) => cornersOf(mesh, triangle)))];
    const offset = vertices.reduce((sum, vertex) => sum + vecDot(normal, pointOf(mesh, vertex)), 0) / vertices.length;
    for (const vertex of vertices) {
      const known = planes.get(vertex) ?? [];
      if (known.some((plane) => Math.abs(vecDot(plane.normal, normal)) > COS_OF_PARALLEL)) continue;
      planes.set(vertex, [...known, { normal, offset }]);
    }
  }
  return planes;
}

/** By least squares: to the nearest point of one plane, of the line of two, or to the corner of three. */
function wayToPlanes(point: Vec3, planes: readonly Plane[]): Vec3 | null {
  const equation = (axis: Vec3): Plane =>
    planes.reduce(
      (sum, { normal, offset }) => {
        const weight = PLANE_WEIGHT * vecDot(normal, axis);
        return {
          normal: vecAdd(sum.normal, vecScale(normal, weight)),
          offset: sum.offset + weight * (offset - vecDot(normal, point)),
        };
      },
      { normal: axis, offset: 0 },
    );
  const [only, second] = planes;
  if (only && !second) return vecScale(only.normal, only.offset - vecDot(only.normal, point));
  return meetingPoint(equation([1, 0, 0]), equation([0, 1, 0]), equation([0, 0, 1]));
}
