/*
 * Works out the transform step that sets an inserted part into a round hole. The hole's axis is
 * read from the picked face; on the part's largest body the round face nearest in radius is
 * sought, turned onto that axis and moved middle to middle. Hole and part are both measured by
 * roundAxis, so the same test of roundness holds for them. Null means that there is no round face
 * to go by.
 */
import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { columnMatrixOf, turnBetween } from "#foundation/geometry/placement.ts";
import { rotationAnglesOf, roundStepValue } from "#foundation/geometry/rotation-angles.ts";
import { axialExtent, cylinderCrest } from "#foundation/model/crests/cylinder-crest.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { TransformFeature } from "#foundation/model/feature-kinds/modeling/transform.ts";
import type { StepIdentity } from "#store/tools/draft-tool.ts";

export interface HoleAxis {
  /** Half way along the face. */
  readonly center: Vec3;
  /**
   * Its sign does not matter to placePartInHole, which picks the nearer of the two senses.
   */
  readonly direction: Vec3;
  readonly radius: number;
}

export interface PickedFace {
  readonly bodyId: string;
  readonly faceKey: string;
}

/** Most CAD programs write a cylinder as two halves; a fillet is less than that. */
const LEAST_SHARE_OF_TURN = 0.49;

function roundAxis(body: ResultBody, face: ResultFace): HoleAxis | null {
  // One long enough arc will do. At radius 4 a full circle measures 25.13, so the limit is 12.32:
  // a half of 12.57 passes, a quarter of 6.28 does not. An edge without a length counts as 0 and
  // fails.
  const isRound = face.edgeIndices.some((index) => {
    const { curve, radius, length = 0 } = body.edges[index] ?? {};
    return curve === "circle" && radius && length >= LEAST_SHARE_OF_TURN * 2 * Math.PI * radius;
  });
  const cylinder = isRound ? cylinderCrest(body, face) : null;
  if (!cylinder) return null;
  const { origin, dir, radius } = cylinder;
  // Both ends are distances from origin along dir: from -2 to 10, the middle lies 4 along it.
  const [lo, hi] = axialExtent(cylinder, cylinder);
  return { center: vecAdd(origin, vecScale(dir, (lo + hi) / 2)), direction: dir, radius };
}

/** Null unless the face is round. */
export function holeAxisOfFace(evaluation: EvaluationResult, { bodyId, faceKey }: PickedFace): HoleAxis | null {
  const body = findBody(evaluation, bodyId);
  const face = body && findFace(body, faceKey);
  return body && face ? roundAxis(body, face) : null;
}

/** The nearest in radius, and of equal ones the largest. */
function bestMatchingCylinder(body: ResultBody, radius: number): HoleAxis | undefined {
  const round = body.faces.flatMap((face) => {
    const axis = roundAxis(body, face);
    return axis ? [{ axis, area: face.area, miss: Math.abs(axis.radius - radius) }] : [];
  });
  // Infinity when no face is round; the empty list then gives undefined below.
  const least = Math.min(...round.map(({ miss }) => miss));
  // The tolerance makes radii that differ only by rounding count as equal, so that the area
  // decides between them.
  return round.filter(({ miss }) => miss <= least + 1e-9).toSorted((a, b) => b.area - a.area)[0]?.axis;
}

/** The middles are measured on single-precision meshes. */
const rounded = ([x, y, z]: Vec3): Vec3 => [roundStepValue(x, 5), roundStepValue(y, 5), roundStepValue(z, 5)];

/** The step that moves all the bodies, so that the largest sits in the hole; null when that has no round face. */
export function placePartInHole(
  bodies: readonly ResultBody[],
  hole: HoleAxis,
  identity: StepIdentity,
): TransformFeature | null {
  // With no bodies this is undefined, and the answer is null.
  const [largest] = bodies.toSorted((a, b) => b.volume - a.volume);
  const cylinder = largest && bestMatchingCylinder(largest, hole.radius);
  if (!cylinder) return null;
  // Flips the hole's direction if it points away from the part's, so the part turns by a right
  // angle at most and is not set upside down needlessly.
  const target = vecScale(hole.direction, vecDot(hole.direction, cylinder.direction) < 0 ? -1 : 1);
  const { rx, ry, rz } = rotationAnglesOf(columnMatrixOf({ m: turnBetween(cylinder.direction, target), t: [0, 0, 0] }));
  // Joins the two middles. This fits only with the cylinder's middle as pivot, which the turn
  // leaves in place.
  const [dx, dy, dz] = rounded(vecSub(hole.center, cylinder.center));
  // The other bodies take the same step, so the part stays together.
  const bodyIds = bodies.filter((body) => body !== largest).map(({ id }) => id);
  return {
    ...identity,
    suppressed: false,
    kind: "transform",
    bodyId: largest.id,
    ...(bodyIds.length > 0 && { bodyIds }),
    dx,
    dy,
    dz,
    rx: roundStepValue(rx),
    ry: roundStepValue(ry),
    rz: roundStepValue(rz),
    pivot: rounded(cylinder.center),
    copy: false,
  };
}
