import type { Oc, TopoDS_Edge } from "#kernel/library/oc.ts";

/** The part of an edge between two shares of its way, on a curve that runs the way the edge does. */
export function forwardEdge(oc: Oc, edge: TopoDS_Edge, from = 0, to = 1): TopoDS_Edge {
  const { returnValue: curve, First: first, Last: last } = oc.BRep_Tool.Curve(edge, 0, 0);
  const isReversed = edge.Orientation() === "TopAbs_REVERSED";
  const [start, end] = isReversed ? [curve.ReversedParameter(last), curve.ReversedParameter(first)] : [first, last];
  const at = (share: number): number => start + (end - start) * share;
  return new oc.BRepBuilderAPI_MakeEdge(isReversed ? curve.Reversed() : curve, at(from), at(to)).Edge();
}
