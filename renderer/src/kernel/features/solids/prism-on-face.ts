import { vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { ResolvedFace } from "#kernel/model/kernel-context.ts";

import { prismOf } from "./prisms-and-turns.ts";

/**
 * Whether what is built on a planar face has to be swept back from its far end. The library sweeps circles to left- or
 * right-handed cylinders, by the way they turn, and leaves a ring between round walls that are not of one kind.
 */
export function sweepsFromFarEnd(oc: Oc, { topology, index, geom }: ResolvedFace): boolean {
  let misfits = 0;
  for (const edge of topology.faceEdges[index] ?? []) {
    const wall = topology.faces[topology.edgeFaces[edge]?.find((face) => face !== index) ?? -1];
    const rim = topology.edges[edge];
    if (wall && rim && geom.normal) misfits += misfitOf(oc, wall, rim, geom.normal);
  }
  return misfits > 0;
}

/** 1 when the wall and what the rim is swept to differ, −1 when they are alike; 0 where there is no whole cylinder. */
function misfitOf(oc: Oc, wall: TopoDS_Face, rim: TopoDS_Edge, along: Vec3): number {
  const surface = new oc.BRepAdaptor_Surface(wall, false);
  const curve = new oc.BRepAdaptor_Curve(rim);
  if (surface.GetType() !== "GeomAbs_Cylinder" || curve.GetType() !== "GeomAbs_Circle" || !curve.IsClosed()) return 0;
  const isRightHanded = vecDot(toVec3(curve.Circle().Axis().Direction()), along) < 0;
  return surface.Cylinder().Position().Direct() === isRightHanded ? -1 : 1;
}

/** Between a planar face and where the distance along its normal takes it. */
export function prismOnFace(oc: Oc, base: ResolvedFace, normal: Vec3, distance: number): TopoDS_Shape {
  const way = vecScale(normal, distance);
  // What is cut off need not join anything.
  if (distance < 0 || !sweepsFromFarEnd(oc, base)) return prismOf(oc, base.face, way);
  const shift = new oc.gp_Trsf();
  shift.SetTranslation(new oc.gp_Vec(...way));
  return prismOf(oc, base.face.Moved(new oc.TopLoc_Location(shift), false), vecScale(way, -1));
}
