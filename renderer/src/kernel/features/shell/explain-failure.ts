import { FeatureError } from "#kernel/library/kernel-errors.ts";

import { losesWall } from "./checks/room-for-walls.ts";
import type { ShellJob } from "./shell-job.ts";

/** In millimetres: walls that fit into anything worth hollowing. Beside free-form faces the thinnest may still fail. */
const THIN = [0.1, 0.4];
const EXPLAINING_LIMIT_MS = 20_000;
/** Whoever waited that long for the failure wouldn't wait twice as long again to have it explained. */
const LONG_MS = 1000;
const TOO_LONG_MS = 5000;

interface Failure {
  readonly error: FeatureError;
  readonly tookMs: number;
}

/** Ends the step. Advice to make the walls thinner is wrong where the library can't build any along these faces. */
export function explainFailure(
  { context, request, options: { thickness, outward } }: ShellJob,
  { error, tookMs }: Failure,
  build: (thickness: number) => unknown,
): never {
  const thinner = THIN.filter((thin) => thin < thickness);
  if (request.thicknesses.size > 0 || thinner.length === 0) throw error;
  if (tookMs > TOO_LONG_MS) throw new FeatureError(`${error.message}, or open other faces`, error.refs);
  if (tookMs > LONG_MS && !outward && losesWall(context, request, thickness)) throw error;
  // Along some faces the library never comes back, and the step has failed anyway.
  context.clock.limit(EXPLAINING_LIMIT_MS, "try a thinner wall");
  if (thinner.slice(tookMs > LONG_MS ? -1 : 0).some((thin) => succeeds(() => build(thin)))) throw error;
  return context.fail(
    "Shell failed: the kernel can't build walls along these faces, however thin; open other faces, or shape the sides another way",
  );
}

function succeeds(build: () => unknown): boolean {
  try {
    build();
    return true;
  } catch (error) {
    if (!(error instanceof FeatureError)) throw error;
    return false;
  }
}
