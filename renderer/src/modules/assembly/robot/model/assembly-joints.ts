/*
 * Translates a joint of the assembly into the fixed, revolute, continuous and prismatic joints of
 * URDF, with the factors that turn degrees and millimetres into radians and metres. `motionPieces`
 * chooses by kind; a cylindrical joint or a screw gives two pieces, ordered from parent to child,
 * and the caller puts a helper link between them. Names and notes go through one shared context,
 * so the order of calls decides who gets a contested name. A slide without limits takes them from
 * the context or makes the export fail.
 */
import { DEGREE } from "#foundation/basics/math/angles.ts";
import { vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { JointLimits, RobotJoint } from "#foundation/formats/robots/robot-model.ts";
import { formatXmlNumber } from "#foundation/formats/xml/xml-number.ts";
import type { AssemblyJoint, Range } from "#foundation/model/assembly/assembly-document.ts";

import { RobotExportError } from "../robot-export-error.ts";
import { sanitizeRobotName } from "../robot-names.ts";

const METRES = 0.001;

/**
 * Replaces tiny values with a plain 0, which also removes the sign of a negative zero.
 */
const snapped = ([x, y, z]: Vec3, least: number): Vec3 => {
  const snap = (value: number): number => (Math.abs(value) < least ? 0 : value);
  return [snap(x), snap(y), snap(z)];
};

/** From one frame's origin to another's. */
export function offsetInMetres(from: Vec3, to: Vec3): Vec3 {
  // Snapping happens while the offset is still in millimetres, so the threshold is a nanometre.
  const [x, y, z] = snapped(vecSub(to, from), 1e-6);
  return [x / 1000, y / 1000, z / 1000];
}

/**
 * Normalized first, so that the threshold is relative to a length of one however long the given
 * direction is.
 */
export const jointAxis = (direction: Vec3): Vec3 => snapped(vecNormalize(direction), 1e-12);

type JointMotion = Pick<RobotJoint, "type" | "limits"> & Partial<Pick<RobotJoint, "mimic">>;

/** One joint of the robot. A joint of the assembly that moves in two ways becomes two, with a helper link between. */
export interface MotionPiece extends JointMotion {
  readonly name: string;
  /** The degree of freedom, and what its values are multiplied with; without a factor another piece carries it. */
  readonly dof: string | null;
  /**
   * A degree of freedom leads to one joint, so just one piece may carry its factor. The advance of
   * a screw has null here, because its turn carries the value.
   */
  readonly factor: number | null;
}

/**
 * Shared by all joints of one export: names are claimed through it.
 */
export interface MotionContext {
  /** In millimetres each way, for what has no limits. */
  readonly unlimitedTravel: number | undefined;
  /** Answers the name that the joint gets. */
  readonly name: (wanted: string) => string;
  /**
   * Appended to in place; the caller keeps the same array and puts it into the model.
   */
  readonly notes: string[];
}

/**
 * A negative factor swaps the ends. A left-hand screw with a lead of 2 mm and a range of 90 to 360
 * degrees advances from −0.0005 to −0.002 m, so the lower limit is −0.002.
 */
const limitsOf = ([low, high]: Range, factor: number): JointLimits => ({
  lower: Math.min(low * factor, high * factor),
  upper: Math.max(low * factor, high * factor),
});

const turning = (range: Range | undefined): JointMotion =>
  range ? { type: "revolute", limits: limitsOf(range, DEGREE) } : { type: "continuous", limits: null };

/** A sliding joint can't do without limits. */
function travelLimits(
  { id, name }: AssemblyJoint,
  range: Range | undefined,
  what: "travel" | "turn",
  { unlimitedTravel, notes }: MotionContext,
): JointLimits {
  if (range) return { lower: range[0] / 1000, upper: range[1] / 1000 };
  // Just a missing value fails. A travel of 0 is accepted and gives a joint that stays where it
  // is.
  if (unlimitedTravel === undefined) {
    throw new RobotExportError(`"${name}" has no ${what} limits, and a prismatic joint in URDF needs them.`, {
      hint: "Set the limits (joint.edit {limits}) or Find limits (motion.findLimits), or pass unlimitedTravel (mm).",
      details: { joint: id },
    });
  }
  notes.push(`"${name}" has no ${what} limits: exported with ±${unlimitedTravel} mm (unlimitedTravel).`);
  return { lower: -unlimitedTravel / 1000, upper: unlimitedTravel / 1000 };
}

export const fixedPiece = (name: string): MotionPiece => ({
  name,
  type: "fixed",
  limits: null,
  dof: null,
  factor: null,
});

/** From the parent's side to the child's. */
export function motionPieces(joint: AssemblyJoint, context: MotionContext): readonly MotionPiece[] {
  const { id, kind, limits = {} } = joint;
  // A joint without a name goes by its id.
  const base = sanitizeRobotName(joint.name || id, "joint");
  switch (kind) {
    case "fixed":
      return [fixedPiece(context.name(base))];
    case "revolute":
      return [{ name: context.name(base), ...turning(limits.value), dof: id, factor: DEGREE }];
    case "slider": {
      const travel = travelLimits(joint, limits.value, "travel", context);
      return [{ name: context.name(base), type: "prismatic", limits: travel, dof: id, factor: METRES }];
    }
    case "cylindrical": {
      const travel = travelLimits(joint, limits.travel, "travel", context);
      // The slide hangs on the parent and the turn carries the child. Both use the same axis, so
      // their order doesn't change where the part ends up.
      const [travelName, turnName] = [context.name(`${base}_travel`), context.name(`${base}_turn`)];
      return [
        { name: travelName, type: "prismatic", limits: travel, dof: `${id}.travel`, factor: METRES },
        { name: turnName, ...turning(limits.turn), dof: `${id}.turn`, factor: DEGREE },
      ];
    }
    case "screw":
      return screwPieces(joint, base, context);
  }
}

function screwPieces(joint: AssemblyJoint, base: string, context: MotionContext): readonly MotionPiece[] {
  const { id, lead = 0, hand = "right", limits: { value } = {} } = joint;
  // Metres of advance for each radian: a lead of 2 mm gives 0.002 / 2π, about 0.000318, negative
  // for a left hand. Without a lead it is 0, and the part only turns.
  const multiplier = ((hand === "left" ? -1 : 1) * lead) / 1000 / (2 * Math.PI);
  const turn = turning(value);
  // Limits of a screw are those of its turn, and the advance follows from them: 0 to 720 degrees
  // with a lead of 2 mm is 0 to 0.004 m. An unlimited turn means an unlimited slide, which needs
  // `unlimitedTravel`.
  const advance = value ? limitsOf(value, DEGREE * multiplier) : travelLimits(joint, undefined, "turn", context);
  // The turn asks first, so it gets the joint's own name if that is free.
  const [turnName, advanceName] = [context.name(base), context.name(`${base}_advance`)];
  context.notes.push(
    `Screw joint "${joint.name}" (lead ${lead} mm, ${hand} hand): URDF has no screw joint — a ${turn.type} joint ` +
      `"${turnName}" and a prismatic joint "${advanceName}" that mimics it (${formatXmlNumber(multiplier, 6)} m/rad); ` +
      "consumers that ignore <mimic> see the advance as free.",
  );
  // No offset, as turn and advance are both zero at rest.
  const mimic = { joint: turnName, multiplier, offset: 0 };
  return [
    { name: turnName, ...turn, dof: id, factor: DEGREE },
    { name: advanceName, type: "prismatic", limits: advance, mimic, dof: id, factor: null },
  ];
}
