import { vecCross, vecDot, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";

/** Part of a face's width, between two places that are compared. */
const STEP = 1e-3;

/**
 * How far the face can move along its normals before it turns inside out, as a hole does that closes; infinite for one
 * that is flat or bent the other way.
 */
function roomToMove(oc: Oc, face: TopoDS_Face, direction: "outwards" | "inwards"): number {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const side = (face.Orientation() === "TopAbs_REVERSED") === (direction === "outwards") ? 1 : -1;
  const [u, v] = [surface.FirstUParameter(), surface.FirstVParameter()];
  const [width, height] = [surface.LastUParameter() - u, surface.LastVParameter() - v];
  const at = (alongU: number, alongV: number): { readonly place: Vec3; readonly normal: Vec3 } => {
    const [point, du, dv] = [new oc.gp_Pnt(), new oc.gp_Vec(), new oc.gp_Vec()];
    surface.D1(u + alongU * width, v + alongV * height, point, du, dv);
    return { place: toVec3(point), normal: vecNormalize(vecCross(toVec3(du), toVec3(dv))) };
  };
  const middle = at(0.5, 0.5);
  const rooms = [at(0.5 + STEP, 0.5), at(0.5, 0.5 + STEP)].map(({ place, normal }) => {
    const apart = vecSub(place, middle.place);
    const closing = vecDot(vecScale(vecSub(normal, middle.normal), side), apart) / vecDot(apart, apart);
    return closing > 1e-9 ? 1 / closing : Infinity;
  });
  return Math.min(...rooms);
}

/** Whether the face has no room to move by the distance along its outward normal. */
export const turnsInsideOut = (oc: Oc, face: TopoDS_Face, distance: number): boolean =>
  Math.abs(distance) >= roomToMove(oc, face, distance > 0 ? "outwards" : "inwards") - 1e-6;
