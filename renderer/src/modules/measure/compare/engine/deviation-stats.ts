/*
 * Holds the points of one surface against another and boils the signed deviations down to
 * statistics. A `Direction` says which surface supplies the points and which the distances. The
 * random samples alone feed the averages and shares, while vertices and centroids join only the
 * search for the peak.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { distanceToTree, isNearTree } from "#foundation/geometry/triangles/tree/tree-closest.ts";

import type { DeviationStats } from "./compare-types.ts";
import type { StageProgress } from "./stage-progress.ts";
import { signedDistance, type SurfaceIndex } from "./surface-index.ts";
import { triangleCentroids } from "./surface-points.ts";

/** One surface held against the other. */
export interface Direction {
  readonly source: SurfaceIndex;
  readonly target: SurfaceIndex;
  /** Makes positive what the body has too much. */
  readonly sign: 1 | -1;
}

/** Adding zero keeps -0 out. */
export const deviationAt = ({ target, sign }: Direction, x: number, y: number, z: number): number =>
  sign * signedDistance(target, x, y, z) + 0;

export function deviationStats(
  direction: Direction,
  samples: Float64Array,
  tolerance: number,
  progress: StageProgress,
): DeviationStats {
  const { mesh } = direction.source;
  const { tree } = direction.target;
  // The corners of a small hole lie on the other surface, and hardly a sample meets its wall: the centroids do.
  const others = [mesh.positions, triangleCentroids(mesh)];
  const total = (samples.length + mesh.positions.length + mesh.indices.length) / 3;
  const signed = new Float64Array(samples.length / 3);
  let done = 0;
  let max = -1;
  let maxAt: Vec3 = [0, 0, 0];
  // The samples go first: they fill `signed`, and the peak they set lets most later work be a
  // cheap nearness test.
  for (const points of [samples, ...others]) {
    for (let at = 0; at < points.length; at += 3) {
      progress(done++, total);
      const x = points[at] ?? 0;
      const y = points[at + 1] ?? 0;
      const z = points[at + 2] ?? 0;
      let size = -1;
      if (points === samples) size = Math.abs((signed[at / 3] = deviationAt(direction, x, y, z)));
      else if (max < 0 || !isNearTree(tree, x, y, z, max)) size = distanceToTree(tree, x, y, z);
      if (size > max) [max, maxAt] = [size, [x, y, z]];
    }
  }

  // Typed arrays sort by number. With 101 samples, p95 is the entry at index 95.
  const sizes = signed.map(Math.abs).toSorted();
  // Dividing by at least 1 makes the means 0, not NaN, when there are no samples.
  const meanOf = (value: (deviation: number) => number): number =>
    signed.reduce((sum, deviation) => sum + value(deviation), 0) / Math.max(1, signed.length);
  return {
    max,
    maxSigned: deviationAt(direction, ...maxAt),
    maxAt,
    mean: meanOf(Math.abs),
    rms: Math.sqrt(meanOf((deviation) => deviation * deviation)),
    p95: sizes[Math.round(0.95 * (sizes.length - 1))] ?? 0,
    meanSigned: meanOf((deviation) => deviation),
    within: meanOf((deviation) => Number(Math.abs(deviation) <= tolerance)),
    samples: signed.length,
  };
}
