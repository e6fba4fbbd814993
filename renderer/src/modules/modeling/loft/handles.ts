/*
 * Builds the controls shown in the view for a loft draft: a magnitude chip at each end with a
 * condition, and an arc on the later profiles that turns the connector. They are derived from the
 * draft and the evaluation and hold nothing themselves; a change goes through `apply`, which
 * returns a new draft.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecDistance, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { profileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import { MAX_LOFT_MAGNITUDE, MIN_LOFT_MAGNITUDE } from "#foundation/model/feature-kinds/modeling/loft.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";

import { clampTurn, perpendicularOf, pointAlong } from "../axes-and-planes/about-axis.ts";

import { loftConnectorPoints, onwardOutlines } from "./connectors.ts";
import { connectorFields, type LoftDraft } from "./draft.ts";
import { LOFT_ENDS, withMagnitude, type LoftEnd } from "./ends.ts";

type Handles = readonly DraftHandle<LoftDraft>[];

export const loftHandles = (draft: LoftDraft, evaluation: EvaluationResult): Handles => [
  ...(draft.periodic ? [] : LOFT_ENDS.flatMap((end) => magnitudeChip(draft, end, evaluation))),
  ...connectorArcs(draft, evaluation),
];

/**
 * Gives no chip while the end is G0 or its profile isn't evaluated, since there is then no value
 * or no place for it.
 */
function magnitudeChip(draft: LoftDraft, { end, label }: LoftEnd, evaluation: EvaluationResult): Handles {
  const condition = draft[end];
  const profile = draft.profiles.at(end === "start" ? 0 : -1);
  const outline = condition && profile && profileOutline(evaluation, profile);
  if (!outline) return [];
  return [
    {
      kind: "chip",
      id: `${end}Magnitude`,
      label: `${label} magnitude`,
      unit: "ratio",
      value: condition.magnitude ?? 1,
      at: pointAlong(outline.center, perpendicularOf(outline.normal), 6),
      // Clamping comes first, so that a typed 0 becomes the least magnitude; withMagnitude alone
      // would drop it and so fall back to 1.
      apply: (now, value) =>
        withFields(now, { [end]: withMagnitude(condition, clamp(value, MIN_LOFT_MAGNITUDE, MAX_LOFT_MAGNITUDE)) }),
    },
  ];
}

function connectorArcs({ profiles, connectors, connectorTurns }: LoftDraft, evaluation: EvaluationResult): Handles {
  const points = connectors?.[0];
  // Points held without turns can't be shown as angles, so they get no arcs.
  if (!points || !connectorTurns) return [];
  // Missing turns count as zero, so the empty list gives the points from which the arcs are
  // measured.
  const unturned = loftConnectorPoints(evaluation, profiles, []) ?? points;
  return onwardOutlines(evaluation, profiles).flatMap(({ center, normal }, index): Handles => {
    const [point, zero] = [points[index], unturned[index]];
    // The point on the first profile is the corner that the others follow, so it has no arc. A
    // point at the centre gives no radius.
    if (index === 0 || !point || !zero || vecDistance(point, center) < 1e-6) return [];
    return [
      {
        kind: "angle",
        id: `connector${index}`,
        label: `Connector on profile ${index + 1}`,
        unit: "deg",
        value: connectorTurns[index - 1] ?? 0,
        center,
        axis: normal,
        ref: vecNormalize(vecSub(zero, center)),
        radius: vecDistance(point, center),
        // Turns begin at the second profile, so the arc with index 2 sets turn 1: 45 degrees makes
        // [0, 0] into [0, 45]. Where the points can't be found, neither field changes.
        apply: (now, value) =>
          withFields(now, connectorFields(now, evaluation, connectorTurns.with(index - 1, clampTurn(value))) ?? {}),
      },
    ];
  });
}
