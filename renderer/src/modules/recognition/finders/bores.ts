/*
 * Finds the cylindrical stretches of holes and tests what lies at their ends. findBores joins
 * inward cylinder faces into whole walls, describes both ends as rings and drops a bore that has
 * material inside. boreEnd uses the same kind of ring for a flat or cone, so that a hole can be
 * followed from one stretch to the next by radius and height. Heights count along the given axis,
 * so rings compare only if they were made with the same one.
 */
import { sumOf } from "#foundation/basics/math/sum-of.ts";
import { vecDistance, vecMean, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";

import {
  canonicalAxis,
  distanceToLine,
  heightAlong,
  isNear,
  isParallel,
  leastAlignedIndex,
  pointAtHeight,
  sameAxis,
  type Axis,
} from "../geometry/axes.ts";
import { rangeFinder } from "../geometry/by-position.ts";
import { heightsOnSurface } from "../geometry/heights-on-surface.ts";
import { isSameArea, largestBy, rangeOf } from "../geometry/numbers.ts";
import {
  circleOnAxis,
  connectedFaces,
  edgePoints,
  facesBeyond,
  freeFaces,
  fullCircle,
  goAllTheWayRound,
  rimOf,
  type Edge,
  type Face,
  type FaceOn,
  type FaceSet,
  type RecognitionIndex,
} from "../geometry/recognition-index.ts";

/** A whole circle about an axis, at the height z. */
export interface Ring {
  readonly r: number;
  readonly z: number;
  /**
   * More than one if the circle is split into arcs.
   */
  readonly edges: readonly Edge[];
  /** The mouth of a hole in a round or slanted face instead; its height is where the axis meets that. */
  readonly isUneven?: true;
}

/** One cylindrical stretch of a hole. */
export interface Bore {
  readonly faces: readonly Face[];
  /**
   * Brought into canonical form, so faces whose axes point opposite ways still give the same
   * heights.
   */
  readonly axis: Axis;
  readonly radius: number;
  /**
   * The bores from findBores have two, but not necessarily with the lower one first.
   */
  readonly rings: readonly Ring[];
}

/** What closes a hole, with one ring, or leads on from a bore, with two. */
export interface BoreEnd {
  readonly faces: readonly Face[];
  readonly rings: readonly Ring[];
  /**
   * Only set for a conical end, and then just one of its faces if the cone is split.
   */
  readonly cone?: FaceOn<"cone">;
}

/** None unless all edges belong to whole circles about the axis. */
function ringsOf(edges: readonly Edge[], axis: Axis, tolerance: number): Ring[] {
  if (!edges.every((edge) => circleOnAxis(edge, axis, tolerance))) return [];
  const arcs = edges.map((edge) => ({ edge, r: edge.circle.radius, z: heightAlong(edge.circle.center, axis) }));
  // Arcs with the same radius and height are parts of one circle.
  const rings = groupAlike(arcs, (a, b) => isNear(a.r, b.r, tolerance) && isNear(a.z, b.z, tolerance)).map(
    (group): Ring => ({ r: group[0].r, z: group[0].z, edges: group.map(({ edge }) => edge) }),
  );
  // Two half circles make a ring; a lone half empties the whole result, so callers never get a
  // partial list.
  return rings.every((ring) => fullCircle(ring.edges, ring.r)) ? rings : [];
}

/** The closed curves that edges form. */
function closedCurves(edges: readonly Edge[], tolerance: number): Edge[][] {
  const open = new Set(edges.filter(({ closed }) => !closed));
  const curves = edges.filter(({ closed }) => closed).map((edge) => [edge]);
  for (const first of open) {
    const curve = [first];
    open.delete(first);
    // The curve grows while it is walked: pushed edges are visited in turn, so the loop ends when
    // no open edge touches any of them.
    for (const { start, end } of curve) {
      for (const edge of open) {
        // Either end may touch, as neighboring edges need not run in the same direction.
        const meets = (point: Vec3): boolean =>
          vecDistance(point, start) <= tolerance || vecDistance(point, end) <= tolerance;
        if (!meets(edge.start) && !meets(edge.end)) continue;
        curve.push(edge);
        open.delete(edge);
      }
    }
    curves.push(curve);
  }
  return curves;
}

/** The ends of a bore that doesn't run from circle to circle. Between them other holes may open into its wall. */
function mouthsOf(index: RecognitionIndex, wall: readonly Face[], axis: Axis, radius: number): Ring[] {
  const heightOf = (edges: readonly Edge[]): number => heightAlong(vecMean(edges.flatMap(edgePoints)), axis);
  const curves = closedCurves(rimOf(index, wall), index.looseTol).toSorted((a, b) => heightOf(a) - heightOf(b));
  // Only the lowest and highest curves are ends; those between are openings of other holes. A
  // single curve can't bound a stretch, so it gives none.
  const ends = curves.length < 2 ? [] : [...curves.slice(0, 1), ...curves.slice(-1)];
  // Where a thread begins, its flanks leave a cylinder that is no hole.
  if (facesBeyond(index, ends.flat(), wall).some(({ surface }) => surface === "other")) return [];
  return ends.map((edges): Ring => {
    const [circle] = ringsOf(edges, axis, index.tol);
    // One end may still be a plain circle while the other is uneven.
    if (circle) return circle;
    const middle = heightOf(edges);
    const meetings = facesBeyond(index, edges, wall).flatMap((face) => heightsOnSurface(face, axis));
    // The axis can meet the face beyond more than once. Across a cylinder of radius 20 it may do
    // so at -20 and 20, and a rim around 19 picks 20. If it meets nothing, the mean height of the
    // rim has to do.
    return { r: radius, z: largestBy(meetings, (z) => -Math.abs(z - middle)) ?? middle, edges, isUneven: true };
  });
}

/** Tells whether any edge reaches into a bore: then there is material in it. */
function clearanceTest({ edges, tol }: RecognitionIndex): (bore: Bore) => boolean {
  const points = edges.flatMap(edgePoints);
  // Keyed by coordinate, so bores along similar directions share one sorted set of points.
  const finders = new Map<number, ReturnType<typeof rangeFinder<(typeof points)[number]>>>();
  return ({ axis, radius, rings }) => {
    // Across its axis a bore is narrow, so this coordinate leaves the fewest points to test.
    const across = leastAlignedIndex(axis.dir);
    const between = finders.get(across) ?? rangeFinder(points, (point) => point[across]);
    finders.set(across, between);
    const [z0, z1] = rangeOf(rings.map(({ z }) => z));
    // The range between the two axis ends, widened by the radius, holds every point inside the
    // cylinder; the exact test follows for those found.
    const [low, high] = rangeOf([z0, z1].map((z) => pointAtHeight(axis, z)[across]));
    return !between(low - radius, high + radius).some((point) => {
      const z = heightAlong(point, axis);
      // The tolerance on all sides keeps the bore's own rims, which lie on its wall and at its
      // ends, from counting as material.
      return z > z0 + tol && z < z1 - tol && distanceToLine(point, axis) < radius - tol;
    });
  };
}

export function findBores(index: RecognitionIndex, claimed: FaceSet): Bore[] {
  const { tol } = index;
  // An inward face surrounds empty space; an outward one would be a shaft or boss.
  const isWall = (face: Face): face is FaceOn<"cylinder"> =>
    face.surface === "cylinder" && face.inward && !claimed.has(face.index);
  // Each wall is gathered once, from whichever of its faces comes first.
  const seen = new Set<Face>();
  const bores = freeFaces(index, claimed).flatMap((start): Bore[] => {
    if (!isWall(start) || seen.has(start)) return [];
    const [axis, radius] = [canonicalAxis(start.axis), start.radius];
    const faces = connectedFaces(
      index,
      start,
      (face) => isWall(face) && isNear(face.radius, radius, tol) && sameAxis(axis, face.axis, tol),
    );
    for (const face of faces) seen.add(face);
    const rim = rimOf(index, faces);
    // A wall that goes only part of the way round is a rounded corner or slot end. Each rim edge
    // also needs a face on its other side.
    if (!goAllTheWayRound(faces) || !rim.every((edge) => edge.faces.length === 2)) return [];
    const rings = ringsOf(rim, axis, tol);
    const [z0, z1] = rangeOf(rings.map(({ z }) => z));
    // The area has to match 2πrh, which is about 314.16 for radius 5 and length 10. A wall with
    // something cut out of it falls short.
    const isWhole =
      rings.length === 2 &&
      rings.every(({ r }) => isNear(r, radius, tol)) &&
      isSameArea(
        sumOf(faces, ({ area }) => area),
        2 * Math.PI * radius * (z1 - z0),
      );
    if (isWhole) return [{ faces, axis, radius, rings }];
    // Mouths are sought only if the rim gave no rings at all. A wall with clean rings that failed
    // the test above is dropped.
    const mouths = rings.length === 0 ? mouthsOf(index, faces, axis, radius) : [];
    return mouths.length > 0 ? [{ faces, axis, radius, rings: mouths }] : [];
  });
  return bores.filter(clearanceTest(index));
}

function ringsAround(index: RecognitionIndex, faces: readonly Face[], axis: Axis): Ring[] | null {
  // Edges of almost no length, such as one shrunk to a cone's tip, would otherwise fail the circle
  // test and empty the list.
  const rings = ringsOf(
    rimOf(index, faces).filter(({ length }) => length > 1e-6),
    axis,
    index.tol,
  );
  // One ring closes the hole and two lead on; any other count is neither.
  return rings.length === 1 || rings.length === 2 ? rings : null;
}

export function boreEnd(index: RecognitionIndex, face: Face, axis: Axis): BoreEnd | null {
  const { tol } = index;
  if (face.surface === "plane") {
    const rings = face.loops.length <= 2 && isParallel(face.normal, axis.dir) && ringsAround(index, [face], axis);
    if (!rings) return null;
    const [first = 0, second = 0] = rings.map(({ r }) => Math.PI * r ** 2);
    // The face must be exactly the disc or the ring between its circles: radii 8 and 5 ask for
    // 39π, about 122.5. Otherwise something else is cut into it or it reaches further.
    return isSameArea(face.area, Math.abs(first - second)) ? { faces: [face], rings } : null;
  }
  if (face.surface !== "cone" || !face.inward || !sameAxis(axis, face.axis, tol)) return null;
  // Other systems write cones in halves, as they do cylinders.
  const faces = connectedFaces(
    index,
    face,
    (other) =>
      other.surface === "cone" &&
      other.inward &&
      sameAxis(axis, other.axis, tol) &&
      vecDistance(other.apex, face.apex) <= tol &&
      isNear(other.halfAngle, face.halfAngle, 1e-6),
  );
  // Half a cone is no end of a round hole, so the joined faces have to close around the axis.
  const rings = goAllTheWayRound(faces) && ringsAround(index, faces, axis);
  return rings ? { faces, rings, cone: face } : null;
}
