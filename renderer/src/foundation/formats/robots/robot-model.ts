import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { JointKind } from "#foundation/model/assembly/assembly-document.ts";

/** In kg·m²; the products have the signs that robot descriptions give them. */
export interface Inertia {
  readonly ixx: number;
  readonly iyy: number;
  readonly izz: number;
  readonly ixy: number;
  readonly ixz: number;
  readonly iyz: number;
}

export interface MassProperties {
  /** In kilograms. */
  readonly mass: number;
  /** The centre of mass, in metres. */
  readonly com: Vec3;
  /** About the centre of mass. */
  readonly inertia: Inertia;
}

export interface RobotLink {
  readonly name: string;
  /** The part that it was made of, "base", or "helper:" and the joint's id. */
  readonly key: string;
  readonly bodyIds: readonly string[];
  /** Where its frame lies in the assembly, in millimetres. No frame is turned. */
  readonly originMm: Vec3;
  readonly color: string | null;
  readonly mass: MassProperties | null;
  /** It only stands between the two motions of one joint. */
  readonly helper?: true;
}

export interface JointLimits {
  readonly lower: number;
  readonly upper: number;
}

/** In metres and radians. */
export interface RobotJoint {
  readonly name: string;
  readonly type: "fixed" | "revolute" | "continuous" | "prismatic";
  /** Both are names of links. */
  readonly parent: string;
  readonly child: string;
  /** From the parent's frame to the child's. */
  readonly origin: Vec3;
  readonly axis: Vec3;
  readonly limits: JointLimits | null;
  readonly effort: number;
  readonly velocity: number;
  readonly mimic: { readonly joint: string; readonly multiplier: number; readonly offset: number } | null;
  /** The joint of the assembly, and which of its degrees of freedom this one carries. */
  readonly source: { readonly jointId: string; readonly dof: string | null; readonly kind: JointKind } | null;
}

export interface RobotPose {
  readonly name: string;
  /** By the names of the joints. */
  readonly values: ReadonlyMap<string, number>;
}

/** A mechanism as robot programs know it: a tree of links, in metres, kilograms and radians. */
export interface RobotModel {
  readonly name: string;
  readonly links: readonly RobotLink[];
  readonly joints: readonly RobotJoint[];
  readonly rootLink: string;
  /** By degree of freedom of the assembly: what carries it, and what its values are multiplied with. */
  readonly dofJoints: ReadonlyMap<string, { readonly joint: string; readonly factor: number }>;
  readonly poses: readonly RobotPose[];
  /** What could not be carried over as it is, a sentence each. */
  readonly notes: readonly string[];
}
