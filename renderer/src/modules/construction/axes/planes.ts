/*
 * Axis mode for the line in which two picked planes meet.
 */
import { pickPlaneReference } from "#store/tools/picked-references.ts";

import { planeBadge, planeSquares, withNextPlane } from "../plane-choice.ts";

import type { AxisDraft, AxisMode } from "./draft.ts";

export const intersectionAxis: AxisMode = {
  label: "Plane intersection",
  prompt({ a, b }) {
    if (!a) return "Click the first plane or planar face (or pick a world plane).";
    return b ? "Axis where the two planes meet." : "Click the second plane or planar face (not parallel to the first).";
  },
  // The current draft goes along because `withNextPlane` needs it to place the pick as `a` or `b`.
  accept: (pick, draft, evaluation) => withNextPlane(draft, pickPlaneReference(pick, evaluation)),
  // Gives a definition only once both planes are there.
  definition: ({ a, b }) => a && b && { kind: "planes", a, b },
  // Each badge gets its own setter, so that either plane can be changed alone.
  badges: (draft) => [
    planeBadge<AxisDraft>({ ariaLabel: "First plane" }, draft.a, (a) => ({ a })),
    planeBadge<AxisDraft>({ ariaLabel: "Second plane" }, draft.b, (b) => ({ b })),
  ],
  guides: ({ a, b }, evaluation) => ({ planes: planeSquares(evaluation, a, b) }),
};
