/*
 * Finds the line that a round face runs about, and the pair of flat faces beside a fillet. A cone
 * is judged by its full-circle rims; any other face goes through cylinderOfFace, and the pieces of
 * that same cylinder are gathered before their normals are averaged. Edges and faces refer to each
 * other by index in the body, and an index that leads nowhere is skipped.
 */
import {
  footOnLine,
  vecAcross,
  vecAdd,
  vecCross,
  vecDistance,
  vecLength,
  vecMean,
  vecMidpoint,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { cylinderOfFace, faceSamples, type FaceCylinder } from "#foundation/model/evaluation/face-cylinder.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";

import { fullCircleOfEdge, SAME_PLACE } from "../full-circle.ts";

/** The normals of a face that goes all the way round cancel out. */
const LONGEST_MEAN_NORMAL = 0.25;

/** The axis of a hole, a boss or a countersink through its middle; null for a fillet and for other faces. */
export function roundFeatureAxis(body: ResultBody, face: ResultFace): AxisLine | null {
  return face.surface === "cone" ? coneAxis(body, face) : cylinderAxis(body, face);
}

/** The two flat faces that a fillet joins. */
export function filletNeighbourKeys(body: ResultBody, face: ResultFace): readonly string[] {
  // Only straight edges count, because the curved ends of a fillet border faces that it doesn't
  // join.
  const straight = face.surface === "cylinder" ? edgesOf(body, face).filter(({ curve }) => curve === "line") : [];
  // The fillet itself comes back as a neighbour of its own edges; the plane test drops it, and the
  // set counts a repeated plane once.
  const flat = new Set(facesAt(body, straight).filter(({ surface }) => surface === "plane"));
  return flat.size === 2 ? Array.from(flat, ({ key }) => key) : [];
}

const edgesOf = (body: ResultBody, face: ResultFace): readonly ResultEdge[] =>
  face.edgeIndices.flatMap((index) => body.edges[index] ?? []);

const facesAt = (body: ResultBody, edges: readonly ResultEdge[]): readonly ResultFace[] =>
  edges.flatMap(({ faceIndices }) => faceIndices.flatMap((index) => body.faces[index] ?? []));

function coneAxis(body: ResultBody, face: ResultFace): AxisLine | null {
  const rims = edgesOf(body, face).flatMap((edge) => fullCircleOfEdge(body, edge) ?? []);
  const [first] = rims;
  // The first rim is at distance 0 from itself, so it can't be its own partner. A cone that ends
  // in a tip has one rim and gets null.
  const second = first && rims.find(({ center }) => vecDistance(center, first.center) > SAME_PLACE);
  return first && second ? { point: vecMidpoint(first.center, second.center), dir: first.axis } : null;
}

function cylinderAxis(body: ResultBody, face: ResultFace): AxisLine | null {
  const cylinder = cylinderOfFace(body, face);
  if (!cylinder) return null;
  const pieces = piecesOfCylinder(body, face, cylinder);
  const area = pieces.reduce((sum, piece) => sum + piece.area, 0);
  // The area weights add up to 1. There is at least one piece, the face itself, so reduce needs no
  // start value.
  const meanOf = (valueOf: (piece: ResultFace) => Vec3): Vec3 =>
    pieces.map((piece) => vecScale(valueOf(piece), piece.area / area)).reduce(vecAdd);
  const meanNormal = meanOf((piece) => vecMean(faceSamples(body, piece).map(({ normal }) => normal)));
  // With evenly spread samples, two halves of a hole average to about 0, while a quarter-round
  // fillet averages to about 0.9 and is turned down.
  if (vecLength(meanNormal) > LONGEST_MEAN_NORMAL) return null;
  const middle = meanOf(({ centroid }) => centroid);
  return { point: footOnLine(middle, cylinder.center, cylinder.axis), dir: cylinder.axis };
}

/** The face and those that carry it on: imported files write a hole in halves. */
function piecesOfCylinder(body: ResultBody, face: ResultFace, own: FaceCylinder): readonly ResultFace[] {
  // Convexity keeps a boss apart from a hole of equal size. The cross product ignores which way an
  // axis points, and centres may differ along the axis but not across it.
  const carriesOn = (other: FaceCylinder | null): boolean =>
    other !== null &&
    other.convex === own.convex &&
    Math.abs(other.radius - own.radius) < SAME_PLACE &&
    vecLength(vecCross(other.axis, own.axis)) < 1e-4 &&
    vecLength(vecAcross(vecSub(other.center, own.center), own.axis)) < SAME_PLACE;
  // A set being looped over also visits entries added meanwhile, so the search spreads from piece
  // to piece until no new one turns up.
  const pieces = new Set([face]);
  for (const piece of pieces) {
    for (const next of facesAt(body, edgesOf(body, piece))) {
      if (!pieces.has(next) && carriesOn(cylinderOfFace(body, next))) pieces.add(next);
    }
  }
  return [...pieces];
}
