import { sumOf } from "#foundation/basics/math/sum-of.ts";
import { vecDistance } from "#foundation/basics/math/vec3.ts";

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
import { groupAlike, isSameArea, rangeOf } from "../geometry/numbers.ts";
import {
  circleOnAxis,
  connectedFaces,
  edgePoints,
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
  readonly edges: readonly Edge[];
}

/** One cylindrical stretch of a hole. */
export interface Bore {
  readonly faces: readonly Face[];
  readonly axis: Axis;
  readonly radius: number;
  readonly rings: readonly Ring[];
}

/** What closes a hole, with one ring, or leads on from a bore, with two. */
export interface BoreEnd {
  readonly faces: readonly Face[];
  readonly rings: readonly Ring[];
  readonly cone?: FaceOn<"cone">;
}

/** None unless all edges belong to whole circles about the axis. */
function ringsOf(edges: readonly Edge[], axis: Axis, tolerance: number): Ring[] {
  if (!edges.every((edge) => circleOnAxis(edge, axis, tolerance))) return [];
  const arcs = edges.map((edge) => ({ edge, r: edge.circle.radius, z: heightAlong(edge.circle.center, axis) }));
  const rings = groupAlike(arcs, (a, b) => isNear(a.r, b.r, tolerance) && isNear(a.z, b.z, tolerance)).map(
    (group): Ring => ({ r: group[0].r, z: group[0].z, edges: group.map(({ edge }) => edge) }),
  );
  return rings.every((ring) => fullCircle(ring.edges, ring.r)) ? rings : [];
}

/** Tells whether any edge reaches into a bore: then there is material in it. */
function clearanceTest({ edges, tol }: RecognitionIndex): (bore: Bore) => boolean {
  const points = edges.flatMap(edgePoints);
  const finders = new Map<number, ReturnType<typeof rangeFinder<(typeof points)[number]>>>();
  return ({ axis, radius, rings }) => {
    const across = leastAlignedIndex(axis.dir);
    const between = finders.get(across) ?? rangeFinder(points, (point) => point[across]);
    finders.set(across, between);
    const [z0, z1] = rangeOf(rings.map(({ z }) => z));
    const [low, high] = rangeOf([z0, z1].map((z) => pointAtHeight(axis, z)[across]));
    return !between(low - radius, high + radius).some((point) => {
      const z = heightAlong(point, axis);
      return z > z0 + tol && z < z1 - tol && distanceToLine(point, axis) < radius - tol;
    });
  };
}

export function findBores(index: RecognitionIndex, claimed: FaceSet): Bore[] {
  const { tol } = index;
  const isWall = (face: Face): face is FaceOn<"cylinder"> =>
    face.surface === "cylinder" && face.inward && !claimed.has(face.index);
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
    const rings = ringsOf(rim, axis, tol);
    const [z0, z1] = rangeOf(rings.map(({ z }) => z));
    const isWhole =
      goAllTheWayRound(faces) &&
      rim.every((edge) => edge.faces.length === 2) &&
      rings.length === 2 &&
      rings.every(({ r }) => isNear(r, radius, tol)) &&
      isSameArea(
        sumOf(faces, ({ area }) => area),
        2 * Math.PI * radius * (z1 - z0),
      );
    return isWhole ? [{ faces, axis, radius, rings }] : [];
  });
  return bores.filter(clearanceTest(index));
}

function ringsAround(index: RecognitionIndex, faces: readonly Face[], axis: Axis): Ring[] | null {
  const rings = ringsOf(
    rimOf(index, faces).filter(({ length }) => length > 1e-6),
    axis,
    index.tol,
  );
  return rings.length === 1 || rings.length === 2 ? rings : null;
}

export function boreEnd(index: RecognitionIndex, face: Face, axis: Axis): BoreEnd | null {
  const { tol } = index;
  if (face.surface === "plane") {
    const rings = face.loops.length <= 2 && isParallel(face.normal, axis.dir) && ringsAround(index, [face], axis);
    if (!rings) return null;
    const [first = 0, second = 0] = rings.map(({ r }) => Math.PI * r ** 2);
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
  const rings = goAllTheWayRound(faces) && ringsAround(index, faces, axis);
  return rings ? { faces, rings, cone: face } : null;
}
