import type { Geom_Surface } from "replicad-opencascadejs";

import { vecCross, vecLength, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "../oc.ts";

import { toVec3 } from "./edge-geometry.ts";
import { nearestPlaces, vertexAt } from "./shape-distance.ts";

/** Below this the surface has no normal: at the tip of a cone, at a pole. */
const SHORTEST_NORMAL = 1e-12;

/** The parameters at which the whole surface is nearest to the point. */
export function nearestParameters(oc: Oc, surface: Geom_Surface, point: Vec3): readonly [u: number, v: number] | null {
  const projection = new oc.GeomAPI_ProjectPointOnSurf(new oc.gp_Pnt(...point), surface, "Extrema_ExtAlgo_Grad");
  if (projection.NbPoints() === 0) return null;
  const { U, V } = projection.LowerDistanceParameters();
  return [U, V];
}

/** The outward normal where the face's whole surface is nearest to the point; null where it has none. */
export function faceNormalAt(oc: Oc, face: TopoDS_Face, point: Vec3): Vec3 | null {
  const surface = oc.BRep_Tool.Surface(face);
  const parameters = nearestParameters(oc, surface, point);
  return parameters && normalAt(oc, face, surface, parameters);
}

/**
 * The outward normal of a curved face at the middle of one of its edges; null where it has none. The edge knows where on
 * the surface it runs, while looking for its nearest place can take a second on a spline.
 */
export function normalBesideEdge(oc: Oc, face: TopoDS_Face, edge: TopoDS_Edge): Vec3 | null {
  const border = new oc.BRepAdaptor_Curve2d(edge, face);
  const place = border.Value((border.FirstParameter() + border.LastParameter()) / 2);
  return normalAt(oc, face, oc.BRep_Tool.Surface(face), [place.X(), place.Y()]);
}

function normalAt(
  oc: Oc,
  face: TopoDS_Face,
  surface: Geom_Surface,
  parameters: readonly [u: number, v: number],
): Vec3 | null {
  const [alongU, alongV] = [new oc.gp_Vec(), new oc.gp_Vec()];
  surface.D1(...parameters, new oc.gp_Pnt(), alongU, alongV);
  const normal = vecCross(toVec3(alongU), toVec3(alongV));
  const length = vecLength(normal);
  const side = face.Orientation() === "TopAbs_REVERSED" ? -1 : 1;
  return length < SHORTEST_NORMAL ? null : vecScale(normal, side / length);
}

/** The outward normal at the point of the face, not just of its surface, that is nearest to the given one. */
export function faceNormalNear(
  oc: Oc,
  face: TopoDS_Face,
  { normal }: { readonly normal: Vec3 | null },
  point: Vec3,
): Vec3 {
  return normal ?? faceNormalAt(oc, face, nearestPoint(oc, face, point) ?? point) ?? [0, 0, 1];
}

/** The point of the shape that is nearest to the given one. */
export function nearestPoint(oc: Oc, shape: TopoDS_Shape, point: Vec3): Vec3 | null {
  const places = nearestPlaces(oc, shape, vertexAt(oc, point));
  return places && toVec3(places.PointOnShape1(1));
}
