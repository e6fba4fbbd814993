/*
 * Slides a planar face within its own plane by leaning the walls around it. Each wall's tilt is
 * worked out from the shared edge and all are applied together; if that fails, the fillets at
 * those walls come off, the lean is repeated and they are put back.
 */
import { vecAcross, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { BodyEdit } from "../body-edit.ts";
import type { DraftItem } from "../draft/draft-faces.ts";
import { putFilletsBack } from "../fillets/put-back.ts";
import { takeFilletsOff } from "../fillets/take-off.ts";
import { isMove } from "../move-limits.ts";

import { applyTilts, tiltToFollowEdge } from "./tilts.ts";

/** Moves a planar face in its plane: the neighbours that lie across the way lean after it. */
export async function slidePlanarFace(edit: BodyEdit, key: string, displacement: Vec3): Promise<void> {
  // These indices serve only to name the walls for the fillets; lean computes its tilts afresh,
  // since the shape may have changed by then.
  const tilts = tiltsAfter(edit, key, displacement);
  const lean = (trial: BodyEdit): true => {
    applyTilts(trial, tiltsAfter(trial, key, displacement));
    return true;
  };
  if (await edit.attempt(lean)) return;
  // Neighbours that pass into a fillet elsewhere can't lean with it.
  const fillets = await takeFilletsOff(
    edit,
    tilts.map(({ index }) => index),
  );
  lean(edit);
  putFilletsBack(edit, fillets);
}

function tiltsAfter(edit: BodyEdit, key: string, displacement: Vec3): readonly DraftItem[] {
  const { index } = edit.find(key);
  const { faceEdges, edgeFaces, edgeGeoms } = edit.topology;
  const tilts = new Map<number, DraftItem>();
  for (const edge of faceEdges[index] ?? []) {
    const neighbour = edgeFaces[edge]?.find((face) => face !== index);
    const { midpoint: point, direction: dir } = edgeGeoms[edge] ?? {};
    if (neighbour === undefined || !point || !dir || tilts.has(neighbour)) continue;
    const across = vecAcross(displacement, dir);
    // An edge pushed along its own line needs no tilt: a slide in x leans the walls at both x
    // ends, not those along x.
    if (!isMove(vecLength(across))) continue;
    const tilt = tiltToFollowEdge(edit, neighbour, { point, dir }, across, "A neighbouring face");
    if (tilt) tilts.set(neighbour, tilt);
  }
  return [...tilts.values()];
}
