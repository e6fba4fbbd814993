/*
 * Recognizes single faces that replace the sharp edge between two neighbours: fillets on cylinders
 * and tori, chamfers on planes and cones. findFaceBlends hands each free face to blendShape, which
 * picks one test by surface kind. Fillet tests look across smooth edges, chamfer tests across
 * convex ones. A test gives up with null or returns the size together with the sharp edge, the
 * line or circle where the two neighbours would meet without the blend. No state passes from one
 * face to the next.
 */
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

import {
  distanceToLine,
  heightAlong,
  isNear,
  isParallel,
  perpendicularBasis,
  pointAtHeight,
  sameAxis,
  type Axis,
} from "../geometry/axes.ts";
import { distinct, rangeOf } from "../geometry/numbers.ts";
import {
  freeFaces,
  type Edge,
  type Face,
  type FaceOn,
  type FaceSet,
  type RecognitionIndex,
} from "../geometry/recognition-index.ts";

import type { Blend } from "./blend-features.ts";
import type { SharpEdge } from "./recognized-feature.ts";

type Plane = FaceOn<"plane">;
type Shape = Pick<Blend, "size" | "sharp">;

interface Neighbour<Across extends Face = Face> {
  readonly edge: Edge;
  readonly across: Across;
}

/**
 * A neighbour that shares several edges with the face comes back once per edge, so callers that
 * need separate faces must remove the repeats themselves.
 */
const neighbours = (index: RecognitionIndex, face: Face, convexity: Edge["convexity"]): Neighbour[] =>
  index.edgesOf(face).flatMap((edge) => {
    const across = edge.convexity === convexity && index.otherFace(edge, face);
    return across ? [{ edge, across }] : [];
  });

const isOn =
  <Surface extends Face["surface"]>(surface: Surface) =>
  (neighbour: Neighbour): neighbour is Neighbour<FaceOn<Surface>> =>
    neighbour.across.surface === surface;

/**
 * Builds the line's origin as a mix of the two unit normals, which is its point nearest the world
 * origin. Normals (1,0,0) and (0,1,0) with da = 3 and db = 4 give cos = 0 and the origin (3,4,0).
 * The early null for parallel planes also keeps 1 - cos * cos from reaching zero in the division.
 */
function planeIntersectionLine(a: Plane, b: Plane): Axis | null {
  const along = vecCross(a.normal, b.normal);
  if (vecLength(along) < 1e-6) return null;
  const [cos, da, db] = [vecDot(a.normal, b.normal), vecDot(a.normal, a.point), vecDot(b.normal, b.point)];
  const sum = vecAdd(vecScale(a.normal, da - db * cos), vecScale(b.normal, db - da * cos));
  return { origin: vecScale(sum, 1 / (1 - cos * cos)), dir: vecNormalize(along) };
}

/**
 * Projects both ends of each edge onto the line, so the sharp edge reaches as far as the outermost
 * of them.
 */
function spanOnLine(line: Axis, edges: readonly Edge[]): SharpEdge {
  const [low, high] = rangeOf(edges.flatMap(({ start, end }) => [heightAlong(start, line), heightAlong(end, line)]));
  return { kind: "line", a: pointAtHeight(line, low), b: pointAtHeight(line, high) };
}

const circleAt = (axis: Axis, level: Vec3, radius: number): SharpEdge => ({
  kind: "circle",
  center: pointAtHeight(axis, heightAlong(level, axis)),
  axis: axis.dir,
  radius,
});

function straightFillet(index: RecognitionIndex, face: FaceOn<"cylinder">): Shape | null {
  const { axis, radius } = face;
  // At half a turn the two tangent planes would be parallel and have no line in common.
  if (face.uSpan >= Math.PI - 1e-6) return null;
  // Keeps the edges that run along the axis; the edges at the fillet's ends may touch faces that
  // it does not blend.
  const sides = neighbours(index, face, "smooth").filter(({ edge }) => edge.dir && isParallel(edge.dir, axis.dir));
  const [a, b, third] = distinct(sides.map(({ across }) => across));
  if (a?.surface !== "plane" || b?.surface !== "plane" || third) return null;
  const line = planeIntersectionLine(a, b);
  // A fillet's axis lies one radius away from both planes. The absolute value accepts either side,
  // so inner and outer corners both pass.
  const touches = ({ point, normal }: Plane): boolean =>
    isNear(Math.abs(vecDot(vecSub(axis.origin, point), normal)), radius, index.looseTol);
  if (!line || !isParallel(line.dir, axis.dir) || !touches(a) || !touches(b)) return null;
  return { size: { kind: "fillet", radius }, sharp: spanOnLine(line, index.edgesOf(face)) };
}

/** The flat end and the shaft that a round blend lies between. */
const endAndShaft = (around: readonly Neighbour[], axis: Axis, tolerance: number) => ({
  end: around.filter(isOn("plane")).find(({ across }) => isParallel(across.normal, axis.dir)),
  shaft: around.filter(isOn("cylinder")).find(({ across }) => sameAxis(axis, across.axis, tolerance)),
});

function roundFillet(index: RecognitionIndex, face: FaceOn<"torus">): Shape | null {
  const { axis, radius, minorRadius } = face;
  const { end, shaft } = endAndShaft(neighbours(index, face, "smooth"), axis, index.looseTol);
  // The tube's centre circle must lie one minor radius away from the shaft's wall: a shaft of
  // radius 10 and a minor radius of 2 need a torus radius of 12 or 8.
  if (!end || !shaft || !isNear(Math.abs(radius - shaft.across.radius), minorRadius, index.looseTol)) return null;
  return {
    size: { kind: "fillet", radius: minorRadius },
    sharp: circleAt(axis, end.across.point, shaft.across.radius),
  };
}

function chamferBetween(face: Plane, a: Neighbour<Plane>, b: Neighbour<Plane>, tolerance: number): Shape | null {
  const { dir, mid } = a.edge;
  if (!dir || !b.edge.dir || !isParallel(dir, b.edge.dir) || a.across === b.across) return null;
  const line = planeIntersectionLine(a.across, b.across);
  if (!line || !isParallel(line.dir, dir)) return null;
  // Area of a straight strip between the two edges: their gap times their mean length. Comparing
  // it with the face's real area rejects outlines that are not such a strip.
  const strip = (distanceToLine(b.edge.mid, { origin: mid, dir }) * (a.edge.length + b.edge.length)) / 2;
  const [distance, distance2] = [distanceToLine(mid, line), distanceToLine(b.edge.mid, line)];
  // Keeps ordinary body faces from passing as chamfers: if the smaller neighbour has an area of
  // 400, neither leg may exceed 0.35 * 20 = 7.
  const longest = 0.35 * Math.sqrt(Math.min(a.across.area, b.across.area));
  // The last condition wants the sharp line on the side the face's normal points to, where the
  // cut-off corner would have been.
  const fits =
    isNear(strip, face.area, 0.001 * Math.max(1, face.area)) &&
    [distance, distance2].every((leg) => leg >= tolerance && leg <= longest) &&
    vecDot(vecAcross(vecSub(line.origin, mid), line.dir), face.normal) > 0;
  if (!fits) return null;
  const sharp = { ...spanOnLine(line, [a.edge, b.edge]), first: a.across.normal, second: b.across.normal };
  return { size: { kind: "chamfer", distance, distance2 }, sharp };
}

function straightChamfer(index: RecognitionIndex, face: Plane): Shape | null {
  if (face.loops.length !== 1) return null;
  const sides = neighbours(index, face, "convex").filter(isOn("plane"));
  // Tries each pair of sides once and takes the first that fits.
  for (const [at, a] of sides.entries()) {
    for (const b of sides.slice(at + 1)) {
      const chamfer = chamferBetween(face, a, b, index.looseTol);
      if (chamfer) return chamfer;
    }
  }
  return null;
}

function roundChamfer(index: RecognitionIndex, face: FaceOn<"cone">): Shape | null {
  const { axis } = face;
  const rims = neighbours(index, face, "convex").filter(({ edge }) => edge.circle);
  const { end, shaft } = endAndShaft(rims, axis, index.looseTol);
  if (face.inward || !end?.edge.circle || !shaft?.edge.circle || shaft.across.inward) return null;
  // The legs are measured across and along the axis: a shaft of radius 10 whose end circle has
  // radius 9, with the shaft's rim 1 below the end, gives 1 by 1.
  const distance = Math.abs(shaft.across.radius - end.edge.circle.radius);
  const distance2 = Math.abs(heightAlong(end.across.point, axis) - heightAlong(shaft.edge.circle.center, axis));
  if (Math.min(distance, distance2) < index.looseTol) return null;
  // A shaft has no single normal, so one direction square to the axis serves as the second side.
  const sides = { first: end.across.normal, second: perpendicularBasis(axis.dir).u };
  return {
    size: { kind: "chamfer", distance, distance2 },
    sharp: { ...circleAt(axis, end.across.point, shaft.across.radius), ...sides },
  };
}

function blendShape(index: RecognitionIndex, face: Face): Shape | null {
  if (face.surface === "cylinder") return straightFillet(index, face);
  if (face.surface === "torus") return roundFillet(index, face);
  if (face.surface === "plane") return straightChamfer(index, face);
  return face.surface === "cone" ? roundChamfer(index, face) : null;
}

/** The free faces that round or bevel the edge between two others. */
export const findFaceBlends = (index: RecognitionIndex, claimed: FaceSet): Blend[] =>
  freeFaces(index, claimed).flatMap((face) => {
    const shape = blendShape(index, face);
    return shape ? [{ ...shape, faces: [face.index], concave: "inward" in face && face.inward }] : [];
  });
