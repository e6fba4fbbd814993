/*
 * Lays out the two rounds of clicks for a replacement: first the faces to replace, then the one
 * that replaces them.
 */
import type { PickPlan } from "#store/picking/pick-plan.ts";
import { bodyIdOf } from "#store/picking/pick-tests.ts";

export const ONE_BODY_ONLY = "The faces to replace must belong to one body.";
const NOT_A_FACE = "Click a face.";

export const replaceFacePickPlan: PickPlan = {
  label: "Replace Face",
  steps: [
    {
      role: "Faces to replace",
      prompt: "Click the faces to replace, then Next.",
      min: 1,
      max: Infinity,
      // Null takes the pick and a text refuses it. The first face picked sets the body that the
      // later ones must share.
      accept(pick, picks) {
        const first = picks[0]?.[0];
        if (pick.kind !== "face") return NOT_A_FACE;
        return !first || bodyIdOf(first) === pick.bodyId ? null : ONE_BODY_ONLY;
      },
    },
    {
      role: "Replacing face",
      prompt: "Click the replacing face.",
      min: 1,
      max: 1,
      // No body test here: the replacing face may belong to another body.
      accept: ({ kind }) => (kind === "face" ? null : NOT_A_FACE),
    },
  ],
};
