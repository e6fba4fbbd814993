/*
 * Puts a planar face onto a plane or cylinder without changing the direction of its walls. The
 * face is drawn into one prism outwards and one inwards, and `materialOf` splits each at the
 * target surface. What the outer prism has on the body's side is joined, and what the inner one
 * has beyond the surface is cut away. All pieces are made from the face as it was, before the
 * first combine changes the body.
 */
import { vecAcross, vecAdd, vecDot, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import { holdsVolume } from "#kernel/measures/solid-validity.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";
import { flipFaceRecord } from "#kernel/naming/move-face-records.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { halfSpaceBlock } from "#kernel/operations/solids/half-space-block.ts";
import { prismOf, rodOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import type { FaceGeometry, FaceIdentity } from "#kernel/topology/face-record.ts";

import type { BodyEdit } from "../body-edit.ts";
import { isMove } from "../move-limits.ts";
import { nameOfPieces } from "../name-of-pieces.ts";
import { DOES_NOT_REACH, type ZoneOptions } from "../zone/replace-by-zone.ts";

import { distanceToTarget, type TargetDistance, type TargetSurface } from "./distance-to-target.ts";

/** Draws a planar face out along its normal up to the surface, and cuts it back where it stands beyond. */
export function extendOrTrimToSurface(
  edit: BodyEdit,
  index: number,
  target: TargetSurface,
  { position = 0, flip = false }: ZoneOptions,
): void {
  const { context, featureId } = edit;
  const { oc, describeShape, volumeOf } = context;
  const { face, geom } = edit.faceAt(index);
  const normal = geom.normal ?? edit.fail("Only planar faces can be replaced", geom);
  const name = nameOfPieces(edit, [index]);
  const crossing = distanceToTarget(geom.centroid, normal, target, flip);
  // Long enough to pass both the crossing and the far side of the body, whichever way the prism
  // goes.
  const size = edit.diagonal + Math.abs(crossing.distance) + 10;

  failingAs(context, "Replace Face", () => {
    // For a plane 5 above the face, the outer prism keeps its first 5 and the inner one, wholly on
    // the body's side, leaves nothing to trim. For one 4 below, the outer prism keeps nothing and
    // the inner one yields a piece 4 deep. A cylinder that crosses the face can give pieces of
    // both sorts.
    const piecesOn = (side: 1 | -1): readonly TopoDS_Shape[] => {
      const prism = prismOf(oc, face, vecScale(normal, side * size));
      const below = materialOf(context, prism, geom.centroid, normal, target, crossing);
      const wanted = side > 0 ? below : booleanWithHistory(oc, "cut", prism, below).shape;
      // A curved surface can split a prism into several solids; those that don't begin in the
      // plane of the face don't belong to the change.
      return solidsOf(oc, wanted).filter(
        (solid) => holdsVolume(volumeOf(solid)) && describeShape(solid).some((own) => liesOn(own, geom.id)),
      );
    };
    const [added, trimmed] = [piecesOn(1), piecesOn(-1)];
    // Having no pieces is an error only if the face was to move; a face that is in place already
    // has nothing to add or trim.
    if (added.length + trimmed.length === 0 && isMove(crossing.distance)) edit.fail(DOES_NOT_REACH, geom);
    // oxlint-disable-next-line unicorn/consistent-function-scoping -- it reads the position of this face
    const named = (role: string, piece: TopoDS_Shape, number: number) => {
      let count = 0;
      // Faces on the target carry on the name of the replaced face, so references to it still
      // hold. The rest get keys from the role, position, piece and a count, which keeps them
      // distinct.
      return nameNewShapeBy(context, piece, (own) =>
        liesOn(own, target) ? name : { key: `${featureId}:${role}:${position}:${number}:${count++}`, aliases: [] },
      );
    };
    for (const [number, piece] of added.entries()) edit.combine(named("add", piece, number), "join");
    for (const [number, piece] of trimmed.entries()) {
      // A piece smaller than the body can't remove all of it, so the costly trial cut runs only
      // for larger ones. A plate 10 thick that is trimmed to a plane 5 below its underside gives a
      // piece 15 deep, and nothing is left.
      const rest = volumeOf(piece) < volumeOf(edit.body.shape) || leavesSomething(edit, piece);
      if (!rest) edit.fail("Replace Face would remove the whole body");
      edit.combine(named("trim", piece, number), "cut");
    }
  });
}

const leavesSomething = ({ context: { oc, volumeOf }, body }: BodyEdit, tool: TopoDS_Shape): boolean =>
  holdsVolume(volumeOf(booleanWithHistory(oc, "cut", body.shape, tool).shape));

/** The part of the prism that lies on the body's side of the surface. */
function materialOf(
  context: KernelContext,
  prism: TopoDS_Shape,
  centroid: Vec3,
  normal: Vec3,
  target: TargetSurface,
  { isMaterialInside, middle }: TargetDistance,
): TopoDS_Shape {
  const { oc, diagonalOf } = context;
  // For a plane this is the crossing itself; for a cylinder it is the point of the normal's line
  // half way between both crossings.
  const point = vecAdd(centroid, vecScale(normal, middle));
  // The sign makes the direction point against the face normal, whichever way the given plane
  // looks.
  const before = (plane: Vec3) =>
    halfSpaceBlock(context, prism, point, vecScale(plane, -Math.sign(vecDot(plane, normal))));
  if (target.type === "plane") return booleanWithHistory(oc, "common", prism, before(target.normal)).shape;

  // A cylinder's near half hollows the material, and its far half bulges out of it.
  const { axis, radius } = target;
  const length = 4 * diagonalOf(prism);
  // The rod starts half its length before the point, so that it extends equally far to both sides
  // of it along the axis.
  const foot = vecAdd(target.point, vecScale(axis, vecDot(vecSub(point, target.point), axis) - length / 2));
  // Only the part of the normal square to the axis counts, so the block ends in a plane that holds
  // the axis and parts the near half of the cylinder from the far one.
  const across = vecNormalize(vecAcross(normal, axis));
  const half = halfSpaceBlock(context, prism, foot, vecScale(across, -1));
  // With the axis 30 above the face and a radius of 25, the block reaches up to 30. Cutting the
  // rod from it leaves 5 below the axis, and fusing the rod with it reaches 55.
  const side = booleanWithHistory(oc, isMaterialInside ? "fuse" : "cut", half, rodOf(oc, foot, axis, radius, length));
  return booleanWithHistory(oc, "common", prism, side.shape).shape;
}

/** Whichever way the face looks. */
const liesOn = (face: FaceGeometry, surface: FaceIdentity): boolean =>
  [face, flipFaceRecord({ ...face, key: "", aliases: [] })].some(({ id }) => sameFaceIdentity(id, surface, 1e-5));
