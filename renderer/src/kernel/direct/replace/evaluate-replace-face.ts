/*
 * Evaluates the Replace Face feature: it resolves the faces and the target, then puts the faces
 * onto the target's surface one after another within one body edit. `replaceFace` chooses among
 * three ways: offsetting and turning the face onto a plane, rebuilding a zone in which the
 * neighbours are extended, or adding and cutting prisms along the normal. Planes try the first
 * way, whether or not the neighbours are to follow; prisms are the last resort and need a plane or
 * cylinder as target. Faces are handed on by key, as their indices hold only until the body
 * changes.
 */
import { toDegrees } from "#foundation/basics/math/angles.ts";
import { vecCross, vecDot, vecNormalize, vecScale } from "#foundation/basics/math/vec3.ts";
import { FACE_TURN_LIMIT } from "#foundation/model/feature-kinds/direct-edit/move-face.ts";
import type { ReplaceFaceFeature } from "#foundation/model/feature-kinds/direct-edit/replace-face.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import type { TopoDS_Face } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { editBody, type BodyEdit } from "../body-edit.ts";
import { resolveFacesOfOneBody } from "../faces-of-one-body.ts";
import { putFilletsBack } from "../fillets/put-back.ts";
import { takeFilletsOff } from "../fillets/take-off.ts";
import { isMove } from "../move-limits.ts";
import { turnPlanarFace } from "../move/turn.ts";
import { offsetSharpFaces } from "../offset/offset-sharp-faces.ts";
import { hasSquareNeighbours } from "../offset/square-neighbours.ts";
import { piecesOfRoundFace } from "../round/round-wall.ts";
import { extendedSurfaceFace } from "../zone/extended-surface.ts";
import { replaceFaceByZone } from "../zone/replace-by-zone.ts";

import { distanceToTarget, type TargetSurface } from "./distance-to-target.ts";
import { extendOrTrimToSurface } from "./prisms.ts";

const LOST = "Replace Face failed: a face to replace could not be found again";

interface Replacement {
  /** Null for anything but a plane or a cylinder. */
  readonly surface: TargetSurface | null;
  /**
   * Made on first use and then shared by all faces, since only the way by zone needs it.
   */
  readonly extended: () => TopoDS_Face;
  readonly flip: boolean;
  readonly follow: boolean;
}

export async function evaluateReplaceFace(
  { id, faces, target: targetRef, flip = false, follow = false }: ReplaceFaceFeature,
  state: EvaluationState,
  context: KernelContext,
): Promise<void> {
  const { fail, diagonalOf } = context;
  const { body, resolved } = resolveFacesOfOneBody(context, state, faces);
  const { body: targetBody, resolved: targets } = resolveFacesOfOneBody(context, state, [targetRef]);
  const [target] = targets;
  // An index means something only within its own body, so both the body and the index have to
  // match.
  if (targetBody === body && resolved.some(({ index }) => index === target.index)) {
    fail("The replacing face cannot be one of the faces to replace");
  }
  const surface = target.geom.id.type === "other" ? null : target.geom.id;
  // Without `follow` only prisms or a turn can be used, and these can't end at a ball or a
  // free-form surface.
  if (!follow && !surface) fail(`The replacing face must be planar or cylindrical (it is ${target.geom.surface})`);
  const reach = diagonalOf(body.shape) + diagonalOf(targetBody.shape) + 10;
  let whole: TopoDS_Face | undefined;
  const extended = () => (whole ??= extendedSurfaceFace(context, target.face, reach));

  await editBody({ context, state, featureId: id, label: "Replace Face" }, body, async (edit) => {
    const curved = resolved.find(({ geom }) => !geom.normal);
    if (!follow && curved) edit.fail("Only planar faces can be replaced", curved.geom);
    // The halves of a hole go together.
    const keys = resolved.map(({ index }) => edit.keyAt(Math.min(...piecesOfRoundFace(edit, index))));
    for (const [position, key] of keys.entries()) {
      // Two halves of a hole give the same key and are replaced once. Positions still count the
      // whole list, so for both halves and then a top face the top has position 2.
      if (keys.indexOf(key) < position) continue;
      // oxlint-disable-next-line no-await-in-loop -- each face is replaced on the shape that the one before left
      await replaceFace(edit, key, position, { surface, extended, flip, follow });
    }
  });
}

async function replaceFace(edit: BodyEdit, key: string, position: number, replacement: Replacement): Promise<void> {
  const { surface, extended, flip, follow } = replacement;
  const { index, geom } = edit.find(key, LOST);
  const options = { position, flip };
  // Curved faces and targets other than planes and cylinders get here only with `follow`; the
  // others have failed before.
  if (!geom.normal || !surface) return replaceFaceByZone(edit, key, extended(), options);
  if (surface.type === "plane" && (await offsetAndTurnOntoPlane(edit, key, surface))) return;
  // Where all neighbours are square to the face, extending them gives the same walls as a prism,
  // so the zone can be skipped.
  if (follow && !hasSquareNeighbours(edit, [index])) {
    // The zone is tried on a branch, so that a failure leaves this edit as it was for the prisms
    // below.
    const byZone = edit.branch();
    try {
      await replaceFaceByZone(byZone, key, extended(), options);
      return edit.take(byZone.body);
    } catch (error) {
      // Some errors must stop the evaluation rather than lead to the next way, so they are passed
      // on.
      if (endsAttempts(edit.context.oc, error)) throw error;
    }
    edit.context.warn(
      "The neighbours could not be extended to the replacing face: its side walls run along the face normal",
    );
  }
  extendOrTrimToSurface(edit, index, surface, options);
}

/** False, with the body as it was, when the plane is too steep for this or the neighbours don't follow. */
async function offsetAndTurnOntoPlane(
  edit: BodyEdit,
  key: string,
  plane: TargetSurface & { readonly type: "plane" },
): Promise<boolean> {
  const { index, geom } = edit.find(key, LOST);
  const { normal, centroid } = geom;
  if (!normal) return false;
  // This throws for a plane that is perpendicular to the face, which ends the replacement instead
  // of falling through to the other ways.
  const { distance } = distanceToTarget(centroid, normal, plane, false);
  // The target may look either way, so its normal is first turned to the side of the face's own. A
  // face looking along (0, 0, 1) and a target normal of (0, 0.6, -0.8) give (0, -0.6, 0.8), a
  // hinge of length 0.6 and a cosine of 0.8: an angle of about 36.9 degrees.
  const wanted = vecScale(plane.normal, Math.sign(vecDot(normal, plane.normal)));
  const hinge = vecCross(normal, wanted);
  const angle = toDegrees(Math.atan2(Math.hypot(...hinge), vecDot(normal, wanted)));
  if (angle > FACE_TURN_LIMIT) return false;
  // The face lies in the plane already, so it counts as replaced and the body stays untouched.
  if (!isMove(distance) && angle < 1e-6) return true;
  return edit.attempt(async (trial) => {
    // Fillets come off before the face moves and go back at the end, because the offset between
    // works on sharp faces.
    const fillets = await takeFilletsOff(trial, [index]);
    if (isMove(distance)) await offsetSharpFaces(trial, [key], distance);
    const rotation = { point: centroid, axis: vecNormalize(hinge), angle };
    // Parallel normals leave the hinge without a direction, so there must be no turn then. The
    // face is looked up again because the offset may have changed its index.
    if (angle >= 1e-6) turnPlanarFace(trial, trial.find(key).index, rotation, vecScale(normal, distance));
    putFilletsBack(trial, fillets);
    return true;
  });
}
