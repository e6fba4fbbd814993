import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, facesOf } from "#kernel/library/shapes.ts";

/** Whether a part of a ball has no border but points: the rest of a cap whose rim the library has joined wrongly. */
export const hasLostBall = (oc: Oc, shape: TopoDS_Shape): boolean =>
  facesOf(oc, shape).some(
    (face) =>
      new oc.BRepAdaptor_Surface(face, false).GetType() === "GeomAbs_Sphere" &&
      edgesOf(oc, face).every((edge) => oc.BRep_Tool.Degenerated(edge)),
  );
