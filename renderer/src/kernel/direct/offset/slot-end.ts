import { vecCross, vecDot, vecMean, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { cornersOf } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { FaceName, FaceRecord } from "#kernel/topology/face-record.ts";

import { areParallel, awayFrom, positionAlong } from "../axis-line.ts";
import type { BodyEdit } from "../body-edit.ts";
import { smoothNeighbours } from "../fillets/smooth-neighbours.ts";
import { nameOfPieces } from "../name-of-pieces.ts";
import { piecesOfRoundFace } from "../round/round-wall.ts";

/** The half cylinder in which a slot, or a bar of that shape, ends between its two flat sides. */
export interface SlotEnd {
  readonly name: FaceName;
  readonly axis: AxisLine;
  readonly radius: number;
  readonly convex: boolean;
  /** From the axis to the middle of the face. */
  readonly out: Vec3;
  /** From the axis to the border with one of the sides. */
  readonly across: Vec3;
  /** The flat faces into which it passes. */
  readonly sides: readonly number[];
  /** These, and the faces beyond its other edges. */
  readonly beside: readonly FaceRecord[];
  /** How long the shorter side is. */
  readonly length: number;
  /** Along the axis; null where the faces at its ends aren't square to it. */
  readonly span: readonly [from: number, to: number] | null;
  /** Fillets run along it, which come off before it moves. */
  readonly isRounded: boolean;
}

export function slotEndAt(edit: BodyEdit, index: number): SlotEnd | null {
  const { id } = edit.faceAt(index).geom;
  if (id.type !== "cylinder") return null;
  const pieces = piecesOfRoundFace(edit, index);
  const isOther = (face: number): boolean => !pieces.includes(face);
  const smooth = [...new Set(pieces.flatMap((piece) => smoothNeighbours(edit, piece)))].filter(isOther);
  const sides = smooth.filter((face) => edit.faceAt(face).geom.normal);
  const [across, opposite, third] = sides.map((side) => edit.faceAt(side).geom.normal);
  if (!across || !opposite || third || vecDot(across, opposite) > 1e-6 - 1) return null;

  const cornersAt = (face: number) => cornersOf(edit.context.oc, edit.faceAt(face).face);
  const axis = { point: id.point, dir: id.axis };
  const middle = vecMean(
    pieces.map((piece) => awayFrom(axis, faceMidNormal(edit.context.oc, edit.faceAt(piece).face).point)),
  );
  const along = vecNormalize(vecCross(axis.dir, across));
  const out = vecDot(along, middle) < 0 ? vecScale(along, -1) : along;
  const ends = pieces.flatMap(cornersAt).map((corner) => positionAlong(axis, corner));
  const beyond = pieces.flatMap((piece) => adjacentFaceIndices(edit.topology, piece)).filter(isOther);
  const isSquare = beyond.every((face) => {
    const { normal } = edit.faceAt(face).geom;
    return sides.includes(face) || (normal !== null && areParallel(normal, axis.dir, 1e-7));
  });
  const lengths = sides.map((side) =>
    Math.max(...cornersAt(side).map((corner) => -vecDot(out, vecSub(corner, axis.point)))),
  );
  return {
    name: nameOfPieces(edit, pieces),
    axis,
    radius: id.radius,
    convex: id.convex,
    out,
    across,
    sides,
    beside: beyond.map((face) => edit.faceAt(face).geom),
    length: Math.min(...lengths),
    span: isSquare ? [Math.min(...ends), Math.max(...ends)] : null,
    isRounded: smooth.length > sides.length,
  };
}
