/*
 * Tells from the faces around a face whether it can move along its normal, or a hole along its
 * axis, without its neighbours changing direction. Both questions gather the neighbours of all
 * pieces and put them to `areSquare`, but they aren't opposites: the second one passes over smooth
 * and free-form neighbours.
 */
import { vecDot } from "#foundation/basics/math/vec3.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { FaceIdentity } from "#kernel/topology/face-record.ts";

import { areParallel } from "../axis-line.ts";
import type { BodyEdit } from "../body-edit.ts";
import { smoothNeighbours } from "../fillets/smooth-neighbours.ts";
import { piecesOfRoundFace } from "../round/round-wall.ts";

import { beside, type Pieces } from "./whole-faces.ts";

const SQUARE = 1e-7;

/** Whether all neighbours run along the face's normals. */
export function hasSquareNeighbours(edit: BodyEdit, pieces: Pieces): boolean {
  const { id } = edit.faceAt(pieces[0] ?? -1).geom;
  const neighbours = beside(pieces, (index) => adjacentFaceIndices(edit.topology, index));
  // Without the check of the length, a face with no neighbours would pass, as `every` holds for an
  // empty list.
  return neighbours.length > 0 && neighbours.every((other) => areSquare(id, edit.faceAt(other).geom.id));
}

function areSquare(face: FaceIdentity, other: FaceIdentity): boolean {
  // Planes square to a cylinder have their normals along its axis; a plane's square neighbours are
  // planes at right angles to it and cylinders along its normal.
  if (face.type === "cylinder") return other.type === "plane" && areParallel(face.axis, other.normal, SQUARE);
  if (face.type !== "plane" || other.type === "other") return false;
  return other.type === "plane"
    ? Math.abs(vecDot(face.normal, other.normal)) < SQUARE
    : areParallel(face.normal, other.axis, SQUARE);
}

/** Free-form neighbours don't count: a slab may well carry those on. */
export function hasSlantedNeighbours(edit: BodyEdit, key: string): boolean {
  const pieces = piecesOfRoundFace(edit, edit.find(key).index);
  const { id } = edit.faceAt(pieces[0] ?? -1).geom;
  const smooth = new Set(pieces.flatMap((index) => smoothNeighbours(edit, index)));
  return beside(pieces, (index) => adjacentFaceIndices(edit.topology, index)).some((other) => {
    const { geom } = edit.faceAt(other);
    // The surface kind is tested here, not the type of the identity: a ball has the identity type
    // "other" as well, yet counts as slanted.
    return geom.surface !== "other" && !smooth.has(other) && !areSquare(id, geom.id);
  });
}
