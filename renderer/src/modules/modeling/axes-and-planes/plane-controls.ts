/*
 * Lets a tool's draft choose its plane, shift it and show it. The badge puts a whole new plane
 * into the draft, while the handle changes just the offset of a world plane that is there already.
 * Handle and guide both start from the foot of the box's centre on the plane, so they stay beside
 * the items, and without a box there is neither.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { footOnPlane, vecDot, vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { boxCentre, boxSize, type Box3 } from "#foundation/geometry/box3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { principalPlaneFrame, type PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import { isPrincipalPlane, type PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { planePointNormal } from "#foundation/model/references/resolve-plane.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftBadge, DraftGuides, DraftHandle } from "#store/tools/draft-tool.ts";
import { guideSquare } from "#store/tools/guide-square.ts";

import { NO_GUIDES, pointAlong } from "./about-axis.ts";

interface PlaneDraft extends FeatureDraft {
  readonly plane: PlaneRef;
}

/**
 * Names the axis that each plane is square to, for the prefix of the handle; the keys, in this
 * order, are also the options of the badge.
 */
const NORMAL_AXES = { YZ: "X", XZ: "Y", XY: "Z" } as const;
const PICKED_PLANE_LABELS = { face: "Face", construction: "Construction plane" } as const;
const ARROW_MM = 12;

/** Through the origin without a point. */
export const worldPlaneThrough = (plane: PrincipalPlane, point?: Vec3 | null): PlaneRef => ({
  kind: "plane",
  plane,
  offset: point ? roundTo(vecDot(point, principalPlaneFrame(plane, 0).normal), 9) : 0,
});

/** The world planes, beside the plane that was clicked; a chosen one runs through the point. */
export const planeBadge = <Draft extends PlaneDraft>(
  ariaLabel: string,
  { plane }: Draft,
  through: (draft: Draft, evaluation: EvaluationResult) => Vec3 | null | undefined,
): DraftBadge<Draft> => ({
  ariaLabel,
  label: "Plane",
  value: plane.kind === "plane" ? plane.plane : "face",
  options: [
    ...Object.keys(NORMAL_AXES).map((value) => ({ value, label: value })),
    ...(plane.kind === "plane" ? [] : [{ value: "face", label: PICKED_PLANE_LABELS[plane.kind] }]),
  ],
  // The option `face` stands for the plane that the draft already has, so choosing it gives the
  // same draft back.
  apply: (draft, value, evaluation) =>
    isPrincipalPlane(value)
      ? withFields<Draft, PlaneDraft>(draft, { plane: worldPlaneThrough(value, through(draft, evaluation)) })
      : draft,
});

/** The arrow that moves a world plane, in front of the box; other planes stay where they are. */
export function planeOffsetHandles<Draft extends PlaneDraft>(
  label: string,
  { plane }: Draft,
  box: Box3 | null,
): readonly DraftHandle<Draft>[] {
  if (plane.kind !== "plane" || !box) return [];
  // The offset counts along the normal. At 25, `base` lies on the shifted plane, and going 25 back
  // from it meets the parallel plane through the origin, which is the zero for snapping.
  const { origin, normal } = principalPlaneFrame(plane.plane, plane.offset);
  const base = footOnPlane(boxCentre(box), origin, normal);
  return [
    {
      kind: "linear",
      id: "offset",
      label,
      prefix: `${NORMAL_AXES[plane.plane]} =`,
      unit: "mm",
      value: plane.offset,
      base,
      dir: normal,
      length: ARROW_MM,
      snap: { zero: pointAlong(base, normal, -plane.offset), start: false },
      // The new offset replaces the old one rather than adding to it, in step with `value` above.
      apply: (draft, offset) => withFields<Draft, PlaneDraft>(draft, { plane: { ...plane, offset } }),
    },
  ];
}

/** A square of the plane that reaches beyond the box. */
export function planeGuide(plane: PlaneRef, box: Box3 | null, evaluation: EvaluationResult): DraftGuides {
  // Faces and construction planes are looked up in the evaluation, so they get a guide too, though
  // they have no handle.
  const found = planePointNormal(plane, evaluation);
  if (!found || !box) return NO_GUIDES;
  const origin = footOnPlane(boxCentre(box), found.point, found.normal);
  // The size follows the diagonal of the box: 30 by 40 by 0 has a diagonal of 50 and gives 32.5.
  // The floor of 10 keeps the square visible around tiny or flat items.
  return { lines: [], planes: [guideSquare(origin, found.normal, Math.max(10, 0.65 * vecLength(boxSize(box))))] };
}
