import { withSplinedSweeps } from "#kernel/operations/shape-operations.ts";

import type { ShellJob } from "../shell-job.ts";

import { smallEdgesOf } from "./without-small-edges.ts";

/**
 * The job for taking small edges off a solid whose sides are ellipses or free curves, extruded or revolved. Null without
 * such edges or sides.
 */
export async function alongSplines(job: ShellJob): Promise<ShellJob | null> {
  const { context, request, options } = job;
  if (options.outward || smallEdgesOf(job).removed.size === 0) return null;
  const solid = await withSplinedSweeps(context, request.solid).catch((error: unknown) => {
    if (context.isFailure(error)) throw error;
    return null;
  });
  return solid && { ...job, options: { ...options, splined: { ...request, solid } } };
}
