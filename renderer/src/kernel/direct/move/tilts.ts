/*
 * Works out how far a planar face must tilt to keep up with an edge that moves, and applies such
 * tilts to the body. tiltToFollowEdge and tiltToContainLine change nothing themselves: they return
 * an item with the face, a pull direction in it, a point that stays put and an angle, or null if
 * no tilt is needed. applyTilts drafts all items in one go and then checks the result. An item
 * holds a face index, so it must be applied to the same shape it was computed on.
 */
import { toDegrees } from "#foundation/basics/math/angles.ts";
import {
  vecAcross,
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { FACE_TURN_LIMIT } from "#foundation/model/feature-kinds/direct-edit/move-face.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { isTorn } from "#kernel/library/geometry/is-torn.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";

import type { BodyEdit } from "../body-edit.ts";
import { runsThroughOthers } from "../crossing-faces.ts";
import { draftFaces, type DraftItem, type DraftMessages } from "../draft/draft-faces.ts";
import { withWiderCorners } from "../draft/wider-corners.ts";
import { Misfit } from "../misfit.ts";
import { isMove } from "../move-limits.ts";

const MOVE_DRAFT_MESSAGES: DraftMessages = {
  add: "The neighbouring face cannot be tilted to follow this move (OCCT draft refused it); try a smaller move",
  build: "The tilted faces do not meet their neighbours any more; try a smaller move, or move a face instead",
  empty: "The move turns the body inside out; try a smaller move",
  prefix: "Move failed",
};

/** What must be left of a face between its far side and the moved edge, in millimetres. */
const NARROWEST = 0.001;
const SMALLEST_ANGLE = 1e-9;
/** Between faces that meet, in millimetres. */
const WIDEST_GAP = 0.01;

export function applyTilts(edit: BodyEdit, tilts: readonly (DraftItem | null)[]): void {
  const items = tilts.filter((item) => item !== null);
  if (items.length === 0) return;
  // The draft makes a new shape in which the indices no longer hold; the keys find the tilted
  // faces again for the last check.
  const keys = items.map(({ index }) => edit.keyAt(index));
  const nudged = edit.nudge === 0 ? items : items.map((item) => turnedAside(edit, item));
  const { oc, isSolidValid } = edit.context;
  const before = edit.body.shape;
  const { shape, faces } = draftFaces(edit.context, edit.body, nudged, MOVE_DRAFT_MESSAGES);
  edit.take({ shape: withWiderCorners(edit.context, shape), faces });
  const after = edit.body.shape;
  const tilted = keys.map((key) => edit.find(key).index);
  // A draft can succeed and still give a bad body, so the result is tested for validity, for gaps
  // against the shape before, and for tilted faces that run through others.
  if (!isSolidValid(after) || isTorn(oc, after, [before], WIDEST_GAP) || runsThroughOthers(edit, tilted)) {
    throw new Misfit("The move gives an invalid body (faces would cross); try a smaller move");
  }
}

/**
 * Swings the pull slightly within the plane of the face, by about the nudge in radians, so the
 * face tilts about a hinge that is a little askew. The fixed point and the angle stay.
 */
function turnedAside(edit: BodyEdit, item: DraftItem): DraftItem {
  const { normal } = edit.faceAt(item.index).geom;
  if (!normal) return item;
  const hinge = vecCross(normal, item.pull);
  return { ...item, pull: vecNormalize(vecAdd(item.pull, vecScale(hinge, edit.nudge))) };
}

/** Tilts a planar face about its far side, so that it passes through its edge when that is displaced. */
export function tiltToFollowEdge(
  edit: BodyEdit,
  index: number,
  edge: AxisLine,
  displacement: Vec3,
  label: string,
): DraftItem | null {
  const { geom } = edit.faceAt(index);
  const normal =
    geom.normal ?? edit.fail(`${label} must be planar to tilt with the move (it is ${geom.surface})`, geom);
  const { pull, pivot, width } = farSide(edit, index, edge.point, vecCross(edge.dir, normal));
  if (width <= 1e-6) edit.fail(`${label} has no far side to tilt about`);
  // Seen from the pivot, the moved edge lies at reach along the face and rise off it. For a wall
  // 10 high whose top edge is pushed out by 3, the reach is 10 and the rise 3, which gives
  // atan(0.3), about 16.7°.
  const [reach, rise] = [width + vecDot(displacement, pull), vecDot(displacement, normal)];
  if (!isMove(rise) && !isMove(reach - width)) return null;
  // This matters without any rise too: an edge that moves within the face needs no tilt, yet must
  // not pass the far side.
  if (reach <= NARROWEST) edit.fail(`The move goes past the far side of ${label.toLowerCase()}; move less`, geom);
  const angle = Math.atan2(rise, reach);
  return Math.abs(angle) < SMALLEST_ANGLE ? null : { index, pull, neutralPoint: pivot, angle: -angle };
}

/** Tilts a planar face as little as it takes to contain the line to which its edge has moved. */
export function tiltToContainLine(edit: BodyEdit, index: number, old: AxisLine, moved: AxisLine): DraftItem | null {
  const { geom } = edit.faceAt(index);
  const normal =
    geom.normal ?? edit.fail(`A face at the edge must be planar to follow it (it is ${geom.surface})`, geom);
  const slope = vecDot(moved.dir, normal);
  // Signed height above the plane of the face, which runs through its centroid.
  const heightOf = (point: Vec3) => vecDot(vecSub(point, geom.centroid), normal);
  let hinge: { readonly pull: Vec3; readonly pivot: Vec3; readonly way: Vec3 };
  // A line parallel to the face can only be reached by turning about the far side. A sloping line
  // pierces the plane at one point, and the face turns about that point instead.
  if (Math.abs(slope) < 1e-9) {
    const { pull, pivot: far, width } = farSide(edit, index, old.point, vecCross(moved.dir, normal));
    if (width <= 1e-6) edit.fail("A face at the edge has no far side to tilt about");
    // Drops the pivot exactly into the plane of the face, so that the hinge lies in it.
    const pivot = vecSub(far, vecScale(normal, heightOf(far)));
    hinge = { pull, pivot, way: vecSub(moved.point, pivot) };
  } else {
    // Going back along the line by height / slope reaches height 0, the point where the line meets
    // the plane.
    const pivot = vecSub(moved.point, vecScale(moved.dir, heightOf(moved.point) / slope));
    const level = vecAcross(moved.dir, normal);
    // A line along the normal has no direction within the face to tilt towards.
    if (vecLength(level) < 1e-12) return edit.fail(TOO_STEEP, geom);
    // Any length gives the same angle, as rise and reach grow together; the size of the body makes
    // the limits below meaningful.
    hinge = { pull: vecNormalize(level), pivot, way: vecScale(moved.dir, Math.max(1, edit.diagonal)) };
  }
  const [reach, rise] = [vecDot(hinge.way, hinge.pull), vecDot(hinge.way, normal)];
  if (!isMove(rise)) return null;
  if (reach <= NARROWEST) edit.fail("The move goes past the far side of a face at the edge; move less", geom);
  const angle = Math.atan2(rise, reach);
  if (toDegrees(Math.abs(angle)) > FACE_TURN_LIMIT) edit.fail(TOO_STEEP, geom);
  return { index, pull: hinge.pull, neutralPoint: hinge.pivot, angle: -angle };
}

const TOO_STEEP = `A face at the edge would turn by more than ${FACE_TURN_LIMIT}°; move less`;

/** The pull runs across the face towards the point of its edge; the pivot lies on the border farthest from there. */
function farSide(edit: BodyEdit, index: number, onEdge: Vec3, across: Vec3) {
  const { geom, topology } = edit.faceAt(index);
  // The sign turns the pull from the centroid towards the edge, whichever way the cross product
  // came out.
  const pull = vecScale(vecNormalize(across), vecDot(vecSub(onEdge, geom.centroid), across) < 0 ? -1 : 1);
  const edges = rawEdges(topology, topology.faceEdges[index] ?? []);
  // Distances are measured from the edge against the pull, so the least is negative or 0. Starting
  // at 0 gives a face without edges a width of 0, which the callers refuse.
  const far = sampleEdges(edit.context.oc, edges).reduce(
    (least, point) => Math.min(least, vecDot(vecSub(point, onEdge), pull)),
    0,
  );
  return { pull, pivot: vecAdd(onEdge, vecScale(pull, far)), width: -far };
}
