/*
 * Moves circular edges so that the round wall beside them stays a cylinder or a cone. At a flat
 * cap the vector is split: the part across the axis changes the radius, and the part along it
 * offsets the cap. A rim between a cone and another round wall can only slide along the axis. Both
 * lean the wall about its far circle, which stays where it is, and a cone that comes out straight
 * is rebuilt by adding or cutting a ring.
 */
import {
  vecAcross,
  vecAdd,
  vecNormalize,
  vecDot,
  vecLength,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { circleOfEdge, type CircleInSpace } from "#kernel/library/geometry/circle-of-edge.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";

import { areParallel, awayFrom, positionAlong } from "../axis-line.ts";
import type { BodyEdit } from "../body-edit.ts";
import { isMove } from "../move-limits.ts";
import { applyTilts } from "../move/tilts.ts";
import { nameOfPieces } from "../name-of-pieces.ts";
import { offsetFaces } from "../offset/offset-faces.ts";
import { piecesOfRoundFace, roundWallAt } from "../round/round-wall.ts";
import { SMALLEST_TILT } from "../tilt-faces.ts";

/** A circular edge between a cylinder or cone and a planar face square to it. */
export interface RoundCapEdge {
  readonly circle: CircleInSpace;
  readonly midpoint: Vec3;
  /**
   * Positions of faces in the current topology; they go stale with the first change, so keep a key
   * to find a face later.
   */
  readonly cap: number;
  readonly capNormal: Vec3;
  readonly side: number;
}

export function roundCapEdge(edit: BodyEdit, edge: number): RoundCapEdge | null {
  const { edges, edgeFaces, edgeGeoms } = edit.topology;
  const [raw, midpoint] = [edges[edge], edgeGeoms[edge]?.midpoint];
  const faces = (edgeFaces[edge] ?? []).map((index) => edit.faceAt(index));
  const circle = raw && circleOfEdge(edit.context.oc, raw);
  // The normal may point either way along the axis, since a cap can close either end.
  const cap = faces.find(({ geom }) => circle && geom.normal && areParallel(geom.normal, circle.axis));
  const side = faces.find(({ geom }) => geom.surface === "cylinder" || geom.surface === "cone");
  if (!circle || !midpoint || !cap?.geom.normal || !side || faces.length !== 2) return null;
  return { circle, midpoint, cap: cap.index, capNormal: cap.geom.normal, side: side.index };
}

/** Along the axis the planar face moves; across it the circle grows or shrinks, and the side becomes a cone. */
export async function moveRoundEdge(edit: BodyEdit, edge: RoundCapEdge, vector: Vec3): Promise<void> {
  const { circle, midpoint, cap, capNormal } = edge;
  const capKey = edit.keyAt(cap);
  const across = vecAcross(vector, capNormal);
  // Only the length across the axis counts, with its sign taken from the side of the midpoint: 3
  // towards the centre makes a radius of 5 into 2, and a move square to that direction still
  // counts as growth.
  const growth = vecLength(across) * (vecDot(across, vecSub(midpoint, circle.centre)) < 0 ? -1 : 1);
  // The lean comes before the offset because it works from the circle measured on the present
  // body; the cap is then found by its key.
  if (isMove(growth)) leanSide(edit, edge, { centre: circle.centre, radius: circle.radius + growth });
  const rise = vecDot(vector, capNormal);
  if (!isMove(rise)) return;
  edit.find(capKey, "Move Edge failed: the planar face could not be found again");
  await offsetFaces(edit, [capKey], rise);
}

/** Moves the rim between a cone and a cylinder or another cone along their axis; false for any other edge or way. */
export function moveRimOfCone(edit: BodyEdit, edge: number, vector: Vec3): boolean {
  const { edges, edgeFaces } = edit.topology;
  const raw = edges[edge];
  const circle = raw && circleOfEdge(edit.context.oc, raw);
  const walls = (edgeFaces[edge] ?? []).flatMap((index) => roundWallAt(edit, index) ?? []);
  // Only cones are leaned: a cylinder at the rim keeps its surface and just gets longer or
  // shorter. Keys are taken because leaning the first cone may renumber the second.
  const cones = walls.flatMap(({ surface, faces: [index = -1] }) => (surface === "cone" ? edit.keyAt(index) : []));
  if (!circle || walls.length !== 2 || cones.length === 0 || isMove(vecLength(vecAcross(vector, circle.axis)))) {
    return false;
  }
  // The radius stays. A countersink from radius 4 at z = 10 to radius 2 at z = 8, moved down by 1,
  // becomes a cone over a height of 3.
  const target = { centre: vecAdd(circle.centre, vector), radius: circle.radius };
  for (const cone of cones) leanSide(edit, { circle, side: edit.find(cone).index }, target);
  return true;
}

/** Turns the side into the cone from its far end to the target, where its near end then is. */
function leanSide(
  edit: BodyEdit,
  { circle, side }: Pick<RoundCapEdge, "circle" | "side">,
  target: Pick<CircleInSpace, "centre" | "radius">,
): void {
  const { oc } = edit.context;
  const { face, geom, topology } = edit.faceAt(side);
  const { radius } = target;
  const axis = { point: circle.centre, dir: circle.axis };
  // Distance along the axis from the edge that moves, whichever way the axis points.
  const heightOf = ({ centre }: CircleInSpace) => Math.abs(positionAlong(axis, centre));
  // A slot across the end gives the face circles in between.
  const far = rawEdges(topology, topology.faceEdges[side] ?? [])
    .flatMap((edge) => circleOfEdge(oc, edge) ?? [])
    .reduce((farthest, other) => (heightOf(other) > heightOf(farthest) + 1e-6 ? other : farthest), circle);
  // With no other circle the search ends at the moving edge itself, at height 0, and there is
  // nothing to hinge on.
  if (!isMove(heightOf(far))) edit.fail("The round face has no far circular end to tilt about");
  if (radius <= 0.001) edit.fail("The move shrinks the round edge to nothing; move less");
  const height = positionAlong({ point: far.centre, dir: axis.dir }, target.centre);
  // Seen from each other, the two ends lie in opposite directions, so the product is negative
  // while the target stays on its own side. At 0 the wall would have no height left.
  if (height * positionAlong(axis, far.centre) >= 0) {
    edit.fail("The move goes past the far side of the round face; move less", geom);
  }
  const { point, normal } = faceMidNormal(oc, face);
  // The normal points away from the axis on a boss and towards it in a hole, which flips the sign
  // of the tilt. A boss of radius 4 and height 6, widened to 5, gets -atan(1/6), about -9.5°.
  const isConvex = vecDot(awayFrom(axis, point), normal) > 0;
  // A cone gets this very angle, whatever it had before.
  const angle = Math.atan2(radius - far.radius, Math.abs(height)) * (isConvex ? -1 : 1);
  if (geom.surface === "cone" && Math.abs(angle) <= SMALLEST_TILT) {
    // The library takes that for no tilt at all.
    const outwards = vecNormalize(awayFrom(axis, point));
    const at = (centre: Vec3, distance: number): Vec3 => vecAdd(centre, vecScale(outwards, distance));
    // A triangle between the present cone and the cylinder with the far radius; turned about the
    // axis it gives exactly the ring by which the two differ.
    const section = polygonFace(oc, [
      at(far.centre, far.radius),
      at(circle.centre, far.radius),
      at(circle.centre, circle.radius),
    ]);
    // The name is read while the cone still exists, and then goes to the cylindrical face of the
    // ring, so that the wall keeps its name.
    const name = nameOfPieces(edit, piecesOfRoundFace(edit, side));
    const ring = nameNewShapeBy(edit.context, turnOf(oc, section, axis.point, axis.dir), ({ surface }) =>
      surface === "cylinder" ? name : { key: `${edit.featureId}:new`, aliases: [] },
    );
    if (!roundWallAt(edit, side))
      edit.fail("Only a whole cone can become a cylinder again; move the edge a little less or more");
    // A boss that widens from 4 to 5 has too much material and is cut, and so is a hole that
    // narrows; a hole that widens, or a boss that narrows, is filled.
    return edit.combine(ring, circle.radius > far.radius === isConvex ? "cut" : "join");
  }
  // The pull runs from the far end to the target, and the neutral point in the far circle keeps
  // that circle at its radius.
  const tilt = { pull: vecScale(axis.dir, Math.sign(height)), neutralPoint: far.centre, angle };
  applyTilts(
    edit,
    piecesOfRoundFace(edit, side).map((index) => Object.assign({ index }, tilt)),
  );
}
