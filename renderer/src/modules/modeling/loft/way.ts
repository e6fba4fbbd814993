/*
 * Works out the places that each profile passes through on the straight line towards its
 * neighbours.
 */
import { vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { placementMatrix } from "#foundation/geometry/placement.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { profileOutline } from "#foundation/model/evaluation/profile-outline.ts";

import { SHARES_OF_WAY, type Passage } from "../operation/body-in-way.ts";

import type { LoftDraft } from "./draft.ts";

/** Each profile goes half of the way to the ones beside it, where it has become the other. */
export function loftWay({ profiles }: Pick<LoftDraft, "profiles">, evaluation: EvaluationResult): readonly Passage[] {
  // A profile that isn't evaluated keeps an undefined entry, so that the indexes still match; the
  // ways to and from it are left out.
  const centres = profiles.map((profile) => profileOutline(evaluation, profile)?.center);
  return profiles.flatMap((profile, index) =>
    [centres[index - 1], centres[index + 1]].flatMap((neighbour): readonly Passage[] => {
      const centre = centres[index];
      if (!centre || !neighbour) return [];
      const way = vecSub(neighbour, centre);
      // With centres 40 mm apart, a share of 1 moves the profile by 20 mm and a share of 0.5 by 10
      // mm.
      const places = SHARES_OF_WAY.map((share) =>
        placementMatrix({ kind: "translate", vector: vecScale(way, share / 2) }),
      );
      return [{ profile, places }];
    }),
  );
}
