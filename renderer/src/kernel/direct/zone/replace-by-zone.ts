/*
 * Replaces a face by probing how far the surface lies from it along its normals, then offsetting
 * it beyond the highest and the lowest of these distances on two branches of the edit. The
 * difference of the two bodies is split by the surface, and the pieces on its lower side are
 * joined to the smaller body. The edit takes no new body until those pieces are chosen, since both
 * branches and the old neighbours' names come from it.
 */
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { quickVolumeOf } from "#kernel/library/geometry/quick-volume.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import { holdsVolume } from "#kernel/measures/solid-validity.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { splitWithTimeLimit } from "#kernel/operations/shape-operations.ts";
import { splitWithHistory } from "#kernel/operations/splitter.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import { baseKeyOf, type BodyEdit } from "../body-edit.ts";
import { SHORTEST_MOVE } from "../move-limits.ts";
import { nameOfPieces } from "../name-of-pieces.ts";
import { checkRoundFaceOffset } from "../offset/check-round-face-offset.ts";
import { offsetSharpFaces } from "../offset/offset-sharp-faces.ts";
import { piecesOfRoundFace } from "../round/round-wall.ts";

import { adoptNeighbourKeys } from "./neighbour-keys.ts";
import { probeSurface, sideByFace, sideOfPiece } from "./probes.ts";

export const DOES_NOT_REACH = "The replacing face does not reach across the face along its normal";
const OPERATION = "Replace Face";
/**
 * Without aliases the face it marks can't pass for the replaced one; the key has to be gone after
 * the joins.
 */
const LEFT_OVER = { key: "left over", aliases: [] };

export interface ZoneOptions {
  /** The face's place among those of the step. */
  readonly position?: number;
  /** Takes the far side of a curved surface. */
  readonly flip?: boolean;
}

/**
 * Puts any face onto any surface. The face is offset past the surface on both sides; of the zone between the two
 * offsets, what lies below the surface goes back onto the smaller body.
 */
export async function replaceFaceByZone(
  edit: BodyEdit,
  key: string,
  surface: TopoDS_Face,
  { position = 0, flip = false }: ZoneOptions = {},
): Promise<void> {
  const { context, featureId } = edit;
  const { oc } = context;
  const { index, geom } = edit.find(key);
  const pieces = piecesOfRoundFace(edit, index);
  const name = nameOfPieces(edit, pieces);
  const neighbours = pieces
    .flatMap((piece) => adjacentFaceIndices(edit.topology, piece))
    .map((other) => edit.faceAt(other).geom);
  const reach = 2 * edit.diagonal + 10;
  const probes = pieces.flatMap((piece) => probeSurface(oc, edit.faceAt(piece).face, surface, reach, flip));
  if (probes.length === 0) edit.fail(DOES_NOT_REACH, geom);
  const keeps = probes.map(({ keep }) => keep);
  const [highest, lowest] = [Math.max(...keeps), Math.min(...keeps)];
  // Every probe finds the surface where the face already is, so the body stays as it is.
  if (highest < SHORTEST_MOVE && lowest > -SHORTEST_MOVE) return;

  // With keeps from −3 to 5 and a diagonal of 100, the offsets go to 10 and −8. When the surface
  // lies wholly on one side, as with 2 to 5, the 0 makes the unmoved body the other bound.
  const outer = await offsetPast(edit, key, Math.max(0, highest));
  const inner = await offsetPast(edit, key, Math.min(0, lowest));
  if (solidsOf(oc, inner.edit.body.shape).length === 0) {
    edit.fail("Replace Face failed: the offset face did not close a solid");
  }
  const zone = failingAs(context, OPERATION, () =>
    booleanWithHistory(oc, "cut", outer.edit.body.shape, inner.edit.body.shape),
  );
  // The lid bounds the zone on the outside; a piece below the surface that still has it was not
  // cut off from it.
  const lid = outer.edit.find(key);
  const isLid = (face: TopoDS_Face) =>
    sameFaceIdentity(context.describeFace(face).id, lid.geom.id) || liesOn(oc, face, lid.face);
  const isQuick = !flip && context.describeFace(surface).surface === "other";
  const below = (await splitZoneBySurface(edit, zone.shape, surface)).filter((piece) => {
    const onSurface = isQuick && context.facesOf(piece).find((face) => liesOn(oc, face, surface));
    // The extra 0.5 at both ends lets the probe lines start and stop beyond the two offsets.
    const side = onSurface
      ? sideByFace(oc, onSurface, probes)
      : sideOfPiece(context, piece, probes, [inner.distance - 0.5, outer.distance + 0.5]);
    if (side === "both" || (side === "below" && context.facesOf(piece).some(isLid))) {
      edit.fail("The replacing face does not reach across the whole face to replace", geom);
    }
    return side === "below";
  });

  // The prefix is how adoptNeighbourKeys tells new faces from old; the position keeps those of
  // several replaced faces apart.
  const prefix = `${featureId}:zone:${position}:`;
  // What is left of the face on the smaller body is not where it belongs.
  const leftOver = inner.edit.find(key).index;
  const { shape, faces } = inner.edit.body;
  edit.take({ shape, faces: faces.with(leftOver, { ...inner.edit.faceAt(leftOver).geom, ...LEFT_OVER }) });
  for (const [number, piece] of below.entries()) {
    const raw = context.topologyOf(piece).faces;
    let count = 0;
    const named = nameNewShapeBy(context, piece, ({ id }, face) => {
      // This comes before the neighbours, so that one with the same identity as the surface can't
      // claim the face.
      if (liesOn(oc, raw[face], surface)) return name;
      // The smaller body may have lost a neighbour altogether.
      const before = neighbours.find((neighbour) => sameFaceIdentity(neighbour.id, id));
      return before
        ? { key: baseKeyOf(before), aliases: before.aliases }
        : { key: `${prefix}${number}:${count++}`, aliases: [] };
    });
    failingAs(context, OPERATION, () => edit.combine(named, "join"));
  }
  // Has to wait for the last join, as only then do the new faces share edges with the rest of the
  // body.
  adoptNeighbourKeys(edit, prefix);
  // The marker key is still there if the pieces left part of the old face uncovered.
  if (!edit.has(name.key) || edit.has(LEFT_OVER.key)) {
    edit.fail("Replace Face failed: the face did not reach the replacing surface", geom);
  }
}

/**
 * Only the middle of the first face is measured, so the order of the arguments matters.
 */
const liesOn = (oc: Oc, face: TopoDS_Face | undefined, other: TopoDS_Face): boolean =>
  face !== undefined && pointToShapeDistance(oc, faceMidNormal(oc, face).point, other) < 1e-5;

/** The body with the face offset a good way further than the distance, or where there is no room for that, a little. */
async function offsetPast(edit: BodyEdit, key: string, distance: number) {
  if (Math.abs(distance) <= SHORTEST_MOVE) return { edit: edit.branch(), distance: 0 };
  // Takes the sign of the distance, so that an inward offset goes further inwards; its size is 5
  // for a diagonal of 100, and never below 1.
  const margin = Math.sign(distance) * Math.max(1, 0.05 * edit.diagonal);
  const offset = async (trial: BodyEdit, by: number): Promise<boolean> => {
    checkRoundFaceOffset(trial, trial.find(key).index, by);
    await offsetSharpFaces(trial, [key], by);
    trial.find(key, "Replace Face failed: a face to replace could not be found again");
    return true;
  };
  const moved = edit.branch();
  if (await moved.attempt((trial) => offset(trial, distance + margin))) {
    return { edit: moved, distance: distance + margin };
  }
  // Goes 0.5 past the distance where the first try went 5. It runs on the same branch, so it
  // counts on the failed attempt having left that unchanged, and its own error reaches the caller.
  await offset(moved, distance + margin / 10);
  return { edit: moved, distance: distance + margin / 10 };
}

/** Free-form faces can take minutes to cut, so those are cut where that can be stopped. */
async function splitZoneBySurface(
  edit: BodyEdit,
  zone: TopoDS_Shape,
  surface: TopoDS_Face,
): Promise<readonly TopoDS_Shape[]> {
  const { context } = edit;
  const { oc, isFailure, describeFace, describeShape, fullLibrary } = context;
  const isFreeForm = [describeFace(surface), ...describeShape(zone)].some((face) => face.surface === "other");
  const solids = solidsOf(oc, zone);
  try {
    const split =
      isFreeForm && fullLibrary.isAvailable
        ? await splitWithTimeLimit(context, solids, [surface], await edit.limitOfSplit())
        : splitWithHistory(oc, zone, [surface]);
    if (split) return solidsOf(oc, split.shape).filter((solid) => holdsVolume(quickVolumeOf(oc, solid)));
  } catch (error) {
    // What isFailure recognises is passed on; any other error ends in the message below, as does a
    // split without a result.
    if (isFailure(error)) throw error;
  }
  throw new FeatureError("Replace Face failed: the replacing surface could not cut the face’s zone");
}
