import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, facesOf } from "#kernel/library/shapes.ts";

const CONICS: ReadonlySet<string> = new Set(["GeomAbs_Ellipse", "GeomAbs_Parabola", "GeomAbs_Hyperbola"]);

/** Whether two faces of a cone meet where a plane has cut it, neither through its axis nor across. */
export function isConeCutAslant(oc: Oc, shape: TopoDS_Shape): boolean {
  const cones = facesOf(oc, shape).filter(
    (face) => new oc.BRepAdaptor_Surface(face, false).GetType() === "GeomAbs_Cone",
  );
  if (cones.length < 2) return false;
  const cuts = cones.map((cone) =>
    edgesOf(oc, cone).filter((edge) => CONICS.has(new oc.BRepAdaptor_Curve(edge).GetType())),
  );
  return cuts.some((edges, index) =>
    edges.some((edge) => cuts.slice(index + 1).some((others) => others.some((other) => edge.IsSame(other)))),
  );
}
