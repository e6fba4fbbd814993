/*
 * Moves an edge by changing the faces beside it, either by the vector of a feature or by a
 * placement that another step asks for. Both ways meet in a helper that resolves the edge and
 * opens the edit, and then the shape of the edge decides. A straight edge tilts its two faces; for
 * a vector, a circular edge first tries to stay a clean circle between round and flat faces;
 * whatever is left bends. Fillets beside tilted faces come off before the tilt and go back after
 * it.
 */
import { vecAcross, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  composePlacements,
  placementMatrix,
  transformDirectionBy,
  transformPointBy,
} from "#foundation/geometry/placement.ts";
import type { MoveEdgeFeature } from "#foundation/model/feature-kinds/direct-edit/move-edge.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { DirectEditProvider } from "#kernel/operations/direct-edit-provider.ts";
import { requireBody } from "#kernel/references/require-body.ts";

import { areParallel } from "../axis-line.ts";
import { editBody, type BodyEdit, type EditStep } from "../body-edit.ts";
import type { DraftItem } from "../draft/draft-faces.ts";
import { putFilletsBack } from "../fillets/put-back.ts";
import { takeFilletsOff } from "../fillets/take-off.ts";
import { isIdentityPlacement, isMove, readMoveVector } from "../move-limits.ts";
import { applyTilts, tiltToContainLine, tiltToFollowEdge } from "../move/tilts.ts";

import { FACE_LOST, facesAtEdge } from "./faces-at-edge.ts";
import { moveEdgeByBending } from "./move-by-bending.ts";
import { moveRimOfCone, moveRoundEdge, roundCapEdge } from "./round-edge.ts";

export async function evaluateMoveEdge(
  feature: MoveEdgeFeature,
  state: EvaluationState,
  context: KernelContext,
): Promise<void> {
  const vector = readMoveVector(feature.vector);
  const body = requireBody(state, feature.edge.bodyId);
  await editEdge({ context, state, featureId: feature.id }, body, feature.edge, async (edit, edge, line) => {
    if (line) return shiftStraightEdge(edit, edge, line, vector);
    const cap = roundCapEdge(edit, edge);
    // A flat cap comes first, as its move may be split into a part along the axis and a part
    // across it.
    if (cap) return moveRoundEdge(edit, cap, vector);
    // The test for a rim does the work too: where it answers true, the cone has already been
    // leaned and nothing is left to bend.
    if (!isMove(vecLength(vector)) || moveRimOfCone(edit, edge, vector)) return;
    await moveEdgeByBending(edit, edge, placementMatrix({ kind: "translate", vector }));
  });
}

/**
 * Unlike the feature, this bends a circular edge straight away, since a placement may turn it and
 * not only shift it.
 */
export const moveEdgeByPlacement: DirectEditProvider["moveEdge"] = async (
  context,
  state,
  body,
  ref,
  steps,
  featureId,
) => {
  const placement = composePlacements(steps);
  if (isIdentityPlacement(placement)) return;
  await editEdge({ context, state, featureId }, body, ref, (edit, edge, line) => {
    if (!line) return moveEdgeByBending(edit, edge, placement);
    const moved = { point: transformPointBy(placement, line.point), dir: transformDirectionBy(placement, line.dir) };
    // A line that keeps its direction is only shifted, and whatever part of the shift runs along
    // it drops out later. A line that turned needs planes that contain its new position.
    return areParallel(moved.dir, line.dir, 1e-9)
      ? shiftStraightEdge(edit, edge, line, vecSub(moved.point, line.point))
      : tiltBothFaces(edit, edge, (face) => tiltToContainLine(edit, face, line, moved));
  });
};

/** The change is given the edge's position, and its line if it is straight. */
function editEdge(
  step: Omit<EditStep, "label">,
  body: BodyRecord,
  ref: EdgeRef,
  change: (edit: BodyEdit, edge: number, line: AxisLine | null) => Promise<void>,
): Promise<void> {
  const { topology, indices } = step.context.resolveEdges(body, [ref], (message) => step.state.warn(message));
  // Without a resolved edge the position is -1, which has no geometry and no faces, so looking up
  // its faces fails with a message instead of moving some other edge.
  const [edge = -1] = indices;
  const { midpoint: point, direction: dir } = topology.edgeGeoms[edge] ?? {};
  return editBody({ ...step, label: "Move Edge" }, body, (edit) =>
    change(edit, edge, point && dir ? { point, dir } : null),
  );
}

async function shiftStraightEdge(edit: BodyEdit, edge: number, line: AxisLine, vector: Vec3): Promise<void> {
  // Called only for its check, so that an edge without exactly two faces is refused even when the
  // move turns out to be nothing.
  facesAtEdge(edit, edge);
  const across = vecAcross(vector, line.dir);
  if (!isMove(vecLength(across))) return;
  await tiltBothFaces(edit, edge, (face, label) => tiltToFollowEdge(edit, face, line, across, label));
}

async function tiltBothFaces(
  edit: BodyEdit,
  edge: number,
  tiltOf: (face: number, label: string) => DraftItem | null,
): Promise<void> {
  const faces = facesAtEdge(edit, edge);
  // Keys outlast the removal of fillets, while the positions of faces may change with it.
  const keys = faces.map((face) => edit.keyAt(face));
  const tilts = () =>
    keys.map((key, side) => tiltOf(edit.find(key, FACE_LOST).index, side === 0 ? "The first face" : "The second face"));
  // The library would tilt a fillet, and the face beyond it, along with a face.
  const tilted = tilts().flatMap((tilt) => tilt?.index ?? []);
  // The tilts are worked out twice: here only to learn which faces will turn, and again below on
  // the sharp body, where those faces have new positions and may reach further. A face that needs
  // no tilt gives null and drops out.
  const fillets = await takeFilletsOff(edit, tilted);
  applyTilts(edit, tilts());
  putFilletsBack(edit, fillets);
}
