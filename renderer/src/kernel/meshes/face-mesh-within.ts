import { vecAngle, vecAt, vecDistance, vecDot, vecMidpoint, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { nearestParameters } from "#kernel/library/geometry/face-normals.ts";
import type { Triangulate } from "#kernel/library/mesh-library.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { triplesOf, writeTriples } from "#kernel/protocol/write-triples.ts";

import type { Triangles } from "./face-mesh.ts";
import type { MeshTolerance } from "./mesh-tolerance.ts";
import { planarFaceMesh } from "./planar-face-mesh.ts";
import type { Polyline } from "./polyline.ts";
import { splitInnerEdges } from "./split-inner-edges.ts";
import { meshOfNodes, senseOf, surfaceNodes, type SurfaceNode } from "./surface-node.ts";
import { withoutCollapsed } from "./without-collapsed.ts";

interface Node extends SurfaceNode {
  /** Where it lies on the surface spread out like a disc, which has no seam. */
  readonly spread: Vec3;
}

/** Surfaces whose first parameter is the angle round their axis. */
const TURNED = new Set(["GeomAbs_Cylinder", "GeomAbs_Cone", "GeomAbs_Torus", "GeomAbs_Sphere"]);

/** How many tolerances a triangle may be off. */
const FAR_OFF = 5;
/** As a share of the area: the border of a rounding may turn back for some micrometres where it runs out. */
const MOST_OVERLAP = 1e-3;

export const isTurned = (oc: Oc, face: TopoDS_Face): boolean =>
  TURNED.has(new oc.BRepAdaptor_Surface(face, false).GetType());

/**
 * Meshes a face from the polylines of its edges, which may cross themselves by a hair, or the seam of a turned one: there
 * the library leaves triangles out, or cuts through its inside. Null where that doesn't work either, as round a pole.
 */
export function faceMeshWithin(
  oc: Oc,
  face: TopoDS_Face,
  /** Without those along the seam. */
  borders: readonly Polyline[],
  triangulate: Triangulate,
  tolerance: MeshTolerance,
): Triangles | null {
  const adaptor = new oc.BRepAdaptor_Surface(face, true);
  const isRound = TURNED.has(adaptor.GetType());
  const surface = oc.BRep_Tool.Surface(face);
  const middle = (adaptor.FirstVParameter() + adaptor.LastVParameter()) / 2;
  const period = adaptor.IsVPeriodic() ? adaptor.VPeriod() : Infinity;
  const outlines = borders.map((border) =>
    triplesOf(border).map((point) => {
      const [u, v] = nearestParameters(oc, surface, point) ?? [NaN, NaN];
      return { point, u, v: period < Infinity ? v - period * Math.round((v - middle) / period) : v };
    }),
  );
  const levels = outlines.flat().map(({ v }) => v);
  const [low, high] = [Math.min(...levels), Math.max(...levels)];
  const at = surfaceNodes(oc, adaptor, senseOf(face));
  const isPole = (v: number) => vecDistance(at(0, v).point, at(Math.PI, v).point) < 1e-6;
  if (!(high > low) || (isRound && [adaptor.FirstVParameter(), adaptor.LastVParameter()].some(isPole))) return null;

  const known = new Map<string, Vec3>();
  const discs = outlines.map((outline) => {
    const flat = writeTriples(
      new Float32Array(3 * outline.length),
      outline.map(({ u, v }): Vec3 => {
        if (!isRound) return [u, v, 0];
        const reach = 1 + (v - low) / (high - low);
        return [reach * Math.cos(u), reach * Math.sin(u), 0];
      }),
    );
    for (const [index, { point }] of outline.entries()) known.set(String(vecAt(flat, index)), point);
    return flat;
  });
  const disc = planarFaceMesh([0, 0, 1], discs, triangulate, MOST_OVERLAP);
  if (!disc) return null;
  const nodeAt = (spread: Vec3): Node => {
    const [x, y] = spread;
    const { point, normal } = isRound ? at(Math.atan2(y, x), low + (Math.hypot(x, y) - 1) * (high - low)) : at(x, y);
    return { spread, point: known.get(String(spread)) ?? point, normal };
  };
  const { nodes, triangles } = splitInnerEdges(triplesOf(disc.positions).map(nodeAt), triplesOf(disc.indices), {
    lengthOf: (a, b) =>
      Math.max(vecAngle(a.normal, b.normal) / tolerance.angular, Math.sqrt(sagOf(a, b) / tolerance.linear)),
    midpoint: (a, b) => nodeAt(vecMidpoint(a.spread, b.spread)),
  });
  // Beside the border, the middles of two edges can be one point. Anticlockwise on the disc is so from the other side.
  return withoutCollapsed(meshOfNodes(nodes, triangles, isRound ? -senseOf(face) : senseOf(face)));
}

/** How far the surface bulges between two places. */
const sagOf = (a: SurfaceNode, b: SurfaceNode): number =>
  Math.abs(vecDot(vecSub(a.point, b.point), vecSub(a.normal, b.normal))) / 8;

/** Whether triangles of a turned face run through its inside. Large meshes bear no objects for each corner. */
export function isFarOff({ positions, normals, indices }: Triangles, { linear }: MeshTolerance): boolean {
  return indices.some((corner, at) => {
    const next = indices[at % 3 === 2 ? at - 2 : at + 1] ?? corner;
    let bulge = 0;
    for (let axis = 0; axis < 3; axis += 1) {
      const [from, to] = [3 * corner + axis, 3 * next + axis];
      bulge += ((positions[to] ?? 0) - (positions[from] ?? 0)) * ((normals[to] ?? 0) - (normals[from] ?? 0));
    }
    return Math.abs(bulge) / 8 > FAR_OFF * linear;
  });
}
