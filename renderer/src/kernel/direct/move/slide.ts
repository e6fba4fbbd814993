import { vecAcross, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { BodyEdit } from "../body-edit.ts";
import type { DraftItem } from "../draft/draft-faces.ts";
import { isMove } from "../move-limits.ts";

import { applyTilts, tiltToFollowEdge } from "./tilts.ts";

/** Moves a planar face in its plane: the neighbours that lie across the way lean after it. */
export function slidePlanarFace(edit: BodyEdit, index: number, displacement: Vec3): void {
  const { faceEdges, edgeFaces, edgeGeoms } = edit.topology;
  const tilts = new Map<number, DraftItem>();
  for (const edge of faceEdges[index] ?? []) {
    const neighbour = edgeFaces[edge]?.find((face) => face !== index);
    const { midpoint: point, direction: dir } = edgeGeoms[edge] ?? {};
    if (neighbour === undefined || !point || !dir || tilts.has(neighbour)) continue;
    const across = vecAcross(displacement, dir);
    if (!isMove(vecLength(across))) continue;
    const tilt = tiltToFollowEdge(edit, neighbour, { point, dir }, across, "A neighbouring face");
    if (tilt) tilts.set(neighbour, tilt);
  }
  applyTilts(edit, [...tilts.values()]);
}
