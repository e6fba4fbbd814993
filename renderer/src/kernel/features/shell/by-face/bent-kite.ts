import {
  vecAcross,
  vecAdd,
  vecDistance,
  vecDot,
  vecLength,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { arcThrough, straightEdge } from "#kernel/library/shapes.ts";

interface Side {
  readonly face: TopoDS_Face;
  /** At the place. */
  readonly normal: Vec3;
  readonly thickness: number;
}

/**
 * What a flat wall and a round one need at a place on the straight edge between them to meet at the inner side of the
 * round one. Null between other walls, and where these don't meet.
 */
export function bentKite(oc: Oc, place: Vec3, first: Side, second: Side): TopoDS_Face | null {
  const [centre, other] = [centreOf(oc, place, first), centreOf(oc, place, second)];
  const [middle, round, flat] = centre ? [centre, first, second] : [other, second, first];
  if (!middle || (centre && other) || new oc.BRepAdaptor_Surface(flat.face, false).GetType() !== "GeomAbs_Plane") {
    return null;
  }
  const radius = vecDistance(place, middle) - round.thickness;
  const behind = vecAdd(place, vecScale(flat.normal, -flat.thickness));
  const onwards = vecNormalize(vecAcross(vecNegate(round.normal), flat.normal));
  const toMiddle = vecSub(middle, behind);
  const aside = vecLength(vecAcross(toMiddle, onwards));
  const way = vecDot(toMiddle, onwards) - Math.sqrt(radius ** 2 - aside ** 2);
  if (!(radius > 0 && way > 0)) return null;
  const meeting = vecAdd(behind, vecScale(onwards, way));
  const inside = vecAdd(place, vecScale(round.normal, -round.thickness));
  const between = vecNormalize(vecAdd(vecSub(meeting, middle), vecSub(inside, middle)));
  const over = vecAdd(middle, vecScale(between, radius));
  const wire = new oc.BRepBuilderAPI_MakeWire();
  wire.Add(straightEdge(oc, place, behind));
  wire.Add(straightEdge(oc, behind, meeting));
  wire.Add(arcThrough(oc, meeting, over, inside));
  wire.Add(straightEdge(oc, inside, place));
  return new oc.BRepBuilderAPI_MakeFace(wire.Wire(), true).Face();
}

/** On the axis of a face that is round outwards, beside the place; null for any other. */
function centreOf(oc: Oc, place: Vec3, { face, normal }: Side): Vec3 | null {
  const surface = new oc.BRepAdaptor_Surface(face, false);
  if (surface.GetType() !== "GeomAbs_Cylinder") return null;
  const position = surface.Cylinder().Position();
  const fromAxis = vecAcross(vecSub(place, toVec3(position.Location())), toVec3(position.Direction()));
  return vecDot(fromAxis, normal) > 0 ? vecSub(place, fromAxis) : null;
}
