import type { Oc, TopoDS_Edge, TopoDS_Wire } from "./oc.ts";

/**
 * Gives each edge and the next one vertex in common, wide enough where their ends don't quite meet. It changes the
 * edges themselves, so they must be the caller's own.
 */
export function connectEdges(oc: Oc, edges: readonly TopoDS_Edge[], closed: boolean): void {
  if (edges.length < 2) return;
  const joints = new oc.ShapeFix_EdgeConnect();
  let previous = closed ? edges.at(-1) : undefined;
  for (const next of edges) {
    if (previous) joints.Add(previous, next);
    previous = next;
  }
  joints.Build();
}

/** Of edges that are connected, in their order and sense. */
export function wireOf(oc: Oc, edges: readonly TopoDS_Edge[], closed: boolean): TopoDS_Wire {
  const wire = new oc.TopoDS_Wire();
  const builder = new oc.TopoDS_Builder();
  builder.MakeWire(wire);
  for (const edge of edges) builder.Add(wire, edge);
  wire.Closed(closed);
  return wire;
}
