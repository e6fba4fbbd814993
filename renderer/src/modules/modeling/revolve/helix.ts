/*
 * Works out the proportions of a helical revolve and offers four controls for them: height, angle,
 * pitch and turns. Only pitch, turns and hand are stored; height and angle are derived, so
 * changing either is translated back into the stored values. The sign of the pitch gives the
 * direction of the climb along the axis.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import { vecScale } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import { axisLine } from "#foundation/model/evaluation/axis-line.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { profileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import { MAX_HELIX_TURNS, type Helix } from "#foundation/model/feature-kinds/modeling/revolve.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";
import { HANDLE_REACH } from "#store/tools/handle-sizes.ts";

import { pointAlong, type Arc } from "../axes-and-planes/about-axis.ts";

import type { RevolveDraft } from "./draft.ts";
import { reachAlong } from "./infer-axis.ts";

/**
 * The lower limit also keeps the angle control from dividing by zero.
 */
const clampTurns = (turns: number): number => clamp(turns, 0.01, MAX_HELIX_TURNS);

export const helixHeight = ({ pitch, turns }: Helix): number => Math.abs(pitch) * turns;

/**
 * Right-handed is the unset state, so the field is dropped rather than set to false.
 */
export const withHand = (helix: Helix, hand: "left" | "right"): Helix =>
  withFields(helix, { leftHanded: hand === "left" || undefined });

/** Three turns that leave half the profile's height between them. */
export function defaultHelix(
  evaluation: EvaluationResult,
  { profile, axis }: Pick<RevolveDraft, "profile" | "axis">,
): Helix {
  const line = axis && axisLine(evaluation, axis);
  const points = profileOutline(evaluation, profile)?.points ?? [];
  // Without an axis or an outline the extent counts as 1, which gives a pitch of 1.5. An extent of
  // 4 gives 6, leaving a gap of 2; the pitch is at least 1.
  const [least, most] = line && points.length > 0 ? reachAlong(points, line.point, line.dir) : [0, 1];
  // Rounding noise must not add half a millimetre.
  return { pitch: Math.max(1, Math.ceil(3 * (most - least) - 1e-9) / 2), turns: 3 };
}

/** `arc` is the circle that the profile's centre starts on. */
export function helixHandles(helix: Helix, { center, axis, ref }: Arc): readonly DraftHandle<RevolveDraft>[] {
  const { pitch, turns } = helix;
  const sense = pitch < 0 ? -1 : 1;
  // Points the way the helix climbs, so the height stays positive for a negative pitch too.
  const dir = vecScale(axis, sense);
  const height = helixHeight(helix);
  // Goes up by `rise`, then to the side facing away from `ref`.
  const beside = (rise: number, distance: number) => pointAlong(pointAlong(center, dir, rise), ref, -distance);
  const changing =
    (change: (value: number) => Partial<Helix>) =>
    (draft: RevolveDraft, value: number): RevolveDraft => {
      // Starts from the helix the handles were made for. A pitch too close to zero is ignored and
      // the draft returned as it was, which also keeps the height control from dividing by zero.
      const changed = { ...helix, ...change(value) };
      return Math.abs(changed.pitch) < MIN_FEATURE_SIZE ? draft : withFields(draft, { helix: changed });
    };
  // Height keeps the size of the pitch and changes the turns: with a pitch of 5, a value of -20
  // gives a pitch of -5 and 4 turns. Pitch and turns each change alone, and the height follows.
  return [
    {
      kind: "linear",
      id: "height",
      label: "Helix height",
      unit: "mm",
      value: round3(height),
      base: center,
      dir,
      length: Math.max(height, HANDLE_REACH),
      apply: changing((value) => ({
        pitch: value < 0 ? -pitch : pitch,
        // Of fewer decimals the height would be off by hundredths of a millimetre.
        turns: clampTurns(roundTo(Math.abs(value / pitch), 5)),
      })),
    },
    {
      kind: "chip",
      id: "angle",
      label: "Helix angle",
      prefix: "∠",
      unit: "deg",
      value: round3(turns * 360),
      at: beside(height / 2, 9),
      apply: changing((value) => {
        // The angle keeps the height and changes the pitch: 3 turns of 5 rise 15, so typing 720
        // gives 2 turns of 7.5. A minus sign is dropped.
        const wanted = clampTurns(Math.abs(value) / 360);
        return { pitch: roundTo((sense * height) / wanted, 5), turns: roundTo(wanted, 5) };
      }),
    },
    {
      kind: "chip",
      id: "pitch",
      label: "Pitch",
      prefix: "P",
      unit: "mm",
      value: pitch,
      at: beside(Math.abs(pitch), 6),
      apply: changing((value) => ({ pitch: round3(value) })),
    },
    {
      kind: "chip",
      id: "turns",
      label: "Turns",
      prefix: "×",
      unit: "ratio",
      value: turns,
      at: beside(height, 6),
      apply: changing((value) => ({ turns: clampTurns(round3(value)) })),
    },
  ];
}
