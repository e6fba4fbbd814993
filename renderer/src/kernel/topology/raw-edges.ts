import type { TopoDS_Edge } from "../library/oc.ts";

import type { TopologyIndex } from "./topology-index.ts";

/** The library's edges by their numbers. */
export const rawEdges = ({ edges }: Pick<TopologyIndex, "edges">, indices: readonly number[]): readonly TopoDS_Edge[] =>
  indices.flatMap((index) => edges[index] ?? []);
