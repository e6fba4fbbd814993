import { curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import { classifyEdgeConvexity } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";
import { tangentChains } from "#kernel/topology/tangent-chains.ts";

import type { SelectedEdges } from "../select-edges.ts";

/** Where an edge belongs, from the loosest tie to the closest. */
export interface TiedEdge {
  readonly edge: number;
  readonly isConcave: boolean;
  /** The same for edges that are linked by corners. */
  readonly network: number;
  readonly chain: number;
}

/** The step's edges, but for those that can't be rounded at all. */
export function tiedEdges(context: KernelContext, { body, topology, edges }: SelectedEdges): readonly TiedEdge[] {
  const { oc } = context;
  const convexity = classifyEdgeConvexity(context, body);
  const { chains, chainOf } = tangentChains(oc, body.shape, rawEdges(topology, edges));
  const corners = chains.map((chain) =>
    chain.flatMap((edge) => curveEnds(oc, edge).map((end) => String(end.map((value) => Math.round(value * 1e4))))),
  );
  let networks = [...chains.keys()];
  const chainAt = new Map<string, number>();
  for (const [chain, points] of corners.entries()) {
    for (const point of points) {
      const [own, other] = [networks[chain], networks[chainAt.get(point) ?? chain] ?? chain];
      if (own !== other) networks = networks.map((network) => (network === own ? other : network));
      chainAt.set(point, chain);
    }
  }
  return edges.flatMap((edge) => {
    const raw = topology.edges[edge];
    const chain = raw ? chainOf(raw) : -1;
    const network = networks[chain];
    return network === undefined ? [] : { edge, isConcave: convexity[edge] === "concave", network, chain };
  });
}

/** Two groups, parted at the loosest of the ties; nothing for one chain. */
export function splitEdges(edges: readonly TiedEdge[]): readonly (readonly TiedEdge[])[] {
  for (const tie of ["isConcave", "network", "chain"] as const) {
    const groups = [...new Set(edges.map((edge) => edge[tie]))];
    if (groups.length < 2) continue;
    const first = new Set(groups.slice(0, groups.length >> 1));
    return [edges.filter((edge) => first.has(edge[tie])), edges.filter((edge) => !first.has(edge[tie]))];
  }
  return [];
}
