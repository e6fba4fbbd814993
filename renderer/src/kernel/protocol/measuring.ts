import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** One side of a distance: a free point, or something of the model. */
export type DistanceTarget =
  | { readonly kind: "point"; readonly point: Vec3 }
  | { readonly kind: "body"; readonly bodyId: string }
  /** The key may be a former one. */
  | { readonly kind: "face"; readonly bodyId: string; readonly faceKey: string }
  | { readonly kind: "edge"; readonly bodyId: string; readonly edgeKey: string };

export interface DistanceResult {
  readonly distance: number;
  readonly pointA: Vec3;
  readonly pointB: Vec3;
}

/** Two bodies, by id. */
export interface BodyPair {
  readonly a: string;
  readonly b: string;
}

export interface ClearanceRequest {
  readonly pairs: readonly BodyPair[];
  /** False leaves out the volumes of overlaps. */
  readonly overlap?: boolean;
  /** Pairs that are not begun within this time are skipped. */
  readonly budgetMs?: number;
  /** Where bodies stand: a rigid, column-major matrix of 16 numbers by body id. */
  readonly poses?: Readonly<Record<string, readonly number[]>>;
  /** Settles pairs on the meshes of the bodies where that is certain enough. */
  readonly meshBound?: { readonly maxVolume?: number; readonly overlapAbove?: number };
  /** Also asks whether the bodies `a` can go along this vector without sharing more than `maxVolume` with theirs. */
  readonly way?: Vec3;
  /** The answer goes into a file, which is still written when another project is opened. */
  readonly forFile?: boolean;
}

export interface ClearancePair extends BodyPair {
  /** 0 for bodies that touch or overlap. */
  readonly distance: number;
  readonly pointA: Vec3;
  readonly pointB: Vec3;
  readonly relation: "clear" | "contact" | "overlap";
  readonly overlapVolume: number | null;
  readonly overlapCenter?: Vec3;
  readonly ms: number;
  /** The numbers are bounds, not exact. */
  readonly bound?: true;
  /** It was asked for, and is certain. */
  readonly isWayFree?: true;
}

export interface ClearanceResult {
  readonly pairs: readonly ClearancePair[];
  readonly skipped: readonly BodyPair[];
  readonly ms: number;
}

export interface ComparisonRequest {
  readonly pairs: readonly BodyPair[];
  /** So many of the steps are a History of its own, which makes the bodies `a`; those after them make the bodies `b`. */
  readonly stepsOfA?: number;
  /** Of the meshes whose distance is taken, in millimetres. */
  readonly tolerance?: number;
}

export interface BodyComparison extends BodyPair {
  readonly volumeA: number;
  readonly volumeB: number;
  /** Volumes; NaN where the boolean fails. */
  readonly aMinusB: number;
  readonly bMinusA: number;
  /** How far a vertex of either mesh lies from the other at most, and where. */
  readonly hausdorff: number;
  readonly worst: Vec3 | null;
  readonly tolerance: number;
  readonly samples: number;
  readonly ms: number;
}

export interface ComparisonResult {
  readonly pairs: readonly BodyComparison[];
  readonly ms: number;
}
