/*
 * Turns pattern settings into a flat list of instances, each with its grid place and the placement
 * steps that lead there from the source. Linear patterns add up the offsets of one to three
 * directions, while circular ones turn about an axis or carry the centre round it. Limits are
 * checked on the way, and a broken one throws a FeatureError. The main count is expected to have
 * passed checkCount already, as only the counts of further directions are checked here.
 */
import {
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
  composePlacements,
  shiftSteps,
  transformPointBy,
  turnSteps,
  type PlacementStep,
} from "#foundation/geometry/placement.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type {
  CircularPattern,
  GridPlace,
  LinearPattern,
  PatternRow,
} from "#foundation/model/feature-kinds/modeling/pattern.ts";
import type { AxisLine, AxisRef } from "#foundation/model/references/axis-refs.ts";
import { MAX_PATTERN_COUNT } from "#foundation/model/sketch/sketch.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";

/**
 * Bounds the product of the counts of a linear pattern, not a single direction.
 */
const MAX_INSTANCES = 1000;
/**
 * In degrees, and compared without regard to sign.
 */
const MIN_ANGLE = 0.1;
const PARALLEL = 1e-6;

export interface PatternInstance {
  readonly place: GridPlace;
  /** The centre of what is copied matters only where copies go round without turning. */
  readonly steps: (centre: () => Vec3) => readonly PlacementStep[];
}

type AxisOf = (ref: AxisRef) => AxisLine;

/** All instances, the source first; the first direction runs fastest. */
export function patternInstances(pattern: LinearPattern | CircularPattern, axisOf: AxisOf): readonly PatternInstance[] {
  return pattern.kind === "linear" ? linearInstances(pattern, axisOf) : circularInstances(pattern, axisOf);
}

export function checkCount(count: number, least: number, what: string): void {
  // The negated test also refuses NaN and fractions.
  if (!(Number.isInteger(count) && count >= least && count <= MAX_PATTERN_COUNT)) {
    throw new FeatureError(`${what} count must be a whole number from ${least} to ${MAX_PATTERN_COUNT}`);
  }
}

interface Row {
  readonly dir: Vec3;
  /** Of each instance from the first. */
  readonly offsets: readonly Vec3[];
}

function linearInstances(pattern: LinearPattern, axisOf: AxisOf): readonly PatternInstance[] {
  // Shared by the calls of rowOf: 20 by 20 gives 400, and a third direction of 3 would make 1200
  // and be refused before its offsets are built.
  let total = 1;
  function rowOf({ direction, count, spacing }: PatternRow): Row {
    total *= count;
    if (total > MAX_INSTANCES) throw new FeatureError(`A pattern makes at most ${MAX_INSTANCES} instances`);
    // A total of 60 over 4 instances has three gaps, so the pitch is 20.
    const pitch = pattern.spacingMode === "total" && count > 1 ? spacing / (count - 1) : spacing;
    // A negative spacing is allowed and runs against the direction. With a count of 1 the spacing
    // has no effect, so it isn't checked.
    if (count > 1 && !(Math.abs(pitch) >= MIN_FEATURE_SIZE)) {
      throw new FeatureError(`Pattern spacing must be at least ${MIN_FEATURE_SIZE} mm`);
    }
    const { dir } = axisOf(direction);
    return { dir, offsets: Array.from({ length: count }, (_, index) => vecScale(dir, pitch * index)) };
  }

  const first = rowOf(pattern);
  if (pattern.second) checkCount(pattern.second.count, 1, "The second direction");
  const second = pattern.second && rowOf(pattern.second);
  const across = second && vecCross(first.dir, second.dir);
  if (across && vecLength(across) < PARALLEL) throw new FeatureError("The two pattern directions must differ");
  if (pattern.third && !second) throw new FeatureError("A third pattern direction needs a second one");
  if (pattern.third) checkCount(pattern.third.count, 1, "The third direction");
  const third = pattern.third && rowOf(pattern.third);
  // Normalizing takes out the angle between the first two directions, leaving how far the third
  // one rises from their plane.
  if (across && third && Math.abs(vecDot(vecNormalize(across), third.dir)) < PARALLEL) {
    throw new FeatureError("The third pattern direction must leave the plane of the other two");
  }

  // Stands in for a missing direction, so that its loop runs once and adds nothing.
  const single: readonly Vec3[] = [[0, 0, 0]];
  return (third?.offsets ?? single).flatMap((layer, k) =>
    (second?.offsets ?? single).flatMap((row, j) =>
      first.offsets.map((column, i): PatternInstance => ({
        place: [i, j, k],
        steps: () => shiftSteps(vecAdd(column, vecAdd(row, layer))),
      })),
    ),
  );
}

function circularInstances(pattern: CircularPattern, axisOf: AxisOf): readonly PatternInstance[] {
  const { count, angle, uniform } = pattern;
  if (!(Math.abs(angle) >= MIN_ANGLE && Math.abs(angle) <= 360)) {
    throw new FeatureError(`Pattern angle must be between ${MIN_ANGLE}° and 360°`);
  }
  const pitch = anglePitch(pattern);
  if (Math.abs(pitch * (count - 1)) > 360 + 1e-9) {
    throw new FeatureError("The instances would go round more than once; use a smaller angle or count");
  }
  const { point, dir } = axisOf(pattern.axis);
  return Array.from({ length: count }, (_, i) => {
    const turn = turnSteps(point, dir, pitch * i);
    // With the axis Z through the origin, a quarter turn takes a centre at [10, 0, 0] to [0, 10,
    // 0], so the copy shifts by [-10, 10, 0] and keeps its orientation.
    const carry = (centre: Vec3) => shiftSteps(vecSub(transformPointBy(composePlacements(turn), centre), centre));
    return { place: [i, 0, 0], steps: (centre) => (uniform ? carry(centre()) : turn) };
  });
}

/** A full turn leaves a gap after the last copy, which would otherwise land on the source. */
function anglePitch({ count, angle, angleMode }: CircularPattern): number {
  if (angleMode === "spacing") return angle;
  // 360° for 6 instances gives steps of 60°, and 180° for 4 also gives 60°, with the last copy at
  // 180°.
  return Math.abs(angle) >= 360 - 1e-9 ? 360 / count : angle / (count - 1);
}
