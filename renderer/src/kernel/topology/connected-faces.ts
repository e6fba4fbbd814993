import { joinedGroups } from "#foundation/basics/values/joined-groups.ts";

import type { TopologyIndex } from "./topology-index.ts";

/** Parts the faces into those that hang together by their edges. */
export const connectedFaces = (
  faces: Iterable<number>,
  { faceEdges, edgeFaces }: Pick<TopologyIndex, "faceEdges" | "edgeFaces">,
): readonly (readonly number[])[] =>
  joinedGroups(faces, (face) => (faceEdges[face] ?? []).flatMap((edge) => edgeFaces[edge] ?? []));
