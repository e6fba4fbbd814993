import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** Of two targets that are about equally near, the one of the higher rank is meant. */
const SNAP_RANKS = {
  face: 11,
  parallel: 11,
  perpendicular: 10,
  fillet: 10,
  edge: 9,
  vertex: 8,
  centre: 7,
  midpoint: 6,
  value: 5,
  start: 4,
  grid: 1,
} as const;

export type SnapKind = keyof typeof SNAP_RANKS;

export const snapRank = (kind: SnapKind): number => SNAP_RANKS[kind];

export type SnapRef =
  | { readonly bodyId: string; readonly faceKey: string }
  | { readonly bodyId: string; readonly edgeKey: string };

/** A value that means something in the model. */
export interface SnapTarget {
  /** In the unit of what is dragged. */
  readonly value: number;
  readonly kind: SnapKind;
  /** Tells the user what is reached. */
  readonly label: string;
  readonly ref?: SnapRef;
  readonly anchor?: Vec3;
}

export interface SnapResult {
  readonly value: number;
  /** Null when the value is as it was. */
  readonly target: SnapTarget | null;
}

/** The target of the last move stays until the pointer is this many times the snap radius away. */
const SNAP_HYSTERESIS = 1.5;
/** Distances on the screen that differ by no more count as equal. */
const TIE_PX = 2;

/** A target, and how far from the pointer it is seen. */
export interface NearTarget {
  readonly target: SnapTarget;
  readonly distancePx: number;
}

export function nearerTarget(best: NearTarget | null, other: NearTarget): NearTarget {
  if (!best || other.distancePx + TIE_PX < best.distancePx) return other;
  const isTie = other.distancePx <= best.distancePx + TIE_PX;
  return isTie && snapRank(other.target.kind) > snapRank(best.target.kind) ? other : best;
}

/** The target of the last move gives way only to one that is clearly nearer. */
export const keepsHeld = (held: NearTarget, best: NearTarget | null, radiusPx: number): boolean =>
  held.distancePx <= radiusPx * SNAP_HYSTERESIS && (!best || best.distancePx + TIE_PX >= held.distancePx);

const MERGE_TOLERANCE = 1e-4;

/** Sorted by value; of equal values only the target of the highest rank is left. */
export function mergeTargets(targets: readonly SnapTarget[]): readonly SnapTarget[] {
  const sorted = targets.toSorted((a, b) => a.value - b.value || snapRank(b.kind) - snapRank(a.kind));
  const merged: SnapTarget[] = [];
  for (const target of sorted) {
    const last = merged.at(-1);
    if (!last || target.value - last.value > MERGE_TOLERANCE) merged.push(target);
    else if (snapRank(target.kind) > snapRank(last.kind)) merged[merged.length - 1] = target;
  }
  return merged;
}
