import {
  vecAcross,
  vecCross,
  vecDot,
  vecLength,
  vecNegate,
  vecNormalize,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { chainEdges, edgeEnds } from "#kernel/library/geometry/chain-edges.ts";
import { circleOfEdge } from "#kernel/library/geometry/circle-of-edge.ts";
import type { Oc, TopoDS_Edge, TopoDS_Wire } from "#kernel/library/oc.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import { connectEdges, wireOf } from "#kernel/library/wires.ts";
import { outerWireOnly } from "#kernel/operations/pieces/closed-solid.ts";
import type { ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

/** In radians. */
const SAME_DIRECTION = 1e-3;

/**
 * The outlines for a loft that the library aligns. It joins the start of a circle to some corner of the next outline,
 * and may lose another one, which makes ducts lopsided or folds them. So the circles before the first outline with
 * corners are cut towards each of these.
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
  const { center, edges = [] } = outlines[cornered] ?? {};
  if (!center) return outlines.map(({ wire }) => wire);
  const ways = chainEdges(oc, edges).map((side) => vecSub(edgeEnds(oc, side).start, center));
  return outlines.map(({ wire, edges: [edge] }, index) => {
    const pieces = edge && index < cornered ? cutCircle(oc, edge, ways) : null;
    return pieces ? wireOf(oc, pieces, true) : wire;
  });
}

/** Towards the first corner alone where the others don't follow each other round the circle. */
function cutCircle(oc: Oc, edge: TopoDS_Edge, ways: readonly Vec3[]): readonly TopoDS_Edge[] | null {
  const circle = circleOfEdge(oc, edge);
  if (!circle) return null;
  const { centre, radius } = circle;
  const axis = edge.Orientation() === "TopAbs_REVERSED" ? vecNegate(circle.axis) : circle.axis;
  const [first, ...others] = ways.map((way) => vecAcross(way, axis));
  if (!first || vecLength(first) < 1e-6) return null;
  const across = vecCross(axis, first);
  const angles = others.map((way) => {
    const angle = Math.atan2(vecDot(way, across), vecDot(way, first));
    return angle < 0 ? angle + 2 * Math.PI : angle;
  });
  const turns = [angles, angles.toReversed()].map((inside) => [0].concat(inside, 2 * Math.PI));
  const follow = turns.find((turn) =>
    turn.every((angle, at) => at === 0 || angle - (turn[at - 1] ?? 0) > SAME_DIRECTION),
  );
  const cuts = follow ?? [0, 2 * Math.PI];
  const axes = new oc.gp_Ax2(new oc.gp_Pnt(...centre), new oc.gp_Dir(...axis), new oc.gp_Dir(...vecNormalize(first)));
  const round = new oc.gp_Circ(axes, radius);
  const pieces = cuts.slice(1).map((to, at) => new oc.BRepBuilderAPI_MakeEdge(round, cuts[at] ?? 0, to).Edge());
  connectEdges(oc, pieces, true);
  return pieces;
}
