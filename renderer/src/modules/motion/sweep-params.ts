/*
 * Builds sweep options from untyped parameters. A field of the wrong type, or a number that is not
 * finite, is left out as if it had not been given, and no error is raised. `pose` is passed on as
 * `base`, and body ids become strings.
 */
import { numbersIn } from "#foundation/basics/values/fields-of.ts";
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { MotionSweepOptions } from "./sweep/sweep-motion.ts";

type Params = Readonly<Record<string, unknown>>;

/** From the parameters of an API request or of a stored check. */
export const sweepOptionsOf = ({
  dof,
  study,
  from,
  to,
  minClearance,
  step,
  sampleEvery,
  pose,
  bodyIds,
}: Params): MotionSweepOptions => ({
  ...(isString(dof) && { dof }),
  ...(isString(study) && { study }),
  ...(isFiniteNumber(from) && { from }),
  ...(isFiniteNumber(to) && { to }),
  ...(isFiniteNumber(minClearance) && { minClearance }),
  ...(isFiniteNumber(step) && { step }),
  ...(isFiniteNumber(sampleEvery) && { sampleEvery }),
  ...(isRecord(pose) && { base: numbersIn(pose) }),
  ...(Array.isArray(bodyIds) && { bodyIds: bodyIds.map(String) }),
});
