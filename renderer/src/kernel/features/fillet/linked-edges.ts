import { vecDistance } from "#foundation/basics/math/vec3.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { endsOfEdges } from "#kernel/topology/raw-edges.ts";

import type { SelectedEdges } from "./select-edges.ts";

/** In millimetres. */
const SAME_POINT = 1e-6;

/** The edges in groups that hang together, by their first edges. */
export function linkedEdges(
  { oc }: Pick<KernelContext, "oc">,
  { topology, edges }: Pick<SelectedEdges, "topology" | "edges">,
): readonly (readonly number[])[] {
  const ends = new Map(edges.map((edge) => [edge, endsOfEdges(oc, topology, [edge])]));
  const groups: (readonly number[])[] = [];
  for (const [first] of ends) {
    if (groups.some((group) => group.includes(first))) continue;
    const linked = new Set([first]);
    for (const edge of linked) {
      for (const [other, places] of ends) {
        if (places.some((place) => ends.get(edge)?.some((own) => vecDistance(own, place) < SAME_POINT)))
          linked.add(other);
      }
    }
    groups.push([...linked]);
  }
  return groups;
}

/** Some of the selected edges, which keep their places in the list of the step. */
export const onlyEdges = (selected: SelectedEdges, edges: readonly number[]): SelectedEdges => ({
  ...selected,
  edges,
  listed: selected.listed.map((edge) => (edges.includes(edge) ? edge : -1)),
});
