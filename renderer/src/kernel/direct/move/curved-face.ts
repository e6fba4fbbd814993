/*
 * Moves one curved face by a rigid placement, in the first way that fits. A slot end shifted
 * straight along its direction is offset. A fillet between two planes comes off, the planes tilt
 * to hold the moved edge, and the fillets go back. Otherwise the face's own surface is moved,
 * extended and put in its place by zone.
 */
import { toDegrees } from "#foundation/basics/math/angles.ts";
import { vecDot, vecLength } from "#foundation/basics/math/vec3.ts";
import { transformDirectionBy, transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import { FACE_TURN_LIMIT } from "#foundation/model/feature-kinds/direct-edit/move-face.ts";
import { transformation } from "#kernel/library/transformation.ts";

import type { BodyEdit } from "../body-edit.ts";
import { edgeUnder } from "../fillets/edge-under.ts";
import { putFilletsBack } from "../fillets/put-back.ts";
import { isFilletBetweenPlanes } from "../fillets/sides-and-fillets.ts";
import { takeFilletsOff, type RemovedFillets } from "../fillets/take-off.ts";
import { isIdentityPlacement } from "../move-limits.ts";
import { offsetFaces } from "../offset/offset-faces.ts";
import { slotEndAt } from "../offset/slot-end.ts";
import { roundWallAt, type RoundWall } from "../round/round-wall.ts";
import { extendedSurfaceFace } from "../zone/extended-surface.ts";
import { replaceFaceByZone } from "../zone/replace-by-zone.ts";

import { applyTilts, tiltToContainLine } from "./tilts.ts";
import { TURN_TOO_LARGE } from "./turn.ts";

/** A fillet moves with the edge that it rounds; any other face goes onto its own surface as the placement moves that. */
export async function moveCurvedFace(edit: BodyEdit, key: string, placement: RigidTransform): Promise<void> {
  if (isIdentityPlacement(placement)) return;
  const { context } = edit;
  const { face, geom, index } = edit.find(key);
  const { m } = placement;
  // The trace of a rotation is 1 + 2 cos. Rounding can push the cosine past 1, where acos gives
  // NaN, and NaN would slip through the limit below.
  const turn = Math.acos(Math.max(-1, Math.min(1, (m[0] + m[4] + m[8] - 1) / 2)));
  if (toDegrees(turn) > FACE_TURN_LIMIT + 1e-9) edit.fail(TURN_TOO_LARGE, geom);

  const end = slotEndAt(edit, index);
  const way = end ? vecDot(placement.t, end.out) : 0;
  // The shift must run along the end's direction: of a shift 5 long with a way of 4, part goes
  // sideways, and an offset can't do that.
  if (end && (end.span || end.isRounded) && turn === 0 && Math.abs(way) > vecLength(placement.t) - 1e-6) {
    return offsetFaces(edit, [key], end.convex ? way : -way);
  }
  // A null leaves the body as it was, so the face and index found above still hold further down.
  const fillets = isFilletBetweenPlanes(edit, index) ? await takeFilletsOff(edit, [index]) : null;
  if (fillets) return moveFilletEdge(edit, key, fillets, placement);
  const { oc } = context;
  const moved = oc.TopoDS.Face(
    new oc.BRepBuilderAPI_Transform(face, transformation(oc, placement), true, false).Shape(),
  );
  const surface = extendedSurfaceFace(context, moved, edit.diagonal + 10);
  if (geom.surface !== "cylinder" && geom.surface !== "cone") return replaceFaceByZone(edit, key, surface);
  const bySurface = async (trial: BodyEdit): Promise<boolean> => {
    await replaceFaceByZone(trial, key, surface);
    return true;
  };
  // Cylinders and cones are tried on a trial, so that a failure can be told in terms of the round
  // feature.
  if (await edit.attempt(bySurface)) return;
  edit.fail(whyItStays(roundWallAt(edit, index)), geom);
}

function whyItStays(wall: RoundWall | null): string {
  if (!wall) return "Only a full round face (all the way round) moves this way";
  return wall.rims.every(({ isCircle }) => isCircle)
    ? "This round feature is not one chain of round faces; move its faces one by one"
    : "Only a full round face with circular ends (a hole, a boss) moves this way";
}

function moveFilletEdge(edit: BodyEdit, key: string, removed: RemovedFillets, placement: RigidTransform): void {
  const { edgeGeoms, edgeFaces } = edit.topology;
  const fillet = removed.fillets.find(({ name }) => name.key === key);
  // With no edge found, -1 matches no entry and leads to the message below.
  const edge = (fillet && edgeUnder(edit, fillet)) ?? -1;
  const { midpoint: point, direction: dir } = edgeGeoms[edge] ?? {};
  if (!point || !dir) edit.fail("Move Face failed: the edge under the fillet could not be found");
  const moved = { point: transformPointBy(placement, point), dir: transformDirectionBy(placement, dir) };
  // All tilts are worked out before any is applied, while the planes still meet in the old edge.
  const tilts = (edgeFaces[edge] ?? []).map((side) => tiltToContainLine(edit, side, { point, dir }, moved));
  applyTilts(edit, tilts);
  putFilletsBack(edit, removed);
}
