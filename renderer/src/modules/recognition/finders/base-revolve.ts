/*
 * Tries to explain all free faces as one solid of revolution about the axis of the largest round
 * face. flatPiece and roundPiece reduce each face to a line or arc in a half plane whose points
 * are [radius, height], and halfSection chains these into a single closed loop. Corner blends are
 * then taken out of the loop, and after them the grooves, each becoming a feature of its own. One
 * face that doesn't fit makes the whole attempt fail.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { cross2, dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAcross, vecLength, vecNormalize, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { groupAlike, type Group } from "#foundation/basics/values/group-alike.ts";

import { heightAlong, isParallel, perpendicularBasis, pointAtHeight, sameAxis, type Axis } from "../geometry/axes.ts";
import { groupByKey, onlyOf } from "../geometry/groups.ts";
import { largestBy, rangeOf } from "../geometry/numbers.ts";
import {
  circleOnAxis,
  freeFaces,
  goAllTheWayRound,
  indicesOf,
  type Face,
  type FaceOn,
  type FaceSet,
  type RecognitionIndex,
} from "../geometry/recognition-index.ts";
import { removeCornerBlends, type CornerBlend } from "../section/corner-blends.ts";
import { chainLoops, mergeCollinear } from "../section/loops.ts";
import { orientCounterClockwise, type Loop, type Segment2D } from "../section/segment.ts";

import { profileBlendFeatures } from "./blend-features.ts";
import { removeGrooves } from "./grooves.ts";
import { measured, type FoundBase, type SharpEdge } from "./recognized-feature.ts";

type Round = FaceOn<"cylinder" | "cone" | "sphere" | "torus">;

/**
 * Tells round faces from the others by their axis field, so a new surface type with an axis would
 * also pass.
 */
const isRound = (face: Face): face is Round => "axis" in face;

function flatPiece(index: RecognitionIndex, face: FaceOn<"plane">, axis: Axis, claimed: FaceSet): Segment2D | null {
  // Edges shared with claimed faces are left out, so a drilled hole doesn't spoil the flat it
  // opens into. An edge with no face beyond it looks up -1, which is no face index, and stays.
  const rims = index.edgesOf(face).filter((edge) => !claimed.has(index.otherFace(edge, face)?.index ?? -1));
  if (!isParallel(face.normal, axis.dir) || !rims.every((edge) => circleOnAxis(edge, axis, index.looseTol)))
    return null;
  const radii = rims.map(({ circle }) => circle.radius);
  // Rounding makes the arcs of a split circle count as one radius despite noise.
  const count = new Set(radii.map((radius) => roundTo(radius, 6))).size;
  if (count !== 1 && count !== 2) return null;
  const [[inner, outer], height] = [rangeOf(radii), heightAlong(face.point, axis)];
  // One radius means a full disc that starts on the axis: radius 10 at height 5 runs from [0, 5]
  // to [10, 5]. Radii of 4 and 10 give a ring from [4, 5] to [10, 5].
  return { kind: "line", a: [count === 1 ? 0 : inner, height], b: [outer, height], faces: [face.index] };
}

function roundPiece(index: RecognitionIndex, face: Round, axis: Axis): Segment2D | null {
  const { looseTol } = index;
  if (!sameAxis(axis, face.axis, looseTol)) return null;
  // Other edges, such as seams along the surface, say nothing about where the trace ends and are
  // dropped.
  const rims = index
    .edgesOf(face)
    .filter((edge) => circleOnAxis(edge, axis, looseTol))
    .map(({ circle }): Vec2 => [circle.radius, heightAlong(circle.center, axis)]);
  const [a, second, third] = groupAlike(rims, (p, q) => dist2(p, q) <= looseTol).map(([point]) => point);
  // A trace has two ends at most; with no rim at all, nothing fixes where it starts.
  if (!a || third) return null;
  const faces = [face.index];
  // A cylinder or cone needs a rim at both ends.
  if (face.surface === "cylinder" || face.surface === "cone")
    return second ? { kind: "line", a, b: second, faces } : null;

  const level = heightAlong(face.center, axis);
  const isBall = face.surface === "sphere";
  // A ball cut by a single circle ends at a pole, and the centroid tells which. With the center at
  // 0, radius 5 and the rim at height 3, a centroid at 4 gives the pole at 5, and one below the
  // rim gives -5.
  const pole: Vec2 = [0, level + (heightAlong(face.centroid, axis) > a[1] ? face.radius : -face.radius)];
  const b = second ?? (isBall ? pole : undefined);
  // A ball's arc is centered on the axis, a torus's at its larger radius, with the smaller one as
  // the arc's own.
  const c: Vec2 = [isBall ? 0 : face.radius, level];
  const r = isBall ? face.radius : face.minorRadius;
  return b ? { kind: "arc", a, b, c, r, ccw: cross2(sub2(a, c), sub2(b, c)) > 0, faces } : null;
}

/**
 * Gathers the parts of a split surface, so they can be tested together for going all the way
 * round. The rounding absorbs small differences between the parts.
 */
function surfaceKey(face: Round): string {
  if (face.surface === "cone") return `cone ${roundTo(face.halfAngle, 6)} ${roundTo(face.radius, 5)}`;
  return `${face.surface} ${roundTo(face.radius, 5)} ${face.surface === "torus" ? roundTo(face.minorRadius, 5) : ""}`;
}

/**
 * Keeps the first trace but the faces of all, so that none of the split parts is lost from the
 * result.
 */
const asOnePiece = (twins: Group<Segment2D>): Segment2D => ({
  ...twins[0],
  faces: twins.flatMap(({ faces }) => faces),
});

function halfSection(index: RecognitionIndex, free: readonly Face[], axis: Axis, claimed: FaceSet): Loop | undefined {
  const meet = (p: Vec2, q: Vec2): boolean => dist2(p, q) <= index.looseTol;
  const traces: Segment2D[] = [];
  for (const face of free) {
    const trace =
      face.surface === "plane" ? flatPiece(index, face, axis, claimed) : isRound(face) && roundPiece(index, face, axis);
    // Covers faces that are neither flat nor round as well, for which trace is false.
    if (!trace) return undefined;
    traces.push(trace);
  }
  // A half cylinder leaves the same trace as a whole one, so without this test a body turned only
  // part of the way would pass as a full revolve.
  if (!groupByKey(free.filter(isRound), surfaceKey).every(goAllTheWayRound)) return undefined;
  // Faces that are split around the axis leave one trace.
  const pieces = groupAlike(
    traces,
    (p, q) => p.kind === q.kind && ((meet(p.a, q.a) && meet(p.b, q.b)) || (meet(p.a, q.b) && meet(p.b, q.a))),
  ).map(asOnePiece);
  const onAxis = pieces.flatMap(({ a, b }) => [a, b]).filter(([r]) => r <= index.looseTol);
  // A point on the axis used by two pieces is already joined; one used once is an open end. A
  // plain shaft has two, where its end discs reach the axis.
  const [a, b, third] = groupAlike(onAxis, meet).flatMap((uses) => (uses.length === 1 ? uses : []));
  // One open end, or more than two, can't be closed by a single line.
  if (third || (a && !b)) return undefined;
  // The axis closes the section but is no surface of the body, hence the empty face list. A ring
  // that stays clear of the axis needs no such line.
  if (a && b) pieces.push({ kind: "line", a, b, faces: [] });
  return onlyOf(chainLoops(pieces, index.looseTol) ?? []);
}

function circularEdge(axis: Axis, { corner: [radius, height], inDir, outDir }: CornerBlend): SharpEdge {
  // A direction that is more radial than axial belongs to a flat: [1, 0] gives minus the axis
  // direction, which is outwards on a counterclockwise loop. For the others one fixed direction
  // across the axis stands in for the normal, since it differs at each point of the circle.
  const normalBeside = ([r, h]: Vec2) =>
    Math.abs(r) > Math.abs(h) ? vecScale(axis.dir, -Math.sign(r)) : perpendicularBasis(axis.dir).u;
  const center = pointAtHeight(axis, height);
  return { kind: "circle", center, axis: axis.dir, radius, first: normalBeside(inDir), second: normalBeside(outDir) };
}

/** Explains all free faces as one section, turned about the axis of the largest round one. */
export function findBaseRevolve(index: RecognitionIndex, claimed: FaceSet): FoundBase | null {
  const { looseTol } = index;
  const free = freeFaces(index, claimed);
  const largest = largestBy(free.filter(isRound), ({ area }) => area);
  const section = largest && halfSection(index, free, largest.axis, claimed);
  if (!largest || !section) return null;
  const { axis } = largest;
  // Marks the closing line along the axis, which is no wall whose corners could be blended.
  const liesOnAxis = ({ kind, a, b }: Segment2D): boolean => kind === "line" && Math.max(a[0], b[0]) <= looseTol;
  // The loop is turned counterclockwise before corners are read, because circularEdge takes the
  // side of the material from the direction of travel.
  const sharp = removeCornerBlends(orientCounterClockwise(mergeCollinear(section, looseTol)), looseTol, liesOnAxis);
  const { loop, grooves } = removeGrooves(sharp.loop, looseTol);
  const extras = [...profileBlendFeatures(sharp.blends, (corner) => circularEdge(axis, corner)), ...grooves];
  // Faces that went to blends or grooves, which the base must not list as well.
  const taken = new Set(extras.flatMap(({ faces }) => faces));

  const outwards = vecAcross(vecSub(largest.centroid, axis.origin), axis.dir);
  // The centroid of a face that goes all the way round lies on the axis, but for noise.
  const radial = vecLength(outwards) < looseTol ? perpendicularBasis(axis.dir).u : vecNormalize(outwards);
  // The loop is closed, so the start points of its segments cover all corners.
  const diameter = 2 * rangeOf(loop.map(({ a }) => a[0]))[1];
  const [low, high] = rangeOf(loop.map(({ a }) => a[1]));
  const faces = indicesOf(free);
  return {
    base: {
      kind: "revolve",
      label: `Base revolve Ø${formatMm(diameter)} × ${formatMm(high - low)}`,
      faces: faces.filter((face) => !taken.has(face)),
      params: [
        measured("Largest diameter", diameter),
        measured("Length", high - low),
        measured("Angle", 360, "deg"),
        { name: "Section segments", value: loop.length },
      ],
      rebuild: true,
      handle: false,
      data: { kind: "revolve", ...axis, loop, radial },
    },
    extras,
    faces,
  };
}
