/*
 * Builds the rows of a revolve step's history card. The path choice decides what follows: a plain
 * revolve shows one angle row, a helix shows pitch, turns, height, angle and hand. Each editable
 * row carries a function that turns the typed value or choice into a change of the step. The step
 * stores only the pitch, turns and hand of a helix, so height and angle are derived from these and
 * written back to them.
 */
import { round3 } from "#foundation/basics/math/round3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { Helix, RevolveFeature } from "#foundation/model/feature-kinds/modeling/revolve.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import { axisWords } from "#interface/history-cards/reference-words.ts";
import type { NumberRow, StepRow } from "#interface/history-cards/step-row.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

import { profileOperationRow } from "../operation/profile-operation-row.ts";

import { defaultHelix, helixHeight, withHand } from "./helix.ts";
import { REVOLVE_PATH_LABELS } from "./options.ts";
import { revolveWay } from "./way.ts";

const FIRST_PITCH_MM = 5;

export function revolveRows(step: RevolveFeature, state: DraftSource): readonly StepRow[] {
  const angleRow: NumberRow = { label: "Angle", unit: "°", value: step.angle, patch: (angle) => ({ angle }) };
  return [
    stepChoice(step, {
      label: "Path",
      purpose: "path",
      value: step.helix ? "helix" : "revolve",
      labels: REVOLVE_PATH_LABELS,
      // Choosing the plain path clears the helix. The step's angle isn't touched, so its row comes
      // back with the value it had.
      choose: (path) => ({ helix: path === "helix" ? firstHelix(step, state.evaluation) : undefined }),
    }),
    ...(step.helix ? helixRows(step, step.helix) : [angleRow]),
    { note: `About the ${axisWords(step.axis)}` },
    profileOperationRow(step, [step.profile], state, () => revolveWay(step, state.evaluation)),
  ];
}

/** Never so flat that the turns of a tall profile overlap. */
function firstHelix(step: RevolveFeature, evaluation: EvaluationResult): Helix {
  const { pitch, turns } = defaultHelix(evaluation, step);
  // A default pitch of 3 becomes 5, one of 12 stays. Only pitch and turns are taken over, so a
  // helix started here reads as right-handed.
  return { pitch: Math.max(FIRST_PITCH_MM, pitch), turns };
}

function helixRows(step: RevolveFeature, helix: Helix): readonly StepRow[] {
  const { pitch, turns } = helix;
  const height = helixHeight(helix);
  // Spreads the whole helix first, so an edit of one value keeps the others and the hand.
  const patch = (changes: Partial<Helix>) => ({ helix: { ...helix, ...changes } });
  return [
    { label: "Pitch", unit: "mm", value: pitch, patch: (value) => patch({ pitch: value }) },
    { label: "Turns", unit: "", value: turns, patch: (value) => patch({ turns: value }) },
    {
      label: "Height",
      unit: "mm",
      value: height,
      // The pitch stays and the turns follow: at a pitch of 5, a height of 20 gives 4 turns. A
      // pitch of 0 can't reach any height by turning, so the edit changes nothing instead of
      // dividing by zero.
      patch: (value) => (pitch === 0 ? {} : patch({ turns: value / Math.abs(pitch) })),
    },
    {
      label: "Angle",
      unit: "°",
      value: round3(turns * 360),
      // Keeps the height and spreads it over the new turns: with pitch 10 and height 20, typing
      // 1440 gives 4 turns at pitch 5. The sign of the typed angle is dropped, while that of the
      // pitch is kept.
      patch(value) {
        const wanted = Math.abs(value) / 360;
        // No turns would mean a division by zero below, so the edit is ignored.
        if (wanted === 0) return {};
        // Without any height there is none to keep, and the pitch would be lost.
        return patch({ turns: wanted, pitch: height === 0 ? pitch : (Math.sign(pitch) * height) / wanted });
      },
    },
    stepChoice(step, {
      label: "Hand",
      purpose: "handedness",
      value: helix.leftHanded ? "left" : "right",
      labels: { right: "Right-handed", left: "Left-handed" },
      choose: (hand) => ({ helix: withHand(helix, hand) }),
    }),
  ];
}
