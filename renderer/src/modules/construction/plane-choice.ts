/*
 * Shared pieces for the modes that refer to planes: the badge that offers the world planes, the
 * rule for filling a pair, and the squares drawn as guides. The badge and the pair rule hand back
 * changes or a new pair and leave the draft as it is; the squares are worked out from the
 * evaluation.
 */
import type { FieldChanges } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { planeFrameOf, planePointNormal } from "#foundation/model/references/resolve-plane.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftBadge, DraftGuides } from "#store/tools/draft-tool.ts";
import { guideSquare } from "#store/tools/guide-square.ts";

export interface PlanePair {
  readonly a: PlaneRef | null;
  readonly b: PlaneRef | null;
}

const GUIDE_HALF_SIZE = 15;

/** Offers the world's planes, which can't be clicked, and shows what was clicked in their place. */
export function planeBadge<Draft extends FeatureDraft>(
  names: Pick<DraftBadge, "ariaLabel" | "label">,
  plane: PlaneRef | null,
  choose: (plane: PlaneRef) => FieldChanges<Draft>,
): DraftBadge<Draft> {
  // False or null for a world plane or none. Spreading that adds no label, so the fourth choice
  // exists only while a clicked plane is held.
  const clicked = plane && plane.kind !== "plane" && { ref: plane.kind === "face" ? "Face" : "Plane" };
  const world = plane?.kind === "plane" ? plane.plane : "";
  return choiceBadge<Draft, PrincipalPlane | "ref">({
    ...names,
    value: clicked ? "ref" : world,
    labels: { XY: "XY", XZ: "XZ", YZ: "YZ", ...clicked },
    // Choosing "ref" changes nothing, as the clicked plane is already in the draft.
    choose: (chosen) => (chosen === "ref" ? {} : choose({ kind: "plane", plane: chosen, offset: 0 })),
  });
}

/** Fills the pair; a third plane pushes out the first. */
export function withNextPlane({ a, b }: PlanePair, plane: PlaneRef | null): PlanePair | null {
  if (!plane) return null;
  // With A and B held, C gives B and C; with only A held, it gives A and C.
  return a ? { a: b ?? a, b: plane } : { a: plane, b };
}

export const planeSquares = (evaluation: EvaluationResult, ...planes: (PlaneRef | null)[]): DraftGuides["planes"] =>
  planes.flatMap((plane) => {
    const [frame, middle] = plane ? [planeFrameOf(plane, evaluation), planePointNormal(plane, evaluation)] : [];
    // A plane that is null or can't be resolved gets no square.
    return frame && middle ? [guideSquare(middle.point, frame, GUIDE_HALF_SIZE)] : [];
  });
