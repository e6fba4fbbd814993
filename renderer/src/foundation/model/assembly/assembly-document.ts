/*
 * Describes an assembly as plain data: components that stand for folders of bodies, joints that
 * link a parent part to a child, and couplings and poses that name degrees of freedom by text
 * keys. The document adds motion studies and explode views to it. Everything is readonly, so a
 * change makes new objects, and links between elements are ids or references that the types alone
 * don't check.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { ExplodeView } from "../explode/explode-view.ts";
import type { MotionStudy } from "../motion/motion-study.ts";
import type { AxisRef } from "../references/axis-refs.ts";
import type { FaceRef } from "../references/face-and-edge-refs.ts";

import type { ComponentRef } from "./part-ref.ts";

export type { ComponentRef } from "./part-ref.ts";

export interface AssemblyComponent {
  readonly id: string;
  readonly name: string;
  /** The Items folder that holds its bodies. */
  readonly folderId: string;
  readonly grounded?: boolean;
  readonly print?: "separate" | "inPlace";
}

/**
 * The type below is derived from this list, so a kind added here belongs to both.
 */
export const JOINT_KINDS = ["fixed", "revolute", "slider", "cylindrical", "screw"] as const;
export type JointKind = (typeof JOINT_KINDS)[number];

/**
 * The type doesn't ensure that `lo` is at most `hi`.
 */
export type Range = readonly [lo: number, hi: number];
export type JointAxis = { readonly kind: "face"; readonly face: FaceRef } | AxisRef;

export interface ResolvedAxis {
  readonly origin: Vec3;
  readonly direction: Vec3;
}

/** A cylindrical joint has `turn` and `travel`, the other moving kinds `value`. */
export type JointLimits = Readonly<Partial<Record<"value" | "turn" | "travel", Range>>>;

export interface AssemblyJoint {
  readonly id: string;
  readonly name: string;
  readonly kind: JointKind;
  /**
   * Both ends are references to parts, so they can name a copy made by an instance step as well as
   * a component.
   */
  readonly parent: ComponentRef;
  readonly child: ComponentRef;
  /** Every kind but "fixed" has one. */
  readonly axis?: JointAxis;
  /** The axis as last resolved. */
  readonly lastAxis?: ResolvedAxis;
  /**
   * Each entry may be absent by itself, so one freedom of a cylindrical joint can have a range
   * without the other.
   */
  readonly limits?: JointLimits;
  readonly lead?: number;
  readonly hand?: "right" | "left";
  readonly screwOnId?: string;
  readonly suppressed?: boolean;
}

export interface AssemblyCoupling {
  readonly id: string;
  readonly name: string;
  /** Ratio by degree of freedom. */
  readonly gears: Readonly<Record<string, number>>;
  readonly limits?: Range;
}

export interface AssemblyPose {
  readonly id: string;
  readonly name: string;
  /** Position by degree of freedom. */
  readonly values: Readonly<Record<string, number>>;
}

export interface Assembly {
  readonly components: readonly AssemblyComponent[];
  readonly joints: readonly AssemblyJoint[];
  readonly couplings: readonly AssemblyCoupling[];
  readonly poses: readonly AssemblyPose[];
}

/** The three parts are replaced one by one and compared by identity. */
export interface AssemblyDocument {
  readonly assembly: Assembly;
  readonly motionStudies: readonly MotionStudy[];
  readonly explodeViews: readonly ExplodeView[];
}

export const EMPTY_ASSEMBLY: Assembly = { components: [], joints: [], couplings: [], poses: [] };
/**
 * Holds the same `EMPTY_ASSEMBLY` object, so a comparison by identity finds the two equal.
 */
export const EMPTY_ASSEMBLY_DOCUMENT: AssemblyDocument = {
  assembly: EMPTY_ASSEMBLY,
  motionStudies: [],
  explodeViews: [],
};

/**
 * One element of any kind is enough to make it count as filled, even a pose without components.
 */
export const isEmptyAssembly = ({ components, joints, couplings, poses }: Assembly): boolean =>
  [components, joints, couplings, poses].every((elements) => elements.length === 0);
