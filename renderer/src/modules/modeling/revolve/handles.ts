/*
 * Places the controls and the axis guide of a revolve in the view. Both need the axis as a line
 * and the outline of the profile, looked up afresh from the evaluation. The centre of the outline
 * decides where the controls sit.
 */
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { axisLine } from "#foundation/model/evaluation/axis-line.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { profileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import type { DraftGuides, DraftHandle } from "#store/tools/draft-tool.ts";

import { arcThrough, axisGuide, clampRevolveAngle } from "../axes-and-planes/about-axis.ts";

import type { RevolveDraft } from "./draft.ts";
import { helixHandles } from "./helix.ts";

export function revolveHandles(
  { profile, axis, angle, helix }: RevolveDraft,
  evaluation: EvaluationResult,
): readonly DraftHandle<RevolveDraft>[] {
  const line = axis && axisLine(evaluation, axis);
  const outline = profileOutline(evaluation, profile);
  if (!line || !outline) return [];
  const arc = arcThrough(outline.center, line);
  // Comes before the radius check, so a helix keeps its controls even when the centre lies on the
  // axis.
  if (helix) return helixHandles(helix, arc);
  // A centre on the axis describes no circle, so there is nothing to drag the angle along.
  if (arc.radius === 0) return [];
  return [
    {
      kind: "angle",
      id: "angle",
      label: "Revolve angle",
      unit: "deg",
      value: angle,
      ...arc,
      apply: (draft, value) => withFields(draft, { angle: clampRevolveAngle(value) }),
    },
  ];
}

export function revolveGuides({ profile, axis }: RevolveDraft, evaluation: EvaluationResult): DraftGuides {
  const line = axis && axisLine(evaluation, axis);
  const outline = profileOutline(evaluation, profile);
  if (!outline) return axisGuide(line);
  // The reach starts at 30, so the guide gets at least 45; an outline reaching 40 from its centre
  // gets 60.
  const reach = outline.points.reduce((most, point) => Math.max(most, vecDistance(point, outline.center)), 30);
  return axisGuide(line, outline.center, 1.5 * reach);
}
