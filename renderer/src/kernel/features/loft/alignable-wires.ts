import { vecAcross, vecLength, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { circleOfEdge } from "#kernel/library/circle-of-edge.ts";
import { curveEnds } from "#kernel/library/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Wire } from "#kernel/library/oc.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import { wireOf } from "#kernel/library/wires.ts";
import type { ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

import { outerWireOnly } from "../pieces/closed-solid.ts";

/**
 * The outlines for a loft that the library aligns. It joins the start of a circle to some corner of the next outline,
 * which makes ducts lopsided, so the circles before the first outline with corners are made to start towards one.
 */
export function alignableWires(
  oc: Oc,
  profiles: readonly Pick<ResolvedProfile, "face" | "center">[],
): readonly TopoDS_Wire[] {
  const outlines = profiles.map(({ face, center }) => {
    const wire = outerWireOnly(oc, face);
    return { wire, center, edges: edgesOf(oc, wire) };
  });
  const cornered = outlines.findIndex(({ edges }) => edges.length > 1);
  const { center, edges: [side] = [] } = outlines[cornered] ?? {};
  if (!center || !side) return outlines.map(({ wire }) => wire);
  const towards = vecSub(curveEnds(oc, side)[0], center);
  return outlines.map(({ wire, edges: [edge] }, index) => {
    const turned = edge && index < cornered ? turnedCircle(oc, edge, towards) : null;
    return turned ? wireOf(oc, [turned], true) : wire;
  });
}

function turnedCircle(oc: Oc, edge: TopoDS_Edge, towards: Vec3): TopoDS_Edge | null {
  const circle = circleOfEdge(oc, edge);
  if (!circle) return null;
  const { centre, axis, radius } = circle;
  const across = vecAcross(towards, axis);
  if (vecLength(across) < 1e-6) return null;
  const start = new oc.gp_Dir(...vecNormalize(across));
  const axes = new oc.gp_Ax2(new oc.gp_Pnt(...centre), new oc.gp_Dir(...axis), start);
  const turned = new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Circ(axes, radius)).Edge();
  return edge.Orientation() === "TopAbs_REVERSED" ? oc.TopoDS.Edge(turned.Reversed()) : turned;
}
