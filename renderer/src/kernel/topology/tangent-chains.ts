import type { BRepFilletAPI_LocalOperation } from "replicad-opencascadejs";

import type { Oc, TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";

/** Edges that pass smoothly into one another, so that the library rounds them together. */
export interface TangentChains {
  /** Each from its start to its end; a reversed edge is passed from its end to its start. */
  readonly chains: readonly (readonly TopoDS_Edge[])[];
  /** The number of the edge's chain, or −1 for an edge that can't be rounded. */
  readonly chainOf: (edge: TopoDS_Edge) => number;
}

/** The chains that the edges belong to. The edge that is listed first of a chain tells its direction. */
export function tangentChains(oc: Oc, shape: TopoDS_Shape, edges: readonly TopoDS_Edge[]): TangentChains {
  const maker = new oc.BRepFilletAPI_MakeFillet(shape, "ChFi3d_Rational");
  for (const edge of edges) maker.Add(edge);
  return { chains: chainsOf(maker), chainOf: (edge) => maker.Contour(edge) - 1 };
}

/** The chains of all edges that were added to a fillet or chamfer. */
export const chainsOf = (maker: BRepFilletAPI_LocalOperation): TangentChains["chains"] =>
  Array.from({ length: maker.NbContours() }, (_, chain) =>
    Array.from({ length: maker.NbEdges(chain + 1) }, (_edge, position) => maker.Edge(chain + 1, position + 1)),
  );
