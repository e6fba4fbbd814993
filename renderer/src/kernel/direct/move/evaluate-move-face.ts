/*
 * Carries out the Move Face step and gives other steps the same moves as a list of placements. A
 * face with a normal takes the planar route, where a move is split into a slide, a rise and a
 * turn; the others are tried as a hole or boss first and as a single curved face after that. Both
 * entry points do their work inside one body edit. Every operation there can renumber the faces,
 * so faces are remembered by key and their index is looked up again after each change.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecAcross, vecAdd, vecDot, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { composePlacements, placementMatrix, type PlacementStep } from "#foundation/geometry/placement.ts";
import type { FaceRotation, MoveFaceFeature } from "#foundation/model/feature-kinds/direct-edit/move-face.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { DirectEditProvider } from "#kernel/operations/direct-edit-provider.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import { editBody, type BodyEdit } from "../body-edit.ts";
import { resolveFacesOfOneBody } from "../faces-of-one-body.ts";
import { putFilletsBack } from "../fillets/put-back.ts";
import { takeFilletsOff } from "../fillets/take-off.ts";
import { isIdentityPlacement, isMove, readMoveVector } from "../move-limits.ts";
import { moveWithFacets } from "../offset/facets-around.ts";
import { offsetFaces } from "../offset/offset-faces.ts";
import { detectRoundFeature, type RoundFeature } from "../round/detect-round-feature.ts";
import { moveRoundFeatureAt } from "../round/move-round-feature.ts";
import { piecesOfRoundFace, roundWallAt } from "../round/round-wall.ts";

import { moveCurvedFace } from "./curved-face.ts";
import { slidePlanarFace } from "./slide.ts";
import { movePlanarFace, turnPlanarFace } from "./turn.ts";

const LOST = "Move Face failed: the moved face could not be found again";

interface FaceMove {
  readonly vector: Vec3;
  /**
   * Left undefined for an angle of almost zero too, so a rotation that is present is one to carry
   * out.
   */
  readonly rotation: FaceRotation | undefined;
  readonly withHoles: boolean | undefined;
  readonly withFacets: boolean | undefined;
}

export async function evaluateMoveFace(
  feature: MoveFaceFeature,
  state: EvaluationState,
  context: KernelContext,
): Promise<void> {
  const vector = readMoveVector(feature.vector);
  const { body, resolved } = resolveFacesOfOneBody(context, state, [feature.face]);
  const [{ index, geom }] = resolved;
  // Written as a negation so that an angle that is not a number counts as a rotation; on the
  // planar route it then meets the check in turnPlanarFace, instead of being dropped without a
  // word.
  const rotation = feature.rotation && !(Math.abs(feature.rotation.angle) < 1e-9) ? feature.rotation : undefined;
  const move: FaceMove = { vector, rotation, withHoles: feature.withHoles, withFacets: feature.withFacets };
  await editBody({ context, state, featureId: feature.id, label: "Move Face" }, body, (edit) =>
    geom.normal ? movePlane(edit, edit.keyAt(index), geom.normal, move) : moveRoundOrCurved(edit, index, move),
  );
}

/** Moves or turns each face by the steps; the faces of one hole or boss go together. */
export const moveFacesByPlacement: DirectEditProvider["moveFaces"] = async (
  context,
  state,
  body,
  faces,
  steps,
  featureId,
) => {
  const placement = composePlacements(steps);
  if (isIdentityPlacement(placement)) return;
  const resolved = faces.map((face) => context.resolveFace(body, face, (message) => state.warn(message)));
  await editBody({ context, state, featureId, label: "Move Face" }, body, async (edit) => {
    // Keys, because indices go stale with the first move. The set also merges a face that was
    // named twice.
    const waiting = new Set(resolved.map(({ index }) => edit.keyAt(index)));
    // Moves the feature or face behind the key and returns the keys that are thereby done.
    const moveOne = async (key: string): Promise<readonly string[]> => {
      const { index, geom } = edit.find(key);
      // Read before the move, while the index still belongs to this shape.
      const pieces = piecesOfRoundFace(edit, index).map((piece) => edit.keyAt(piece));
      const carried = await moveRoundFeatureAt(edit, index, { placement });
      if (!carried) await (geom.normal ? movePlanarFace : moveCurvedFace)(edit, key, placement);
      return carried ?? pieces;
    };
    // Walls come first: a disc that has moved by itself would move again with its hole.
    const isPlanar = (key: string) => Number(edit.find(key).geom.normal !== null);
    // The sort works on a copy, so keys can be deleted from the set during the loop. For a hole in
    // two halves the first half returns both keys, and the second is skipped rather than moved
    // twice.
    for (const key of [...waiting].toSorted((a, b) => isPlanar(a) - isPlanar(b))) {
      // oxlint-disable-next-line no-await-in-loop -- each face moves on the shape that the one before left
      if (waiting.has(key)) for (const moved of await moveOne(key)) waiting.delete(moved);
    }
  });
};

/** Holes and bosses are only shifted. */
async function moveRoundOrCurved(edit: BodyEdit, index: number, move: FaceMove): Promise<void> {
  const { vector, rotation, withHoles } = move;
  const shift: PlacementStep = { kind: "translate", vector };
  // Without a shift the detection alone decides: a round feature ends the work here, and only
  // other curved faces go on to the rotation.
  const isDone = isMove(vecLength(vector))
    ? await moveRoundFeatureAt(edit, index, { placement: placementMatrix(shift), withHoles })
    : detectRoundFeature(edit, index);
  if (isDone) return;
  const steps: PlacementStep[] = [shift];
  if (rotation) {
    const { point, axis, angle } = rotation;
    if (vecLength(axis) < 1e-6) edit.fail("The rotation needs a point and an axis");
    // The steps apply in order, so by the time of the turn the face has already shifted, and its
    // pivot has to shift with it.
    steps.push({ kind: "rotate", point: vecAdd(point, vector), axis, angle: toRadians(angle) });
  }
  await moveCurvedFace(edit, edit.keyAt(index), composePlacements(steps));
}

/**
 * Splits the vector by the normal: on a top, [3, 0, 2] is a rise of 2 and a slide of [3, 0, 0].
 * Fillets come off before a slide or turn and go back last, on the final faces; a plain rise
 * leaves them on. A face that slid along with its boss or blind hole is neither slid nor turned by
 * itself, but it still rises.
 */
async function movePlane(
  edit: BodyEdit,
  key: string,
  normal: Vec3,
  { vector, rotation, withHoles, withFacets }: FaceMove,
): Promise<void> {
  const position = () => edit.find(key, LOST).index;
  const rise = vecDot(vector, normal);
  const slide = vecAcross(vector, normal);
  const slides = isMove(vecLength(slide));
  const fillets = slides || rotation ? await takeFilletsOff(edit, [position()]) : null;
  const isDisc = slides && (await slideWithRoundFeature(edit, position(), slide, withHoles));
  // Checked ahead of the offset, so that a slide that cannot work is refused before the face has
  // risen.
  if (slides && !isDisc) requireStraightEdges(edit, position());
  // The move with facets is only an attempt; when it yields nothing, the plain offset below does
  // the rise.
  const rises = isMove(rise) && !(withFacets && (await edit.attempt((trial) => moveWithFacets(trial, key, rise))));
  if (rises) await offsetFaces(edit, [key], rise);
  if (slides && !isDisc) await slidePlanarFace(edit, edit.keyAt(position()), slide);
  // The whole vector goes along, since the pivot was given for the face as it lay before the move.
  if (rotation && !isDisc) turnPlanarFace(edit, position(), rotation, vector);
  putFilletsBack(edit, fillets);
}

/** The top of a boss and the bottom of a blind hole take it along. */
async function slideWithRoundFeature(
  edit: BodyEdit,
  index: number,
  vector: Vec3,
  withHoles: boolean | undefined,
): Promise<boolean> {
  const wall = withHoles ? widestWallAt(edit, index) : onlyWallAt(edit, index);
  if (wall === null) return false;
  const key = edit.keyAt(index);
  // A wall may border this face without the face being a segment of the feature. Then the face has
  // to slide by itself.
  const isWanted = ({ segments, openings }: RoundFeature) =>
    openings.some((opening) => opening !== null) && segments.some(({ name }) => name.key === key);
  const placement = placementMatrix({ kind: "translate", vector });
  return (await moveRoundFeatureAt(edit, wall, { placement, withHoles, isWanted })) !== null;
}

/**
 * The neighbours may be no more than the pieces of one round wall. Two halves pass, as one other
 * neighbour is fewer than two pieces; a second neighbour beside a wall in one piece gives null.
 */
function onlyWallAt(edit: BodyEdit, index: number): number | null {
  const [wall, ...others] = adjacentFaceIndices(edit.topology, index);
  return wall === undefined || others.length >= piecesOfRoundFace(edit, wall).length ? null : wall;
}

/** Of a face between circles only; the others are its holes. */
function widestWallAt(edit: BodyEdit, index: number): number | null {
  const { faceEdges, edgeGeoms } = edit.topology;
  if (!faceEdges[index]?.every((edge) => edgeGeoms[edge]?.curve === "circle")) return null;
  // The radius of the rim that the wall shares with this face, or 0 if it has none. On a post of
  // radius 5 with a hole of radius 2 the outer wall wins.
  const widthOf = (face: number): number =>
    roundWallAt(edit, face)?.rims.find(({ across }) => across.includes(index))?.radius ?? 0;
  const [wall] = adjacentFaceIndices(edit.topology, index).toSorted((a, b) => widthOf(b) - widthOf(a));
  return wall ?? null;
}

/**
 * Only straight edges have a direction. One circle, such as the rim of a hole in the top, is
 * enough to refuse.
 */
function requireStraightEdges(edit: BodyEdit, index: number): void {
  const { geom, topology } = edit.faceAt(index);
  if (topology.faceEdges[index]?.every((edge) => topology.edgeGeoms[edge]?.direction)) return;
  edit.fail(
    "Sliding a face needs straight edges with planar neighbours; this face has a curved edge — move it along its normal instead",
    geom,
  );
}
