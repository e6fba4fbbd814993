/*
 * Describes the sweep step to callers of the API: its parameters, their limits and what holds when
 * one is left out. The limits are the constants that the tool's handles clamp to, so both ways of
 * making a sweep share one range.
 */
import { defRef, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import {
  MAX_SWEEP_SCALE,
  MAX_SWEEP_TWIST,
  MIN_SWEEP_SCALE,
  SWEEP_CORNERS,
  SWEEP_PROFILE_POSITIONS,
} from "#foundation/model/feature-kinds/modeling/sweep.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { OPERATION_PARAMS } from "../api/shared-params.ts";

/**
 * Only `profile` and `path` are required by name at the end. "auto" is put in front of the shared
 * positions as the default, and `corner` has no default, so leaving it out is a state of its own.
 * The defaults have to agree with how a step without these fields is read, such as `twist` 0 and
 * `scale` 1.
 */
export const sweepApi: ApiFeatureKindSpec = {
  label: "Sweep",
  summary:
    'Sweeps a profile (without holes) along a path (edge chain, sketch region outline, sketch curves or straight line); New/Join/Cut. Options: `orientation` "parallel" keeps the profile parallel to itself (default: normal to the path), `twist` turns it (degrees, start to end), `scale` is its size at the end (linear), `corner` "mitre" or "round" joins sharp path corners. `profilePosition`: where the profile sits on the path — "auto" (it stays where it is; sketch-curve paths start at the end nearer it), "intersection" (where the path crosses the profile plane; the sweep covers the whole path both ways), "closestPoint" (the profile moves to the nearest path point, turned normal to the path; whole path both ways) or "closestEndpoint" (moved to the nearer path end; the sweep starts there).',
  params: objectSchema(
    {
      profile: defRef("ExtrudeProfile"),
      path: defRef("PathRef"),
      profilePosition: { enum: ["auto", ...SWEEP_PROFILE_POSITIONS], default: "auto" },
      orientation: { enum: ["normal", "parallel"], default: "normal" },
      twist: { type: "number", minimum: -MAX_SWEEP_TWIST, maximum: MAX_SWEEP_TWIST, default: 0 },
      scale: { type: "number", minimum: MIN_SWEEP_SCALE, maximum: MAX_SWEEP_SCALE, default: 1 },
      corner: { enum: SWEEP_CORNERS },
      ...OPERATION_PARAMS,
    },
    ["profile", "path"],
  ),
};
