/*
 * Measures how far a relief lies from a reference mesh or body and returns the figures without
 * changing the document. The handler gathers both shapes and leaves the sampling and statistics to
 * a job.
 */
import { objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";

import { meshOrBodyTriangles } from "./find-triangles.ts";
import { reliefMethod, requireRelief, type ReliefParams } from "./relief-method.ts";
import { percentileSchema, positive, reliefIdSchema, text } from "./schemas.ts";

interface CompareParams {
  readonly against: string;
  /**
   * Its default of 75 equals the one for a mesh source in relief.create; if they differed, a
   * relief compared with its own source would be sampled in another way.
   */
  readonly percentile?: number;
  /**
   * Counts to both sides: at 0.5, a deviation of -0.4 mm is within it and 0.6 mm is not.
   */
  readonly tolerance?: number;
}

export const COMPARE_METHOD = reliefMethod({
  kind: "query",
  summary:
    "The deviation of a relief from a reference (a mesh or a kernel body), sampled as relief.create samples a mesh: per inside sample relief minus reference in mm, with mean, RMS, largest and 95th percentile of the absolute value, and coverage.",
  params: objectSchema(
    {
      reliefId: reliefIdSchema,
      against: text("Reference mesh id, `mesh:` or `body:` id."),
      percentile: percentileSchema,
      tolerance: positive("Share of samples within ± this (mm).", 0.5),
    },
    ["reliefId", "against"],
  ),
  result:
    "{reliefId, against, samples, covered, coverage, meanMm, rmsMm, maxAbsMm, p95AbsMm, withinTolerance, aboveMm: max, belowMm: min}",
  async run(context, { reliefId, against, percentile = 75, tolerance = 0.5 }: ReliefParams<CompareParams>) {
    const { relief, mesh } = requireRelief(reliefId);
    const reference = await meshOrBodyTriangles(context, against, mesh);
    const { deviation } = await context.runJob({ type: "compare", relief, reference, percentile, tolerance });
    return { reliefId, against, ...deviation };
  },
});
