import {
  vecDistance,
  vecDot,
  vecLength,
  vecMidpoint,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

import type { Oc, TopoDS_Face } from "../oc.ts";

import { toVec3 } from "./edge-geometry.ts";
import { faceMidNormal } from "./face-geometry.ts";

export interface Cone {
  readonly apex: Vec3;
  /** Of length 1, from the apex towards the wide end. */
  readonly axis: Vec3;
  /** Half the angle at the apex, in radians. */
  readonly half: number;
  /** The outside of a peg, not the inside of a countersink. */
  readonly convex: boolean;
}

/** The cone that a face lies on; null for other faces, and when it is too flat or too steep to tell. */
export function coneOfFace(oc: Oc, face: TopoDS_Face): Cone | null {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  if (surface.GetType() !== "GeomAbs_Cone") return null;
  const circleAt = (v: number) => {
    const [one, opposite] = [toVec3(surface.Value(0, v)), toVec3(surface.Value(Math.PI, v))];
    return { centre: vecMidpoint(one, opposite), radius: vecDistance(one, opposite) / 2 };
  };
  const [first, last] = [circleAt(surface.FirstVParameter()), circleAt(surface.LastVParameter())];
  const [narrow, wide] = first.radius < last.radius ? [first, last] : [last, first];
  const along = vecSub(wide.centre, narrow.centre);
  const growth = wide.radius - narrow.radius;
  if (growth < 1e-9 || vecLength(along) < 1e-9) return null;
  return {
    apex: vecSub(narrow.centre, vecScale(along, narrow.radius / growth)),
    axis: vecNormalize(along),
    half: Math.atan2(growth, vecLength(along)),
    // The outside of a cone faces its apex.
    convex: vecDot(faceMidNormal(oc, face).normal, along) < 0,
  };
}
