import {
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecNormalize,
  vecScale,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { withArena } from "#kernel/library/arena.ts";
import { pointOnEdgeAt, runsWithBorder, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceNormalAt, nearestPoint, normalBesideEdge } from "#kernel/library/geometry/face-normals.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

export type EdgeConvexity = "smooth" | "concave" | "convex";

/** Normals that differ by less belong to faces that pass smoothly into one another. */
const SMOOTH = 0.002;

type Services = Pick<KernelContext, "oc" | "topologyOf">;

/** How the faces meet at each edge of the body. */
export const classifyEdgeConvexity = (services: Services, body: NamedShape): readonly EdgeConvexity[] =>
  services.topologyOf(body.shape).edges.map((_, index) => convexityOfEdge(services, body, index));

/** An edge that does not part two faces counts as smooth, and so does a fold. */
export function convexityOfEdge(services: Services, body: NamedShape, index: number): EdgeConvexity {
  const sides = sidesOfEdge(services, body, index);
  if (!sides || vecDistance(...sides.normals) < SMOOTH) return "smooth";
  // This tells on which side of the first face the other one goes on.
  const turn = vecDot(vecCross(...sides.normals), sides.border);
  if (Math.abs(turn) < SMOOTH) return "smooth";
  return turn > 0 ? "convex" : "concave";
}

/** How far from a fold its faces are compared: even large curves have parted there by more than rounding errors. */
const BESIDE_FOLD = 0.1;

/**
 * Two faces can fold back at an edge and part from there without an angle, as a rounded edge and what stands on it do.
 * Such a groove is concave, and a blade convex; null for all other edges.
 */
export function foldAtEdge(services: Services, body: NamedShape, index: number): "concave" | "convex" | null {
  const sides = sidesOfEdge(services, body, index);
  if (!sides || vecDistance(sides.normals[0], vecScale(sides.normals[1], -1)) >= SMOOTH) return null;
  const { oc } = services;
  const { edge, faces, normals, border } = sides;
  return withArena(() => {
    const inside = vecAdd(pointOnEdgeAt(oc, edge, 0.5), vecScale(vecCross(normals[0], border), BESIDE_FOLD));
    const heightOf = (face: TopoDS_Face) => vecDot(nearestPoint(oc, face, inside) ?? inside, normals[0]);
    return heightOf(faces[1]) > heightOf(faces[0]) ? "concave" : "convex";
  });
}

interface EdgeSides {
  readonly edge: TopoDS_Edge;
  readonly faces: readonly [TopoDS_Face, TopoDS_Face];
  /** At the middle of the edge, as is the direction of the first face's border. */
  readonly normals: readonly [Vec3, Vec3];
  readonly border: Vec3;
}

function sidesOfEdge({ oc, topologyOf }: Services, { shape, faces }: NamedShape, index: number): EdgeSides | null {
  const { edges, edgeFaces, faces: rawFaces } = topologyOf(shape);
  const [first = -1, second = -1] = edgeFaces[index] ?? [];
  const [edge, face, other] = [edges[index], rawFaces[first], rawFaces[second]];
  if (!edge || !face || !other) return null;
  return withArena(() => {
    const normal = faces[first]?.normal ?? normalBesideEdge(oc, face, edge);
    const otherNormal = faces[second]?.normal ?? normalBesideEdge(oc, other, edge);
    if (!normal || !otherNormal) return null;
    return { edge, faces: [face, other], normals: [normal, otherNormal], border: borderDirection(oc, edge, face) };
  });
}

/** The direction in which the face's border runs at the middle of the edge: seen from outside, the face is on its left. */
export function borderDirection(oc: Oc, edge: TopoDS_Edge, face: TopoDS_Face): Vec3 {
  const curve = new oc.BRepAdaptor_Curve(edge);
  const [point, tangent] = [new oc.gp_Pnt(), new oc.gp_Vec()];
  curve.D1((curve.FirstParameter() + curve.LastParameter()) / 2, point, tangent);
  return vecScale(vecNormalize(toVec3(tangent)), runsWithBorder(oc, edge, face) ? 1 : -1);
}

/** The angle between the outward normals of the edge's two faces at the point, in radians; null where one has none. */
export function dihedralAngleAt(
  oc: Oc,
  { faces, edgeFaces }: Pick<TopologyIndex, "faces" | "edgeFaces">,
  edge: number,
  point: Vec3,
): number | null {
  const [first, second] = (edgeFaces[edge] ?? []).map((index) => faces[index]);
  const normal = first && faceNormalAt(oc, first, point);
  const otherNormal = second && faceNormalAt(oc, second, point);
  if (!normal || !otherNormal) return null;
  return Math.acos(Math.min(1, Math.max(-1, vecDot(normal, otherNormal))));
}
