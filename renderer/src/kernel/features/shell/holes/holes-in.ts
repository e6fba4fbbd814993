import type { BodyEdit } from "#kernel/direct/body-edit.ts";
import { connectedFaces } from "#kernel/topology/connected-faces.ts";

import { facesOfHole, type Hole } from "./hole.ts";
import { roundHolesIn } from "./round-holes.ts";
import { straightHolesIn } from "./straight-holes.ts";

/** All that can be taken off and is not to be opened; what begins in the floor of a hole goes with it. */
export function holesIn(edit: BodyEdit, openFaces: ReadonlySet<number>, featureId: string): readonly Hole[] {
  const { context, body, topology } = edit;
  const round = roundHolesIn(edit, featureId);
  const parts = [...round, ...straightHolesIn(context, body, featureId, round.flatMap(facesOfHole))].flat();
  return connectedFaces(facesOfHole(parts), topology)
    .filter((faces) => !faces.some((face) => openFaces.has(face)))
    .map((faces) => parts.filter((part) => part.faces.some((face) => faces.includes(face))));
}
