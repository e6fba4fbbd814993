/*
 * Works out the axis, the limits and the lead of a joint from the numbers of a mate. A round face
 * of the joined bodies is preferred as the axis, and a world axis is the second choice. If neither
 * fits, the answer is a text, which ends up in the notes of the import.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { vecDot, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { JointAxis, JointKind, JointLimits } from "#foundation/model/assembly/assembly-document.ts";
import type { NewJoint } from "#foundation/model/assembly/edits/joints.ts";
import { areCoaxial, crestFaceRef, cylinderCrests } from "#foundation/model/crests/cylinder-crest.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { axisVector, WORLD_AXES } from "#foundation/model/references/axis-refs.ts";

import { rangeOf, type Fields } from "./read-sidecar.ts";

export type MateMotion = Omit<NewJoint, "parent" | "child">;

/** How the joint of a mate moves, or why it can't be told. `travel` is that of a screw for each degree. */
export function mateMotion(
  mate: Fields,
  kind: JointKind,
  travel: number,
  bodies: readonly ResultBody[],
): MateMotion | string {
  if (kind === "fixed") return { kind };
  const { origin, dir } = fieldsOf(mate.axis);
  if (!isVec3(origin) || !isVec3(dir)) return "axis is not resolved to numbers";
  // A zero direction is divided by 1 and stays zero, where dividing by its length would give NaN.
  const length = vecLength(dir) || 1;
  const direction: Vec3 = [dir[0] / length, dir[1] / length, dir[2] / length];
  const axis = roundFaceOn(origin, direction, bodies) ?? worldAxisAlong(origin, direction);
  if (!axis) return "its axis is not parallel to X, Y or Z and no round face lies on it";
  // A travel of -0.005 for each degree gives a lead of 1.8 for a full turn; the sign survives as
  // the left hand.
  const lead = roundTo(Math.abs(travel) * 360, 6);
  // Refuses a travel of 0 or one that rounds to 0, and also 1e308, which overflows when multiplied
  // by 360.
  if (kind === "screw" && !(lead > 0 && Number.isFinite(lead))) return "its screw coupling gives no lead";
  const limits = limitsOf(kind, fieldsOf(mate.limits));
  return {
    kind,
    axis,
    lastAxis: { origin, direction },
    ...(Object.keys(limits).length > 0 && { limits }),
    ...(kind === "screw" && { lead, ...(travel < 0 && { hand: "left" }) }),
  };
}

/** The narrowest one, so that the joint follows later edits of the model. */
function roundFaceOn(origin: Vec3, dir: Vec3, bodies: readonly ResultBody[]): JointAxis | null {
  // Comparing a face with its own radius leaves just the position and direction of the axis to
  // decide.
  const [crest] = bodies
    .flatMap(cylinderCrests)
    .filter((face) => areCoaxial(face, { origin, dir, radius: face.radius }))
    .toSorted((a, b) => a.radius - b.radius);
  return crest ? { kind: "face", face: crestFaceRef(crest) } : null;
}

function worldAxisAlong(origin: Vec3, direction: Vec3): JointAxis | null {
  // The opposite direction fits as well: [0, 0, -1] gives Z, and `lastAxis` keeps the sense.
  const axis = WORLD_AXES.find((name) => Math.abs(Math.abs(vecDot(axisVector(name), direction)) - 1) <= 1e-9);
  return axis ? { kind: "world", axis, ...(origin.some((part) => part !== 0) && { origin }) } : null;
}

function limitsOf(kind: JointKind, given: Fields): JointLimits {
  const [turn, travel] = [rangeOf(given.turn), rangeOf(given.travel)];
  if (kind === "cylindrical") return { ...(turn && { turn }), ...(travel && { travel }) };
  // A screw has a single value, its turn, so the limits of the turn become those of the joint.
  const value = kind === "screw" ? turn : rangeOf(given.value);
  return value ? { value } : {};
}
