/*
 * Shapes motion results for the agent API: sweep reports and matrices are rounded, and evaluated
 * bodies are reduced to their boxes at the pose. Boxes of moved bodies are measured on the
 * transformed vertices, and the common box is then built from the rounded single ones.
 */
import { rigidTransformOf, transformPointBy } from "#foundation/geometry/placement.ts";
import type { BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import { boundsOfCoordinates } from "#foundation/model/evaluation/face-bounds.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { visibleBodiesBounds, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { round6, roundPoint6 } from "#interface/agent-api/references/rounding.ts";

import type { MotionSweepReport } from "../sweep/sweep-motion.ts";

/**
 * Null stands for a value that does not exist and has to stay null, not become a number.
 */
const roundIfAny = (value: number | null): number | null => (value === null ? null : round6(value));

/**
 * Takes out the nested parts to round them one by one; fields not named here pass through
 * unchanged. The duration is rounded to whole milliseconds.
 */
export const roundSweepResult = ({
  firstViolation: first,
  pairs,
  ...report
}: MotionSweepReport): MotionSweepReport => ({
  ...report,
  lowerBound: roundIfAny(report.lowerBound),
  minDistance: roundIfAny(report.minDistance),
  firstViolation: first && {
    ...first,
    at: round6(first.at),
    lastClear: roundIfAny(first.lastClear),
    distance: round6(first.distance),
  },
  pairs: pairs.map((pair) => ({
    ...pair,
    minDistance: roundIfAny(pair.minDistance),
    minAt: roundIfAny(pair.minAt),
    lowerBound: roundIfAny(pair.lowerBound),
  })),
  ms: Math.round(report.ms),
});

/** Of its vertices, which is tighter than its box turned; in 64 bits, which `moveMesh` would not keep. */
function placedBounds(body: ResultBody, matrix: readonly number[]): Bounds {
  const placement = rigidTransformOf(matrix);
  // `from` makes a copy, so the mesh of the evaluation is not moved.
  const moved = Float64Array.from(body.mesh.positions);
  // Positions lie flat as x, y, z, so the second vertex begins at index 3. Each one is written
  // back to its own place.
  for (let at = 0; at < moved.length; at += 3) {
    moved.set(transformPointBy(placement, [moved[at] ?? 0, moved[at + 1] ?? 0, moved[at + 2] ?? 0]), at);
  }
  // A body without vertices has no bounds to measure and keeps its stored box.
  return boundsOfCoordinates(moved) ?? body;
}

export function placedBodiesPayload(evaluated: readonly ResultBody[], transforms: BodyTransforms) {
  const bodies = evaluated.map((body) => {
    const matrix = transforms.get(body.id);
    // A body without a matrix has not been moved, so its stored box holds.
    const { min, max } = matrix ? placedBounds(body, matrix) : body;
    return { id: body.id, min: roundPoint6(min), max: roundPoint6(max) };
  });
  return { bounds: visibleBodiesBounds(bodies, [], null), bodies };
}

/**
 * A Map would turn into an empty object in JSON, hence the plain one keyed by body id.
 */
export const transformsPayload = (transforms: BodyTransforms) =>
  Object.fromEntries([...transforms].map(([id, matrix]) => [id, matrix.map(round6)]));
