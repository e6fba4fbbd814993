import { vecCross, vecDistance, vecDot, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withArena } from "#kernel/library/arena.ts";
import { runsWithBorder, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceNormalAt, normalBesideEdge } from "#kernel/library/geometry/face-normals.ts";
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

/** An edge that does not part two faces counts as smooth. */
export function convexityOfEdge(
  { oc, topologyOf }: Services,
  { shape, faces }: NamedShape,
  index: number,
): EdgeConvexity {
  const { edges, edgeFaces, faces: rawFaces } = topologyOf(shape);
  const [first = -1, second = -1] = edgeFaces[index] ?? [];
  const [edge, face, other] = [edges[index], rawFaces[first], rawFaces[second]];
  if (!edge || !face || !other) return "smooth";
  return withArena(() => {
    const normal = faces[first]?.normal ?? normalBesideEdge(oc, face, edge);
    const otherNormal = faces[second]?.normal ?? normalBesideEdge(oc, other, edge);
    if (!normal || !otherNormal || vecDistance(normal, otherNormal) < SMOOTH) return "smooth";
    // This tells on which side of the first face the other one goes on.
    const turn = vecDot(vecCross(normal, otherNormal), borderDirection(oc, edge, face));
    if (Math.abs(turn) < SMOOTH) return "smooth";
    return turn > 0 ? "convex" : "concave";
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
