import { vecCross, vecDistance, vecDot, vecNegate, vecSub } from "#foundation/basics/math/vec3.ts";
import { circleOfEdge } from "#kernel/library/geometry/circle-of-edge.ts";
import { curveEnds, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import { edgeVertices } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { faceWithEdges } from "../refine/replace-edges.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { onCopyOfBody } from "./copy-of-body.ts";
import { onRedrawnFaces } from "./on-redrawn-faces.ts";

/** In millimetres. */
const SAME_POINT = 1e-6;

/**
 * The same edges on a copy of the body, where their arcs run the way that the angle of their wall grows. Joining round
 * bodies leaves some that run against it, and the library can't blend round a corner at these. Null where there are none.
 */
export function turnArcs(context: KernelContext, selected: SelectedEdges): SelectedEdges | null {
  const { oc } = context;
  const { edgeFaces, faces: walls } = selected.topology;
  const against = selected.edges.filter((edge) => {
    const raw = selected.topology.edges[edge];
    return raw && (edgeFaces[edge] ?? []).some((face) => runsAgainst(oc, raw, walls[face]));
  });
  return withTurned(context, selected, against);
}

/**
 * The same edges on a copy of the body, where the arcs that ended in an inner corner begin there. The library can't round
 * some of these corners otherwise, as where the wide handle of a spanner joins its head. Null where there are none.
 */
export function turnArcsInCorners(context: KernelContext, selected: SelectedEdges): SelectedEdges | null {
  const { oc } = context;
  const { body, topology, edges } = selected;
  const inner = topology.edges.flatMap((raw, edge) =>
    !edges.includes(edge) && convexityOfEdge(context, body, edge) === "concave" ? curveEnds(oc, raw) : [],
  );
  const ending = edges.filter((edge) => {
    const raw = topology.edges[edge];
    const end = raw && topology.edgeGeoms[edge]?.curve === "circle" && curveEnds(oc, raw)[1];
    return end && inner.some((corner) => vecDistance(corner, end) < SAME_POINT);
  });
  return withTurned(context, selected, ending);
}

function withTurned(context: KernelContext, selected: SelectedEdges, arcs: readonly number[]): SelectedEdges | null {
  if (arcs.length === 0) return null;
  const { oc } = context;
  const copy = onCopyOfBody(context, selected);
  const { topology } = copy;
  const turned = new Map(arcs.flatMap((edge) => turnedArc(oc, edge, topology.edges[edge])));
  const faces = topology.faces.map((face, index) =>
    topology.faceEdges[index]?.some((edge) => turned.has(edge)) ? faceWithEdges(oc, topology, face, turned) : face,
  );
  return onRedrawnFaces(context, copy, faces);
}

function runsAgainst(oc: Oc, edge: TopoDS_Edge, wall: TopoDS_Face | undefined): boolean {
  const circle = circleOfEdge(oc, edge);
  if (!circle || !wall || new oc.BRepAdaptor_Curve(edge).IsClosed()) return false;
  const surface = new oc.BRepAdaptor_Surface(wall, true);
  if (!["GeomAbs_Cylinder", "GeomAbs_Cone"].includes(surface.GetType())) return false;
  // The axis doesn't tell on a mirrored body, where the wall's angle grows the other way.
  const [first, second, third] = [0, 1, 2].map((angle) => toVec3(surface.Value(angle, surface.FirstVParameter())));
  return (
    !!first && !!second && !!third && vecDot(circle.axis, vecCross(vecSub(second, first), vecSub(third, second))) < 0
  );
}

/** The same arc drawn from its end to its start. */
function turnedArc(
  oc: Oc,
  index: number,
  edge: TopoDS_Edge | undefined,
): readonly (readonly [number, readonly [TopoDS_Edge]])[] {
  const circle = edge && circleOfEdge(oc, edge);
  if (!circle) return [];
  const [start, end] = edgeVertices(oc, edge);
  const axes = new oc.gp_Ax2(new oc.gp_Pnt(...circle.centre), new oc.gp_Dir(...vecNegate(circle.axis)));
  const arc = new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Circ(axes, circle.radius), end, start);
  return [[index, [oc.TopoDS.Edge(arc.Edge().Reversed())]]];
}
