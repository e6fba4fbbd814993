import { vecScale } from "#foundation/basics/math/vec3.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { nearestPlaces } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import type { KernelContext, ResolvedFace } from "#kernel/model/kernel-context.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";
import { flipFaceRecord } from "#kernel/naming/move-face-records.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { squareFace } from "#kernel/operations/solids/square-face.ts";

const TOUCHING = 1e-6;

/**
 * The part of a cavity that lies above a planar face of its wall, up to the height. A slab on the face would leave a
 * groove where the face runs into a rounded corner; this fills it. Null where the space goes on beside the face, as
 * round the outside of a corner, or where there is none.
 */
export function spaceAboveFace(
  { oc, diagonalOf, describeShape }: KernelContext,
  cavity: TopoDS_Shape,
  { face, geom }: Pick<ResolvedFace, "face" | "geom">,
  height: number,
): TopoDS_Shape | null {
  if (!geom.normal) return null;
  const { point, normal } = faceMidNormal(oc, face);
  const base = squareFace(oc, point, normal, 2 * diagonalOf(cavity));
  const layer = new oc.BRepPrimAPI_MakePrism(base, new oc.gp_Vec(...vecScale(normal, height)), false, true).Shape();
  const spaces = solidsOf(oc, booleanWithHistory(oc, "common", cavity, layer).shape);
  const above = spaces.filter((space) => (nearestPlaces(oc, space, face)?.Value() ?? Infinity) < TOUCHING);
  const [space] = above;
  if (!space || above.length > 1) return null;

  const ground = flipFaceRecord(geom).id;
  const areas = describeShape(space).flatMap(({ id, area }) => (sameFaceIdentity(id, ground) ? [area] : []));
  const grounded = areas.reduce((sum, area) => sum + area, 0);
  return Math.abs(grounded - geom.area) < 1e-6 * geom.area ? space : null;
}
