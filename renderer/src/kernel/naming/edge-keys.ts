import { compareText, disambiguateKeys } from "#foundation/model/references/topology-keys.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

/** The key of each edge, made from the keys of its faces; an edge with one face has it on both sides. */
export function edgeKeysFromFaces(
  { edgeFaces, edgeGeoms }: Pick<TopologyIndex, "edgeFaces" | "edgeGeoms">,
  faces: readonly { readonly key: string }[],
): readonly string[] {
  const names = edgeFaces.map((neighbours) => {
    const keys = neighbours.map((face) => faces[face]?.key ?? "?").toSorted(compareText);
    const [first = "?", second = first] = keys;
    return { key: `${first}|${second}` };
  });
  const midpoints = edgeGeoms.map(({ midpoint }) => midpoint);
  return disambiguateKeys(names, midpoints, "~").map(({ key }) => key);
}
