/*
 * Samples a reference mesh on the relief's own grid and reduces the height differences to a few
 * figures in mm. The mask settles which samples count; a NaN on either side leaves a sample
 * counted but not covered, so the coverage tells how much of the relief the other figures rest on.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";

import { reliefMask } from "../grid/inside-mask.ts";
import type { PlacedMesh } from "../grid/plane-space.ts";
import { rasterizeMesh } from "../grid/rasterize-mesh.ts";
import type { Relief } from "../relief.ts";

export interface ReliefComparison {
  readonly relief: Relief;
  readonly reference: PlacedMesh;
  readonly percentile: number;
  readonly tolerance: number;
}

/** How far the relief stands above the reference, over the samples inside its outline where both have a height. */
export function compareRelief({ relief, reference, percentile, tolerance }: ReliefComparison): Record<string, number> {
  const { heights } = rasterizeMesh(relief, relief.frame, reference, { percentile, facing: "up" });
  const mask = reliefMask(relief);
  const sizes = new Float64Array(mask.length);
  let [samples, covered, within, sum, squares, above, below] = [0, 0, 0, 0, 0, -Infinity, Infinity];
  for (let k = 0; k < mask.length; k++) {
    if (!mask[k]) continue;
    samples++;
    const deviation = (relief.heights[k] ?? NaN) - (heights[k] ?? NaN);
    if (Number.isNaN(deviation)) continue;
    // Filled from the front, so the unused zeros at the end can be cut off before sorting.
    sizes[covered++] = Math.abs(deviation);
    if (Math.abs(deviation) <= tolerance) within++;
    sum += deviation;
    squares += deviation ** 2;
    above = Math.max(above, deviation);
    below = Math.min(below, deviation);
  }
  // Also catches an empty mask, where the coverage would be 0 / 0.
  if (covered === 0) return { samples, covered, coverage: 0 };
  // The 95th percentile is read from it by rank: of 11 covered samples it takes index floor(9.5) =
  // 9.
  const sorted = sizes.subarray(0, covered).toSorted();
  return {
    samples,
    covered,
    coverage: roundTo(covered / samples, 4),
    meanMm: roundTo(sum / covered, 4),
    rmsMm: roundTo(Math.sqrt(squares / covered), 4),
    maxAbsMm: roundTo(Math.max(above, -below), 4),
    p95AbsMm: roundTo(sorted[Math.floor(0.95 * (covered - 1))] ?? 0, 4),
    withinTolerance: roundTo(within / covered, 4),
    aboveMm: roundTo(above, 4),
    belowMm: roundTo(below, 4),
  };
}
