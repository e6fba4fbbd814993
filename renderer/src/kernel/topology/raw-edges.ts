import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge } from "#kernel/library/oc.ts";

import type { TopologyIndex } from "./topology-index.ts";

/** The library's edges by their numbers. */
export const rawEdges = ({ edges }: Pick<TopologyIndex, "edges">, indices: readonly number[]): readonly TopoDS_Edge[] =>
  indices.flatMap((index) => edges[index] ?? []);

/** Where the curves of these edges start and end, one after another. */
export const endsOfEdges = (
  oc: Oc,
  topology: Pick<TopologyIndex, "edges">,
  indices: readonly number[],
): readonly Vec3[] => rawEdges(topology, indices).flatMap((edge) => curveEnds(oc, edge));
