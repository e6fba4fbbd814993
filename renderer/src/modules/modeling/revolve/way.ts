/*
 * Describes the way a revolved or helical profile travels, as a few placements of that profile
 * along it. Each share of the way gets a turn about the axis line and, for a helix, a shift along
 * it.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecScale } from "#foundation/basics/math/vec3.ts";
import { composePlacements } from "#foundation/geometry/placement.ts";
import { axisLine } from "#foundation/model/evaluation/axis-line.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";

import { SHARES_OF_WAY, type Passage } from "../operation/body-in-way.ts";

import type { RevolveDraft } from "./draft.ts";

/** More turns of a helix than these would need more places to show all sides of it. */
const MOST_TURNS = 5;

export function revolveWay(
  { profile, axis, angle, helix }: Pick<RevolveDraft, "profile" | "axis" | "angle" | "helix">,
  evaluation: EvaluationResult,
): readonly Passage[] {
  const line = axis && axisLine(evaluation, axis);
  // Without an axis, or with one that can't be found in the evaluated model, there is no way to
  // describe.
  if (!line) return [];
  const { point, dir } = line;
  // Eight left-handed turns at pitch 4 are cut to five and give -1800 degrees.
  const degrees = helix
    ? 360 * Math.min(helix.turns, MOST_TURNS) * (helix.leftHanded ? -1 : 1) * Math.sign(helix.pitch)
    : angle;
  // The rise isn't cut with the turns: the same helix still climbs its full 32, so the places
  // cover the whole height.
  const rise = helix ? helix.pitch * helix.turns : 0;
  const places = SHARES_OF_WAY.map((share) =>
    composePlacements([
      { kind: "rotate", point, axis: dir, angle: toRadians(degrees * share) },
      { kind: "translate", vector: vecScale(dir, rise * share) },
    ]),
  );
  return [{ profile, places }];
}
