import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { facesWithKey } from "#kernel/references/faces-by-key.ts";

import type { BodyEdit } from "../body-edit.ts";

export interface PlaceOfFillet {
  /** The base keys of the two faces that it joins. */
  readonly sides: readonly [string, string];
  readonly centroid: Vec3;
}

/** The position of the edge that the fillet rounded. */
export function edgeUnder({ body, topology }: BodyEdit, { sides, centroid }: PlaceOfFillet): number | undefined {
  const [first = [], second = []] = sides.map((key) =>
    facesWithKey(body.faces, key).flatMap((face) => topology.faceEdges[face] ?? []),
  );
  const distanceOf = (edge: number) => vecDistance(topology.edgeGeoms[edge]?.midpoint ?? centroid, centroid);
  return first
    .filter((edge) => second.includes(edge) && topology.edgeFaces[edge]?.length === 2)
    .toSorted((a, b) => distanceOf(a) - distanceOf(b))[0];
}
