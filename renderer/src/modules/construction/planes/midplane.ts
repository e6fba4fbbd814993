/*
 * Defines the plane midway between two picked planes. Each accepted click goes through
 * withNextPlane, so a third plane pushes out the oldest, and there is no definition until both are
 * set.
 */
import { pickPlaneReference } from "#store/tools/picked-references.ts";

import { planeBadge, planeSquares, withNextPlane } from "../plane-choice.ts";

import type { PlaneDraft, PlaneMode } from "./draft.ts";

export const midplane: PlaneMode = {
  label: "Midplane",
  prompt({ a, b }) {
    if (!a) return "Click the first of two parallel faces or planes.";
    return b ? "Midplane between the two. Click faces to change them." : "Click the second parallel face or plane.";
  },
  // The draft itself passes as the pair, since it has a and b.
  accept: (pick, draft, evaluation) => withNextPlane(draft, pickPlaneReference(pick, evaluation)),
  definition: ({ a, b }) => a && b && { kind: "midplane", a, b },
  badges: (draft) => [planeBadge<PlaneDraft>({ ariaLabel: "First plane" }, draft.a, (a) => ({ a }))],
  guides: ({ a, b }, evaluation) => ({ planes: planeSquares(evaluation, a, b) }),
};
