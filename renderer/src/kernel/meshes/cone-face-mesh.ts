import {
  anyPerpendicular,
  vecAcross,
  vecAdd,
  vecAngle,
  vecAt,
  vecCross,
  vecDot,
  vecLength,
  vecMean,
  vecMidpoint,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { coneOfFace, type Cone } from "#kernel/library/geometry/cone-of-face.ts";
import type { Triangulate } from "#kernel/library/mesh-library.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { triplesOf, writeTriples } from "#kernel/protocol/write-triples.ts";

import type { Triangles } from "./face-mesh.ts";
import type { MeshTolerance } from "./mesh-tolerance.ts";
import { planarFaceMesh } from "./planar-face-mesh.ts";
import type { Polyline } from "./polyline.ts";
import { splitInnerEdges } from "./split-inner-edges.ts";
import { withoutCollapsed } from "./without-collapsed.ts";

interface Node {
  readonly point: Vec3;
  /** Where it lies on the cone spread out like a disc, which has no seam. */
  readonly spread: Vec3;
}

/** How many tolerances a triangle may be off. */
const FAR_OFF = 5;

/**
 * Meshes a cone again whose triangles run through its inside: the library cuts corners so where the border crosses the
 * seam, as round the handle of a mug. Null for other faces and for sound meshes.
 */
export function mendConeMesh(
  oc: Oc,
  face: TopoDS_Face,
  mesh: Triangles,
  /** Without those along the seam. */
  borders: readonly Polyline[],
  triangulate: Triangulate,
  tolerance: MeshTolerance,
): Triangles | null {
  const cone = coneOfFace(oc, face);
  if (!cone || !isFarOff(cone, mesh, FAR_OFF * tolerance.linear)) return null;

  const heights = borders.flatMap((border) => triplesOf(border).map((point) => heightOn(cone, point)));
  const [low, high] = [Math.min(...heights), Math.max(...heights)];
  const side = anyPerpendicular(cone.axis);
  const ahead = vecCross(cone.axis, side);
  const spread = (point: Vec3): Vec3 => {
    const arm = armOf(cone, point);
    const reach = (1 + (heightOn(cone, point) - low) / (high - low)) / vecLength(arm);
    return [vecDot(arm, side) * reach, vecDot(arm, ahead) * reach, 0];
  };
  const gather = ([x, y]: Vec3): Vec3 => {
    const reach = Math.hypot(x, y);
    const height = low + (reach - 1) * (high - low);
    const arm = vecScale(vecAdd(vecScale(side, x), vecScale(ahead, y)), radiusAt(cone, height) / reach);
    return vecAdd(cone.apex, vecAdd(vecScale(cone.axis, height), arm));
  };

  const places = new Map<string, Vec3>();
  const outlines = borders.map((border) => {
    const points = triplesOf(border);
    const flat = writeTriples(new Float32Array(border.length), points.map(spread));
    for (const [index, point] of points.entries()) places.set(String(vecAt(flat, index)), point);
    return flat;
  });
  const flat = planarFaceMesh([0, 0, 1], outlines, triangulate);
  if (!flat) return null;
  const corners = triplesOf(flat.positions).map((at): Node => ({
    spread: at,
    point: places.get(String(at)) ?? gather(at),
  }));
  const widest = Math.max(...[low, high].map((height) => radiusAt(cone, height)));
  const turn = Math.min(tolerance.angular, Math.sqrt((8 * tolerance.linear) / widest));
  const { nodes, triangles } = splitInnerEdges(corners, triplesOf(flat.indices), {
    lengthOf: (a, b) => vecAngle(a.spread, b.spread) / turn,
    midpoint(a, b) {
      const at = vecMidpoint(a.spread, b.spread);
      return { spread: at, point: gather(at) };
    },
  });

  const normalAt = (point: Vec3): Vec3 => {
    const outward = vecNormalize(vecSub(vecNormalize(armOf(cone, point)), vecScale(cone.axis, Math.tan(cone.half))));
    return cone.convex ? outward : vecScale(outward, -1);
  };
  // Anticlockwise on the disc is so for whoever looks from inside the cone.
  const facing = cone.convex ? triangles.map(([a, b, c]): Vec3 => [a, c, b]) : triangles;
  const points = nodes.map(({ point }) => point);
  // Beside the border, the middles of two edges can be one point.
  return withoutCollapsed({
    positions: writeTriples(new Float32Array(3 * points.length), points),
    normals: writeTriples(new Float32Array(3 * points.length), points.map(normalAt)),
    indices: writeTriples(new Uint32Array(3 * facing.length), facing),
  });
}

const armOf = ({ apex, axis }: Cone, point: Vec3): Vec3 => vecAcross(vecSub(point, apex), axis);
const heightOn = ({ apex, axis }: Cone, point: Vec3): number => vecDot(vecSub(point, apex), axis);
const radiusAt = ({ half }: Cone, height: number): number => height * Math.tan(half);
const distanceTo = (cone: Cone, point: Vec3): number =>
  Math.abs(vecLength(armOf(cone, point)) - radiusAt(cone, heightOn(cone, point)));

const isFarOff = (cone: Cone, { positions, indices }: Triangles, limit: number): boolean =>
  triplesOf(indices).some(
    (corners) => distanceTo(cone, vecMean(corners.map((corner) => vecAt(positions, corner)))) > limit,
  );
