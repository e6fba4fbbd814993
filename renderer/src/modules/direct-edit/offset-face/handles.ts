/*
 * Builds the one arrow of the offset tool, standing on the anchor of the first face. modeScale
 * ties the shown value to an offset along the normal, which settles the arrow's direction, its
 * length and the zero point for snapping. Without an anchor there is no arrow.
 */
import { vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceAnchor } from "#foundation/model/evaluation/face-anchor.ts";
import { isPlanarFaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";
import { HANDLE_REACH } from "#store/tools/handle-sizes.ts";

import { OFFSET_MODE_LABELS, type OffsetFaceDraft } from "./draft.ts";
import { modeScale, offsetOfValue } from "./modes.ts";

const LEAST_SIZE = 0.01;

/** The arrow points where the value grows: away from the opposite face, and away from the axis. */
export function offsetFaceHandles(
  draft: OffsetFaceDraft,
  evaluation: EvaluationResult,
): readonly DraftHandle<OffsetFaceDraft>[] {
  const { faces, mode, distance } = draft;
  const [first] = faces;
  const anchor = first && faceAnchor(evaluation, first);
  if (!anchor) return [];
  const scale = modeScale(draft, evaluation);
  // A hole of radius 5 has perOffset -1: value 6 means an offset of -1, against the normal. The
  // flipped arrow then points away from the axis and grows by 1.
  const sign = Math.sign(scale?.perOffset ?? 1);
  // Only planar first faces snap. For a total of 10 with the other face behind, value 0 is an
  // offset of -10, so zero lies in the opposite face's plane.
  const snap = scale &&
    isPlanarFaceRef(first) && {
      zero: vecAdd(anchor.point, vecScale(anchor.normal, offsetOfValue(scale, 0))),
      facing: anchor.normal,
      movingFaces: { bodyId: first.bodyId, faceKeys: faces.map(({ key }) => key) },
      ...(mode === "total" && { min: LEAST_SIZE, start: false }),
    };
  return [
    {
      kind: "linear",
      id: "distance",
      label: mode ? OFFSET_MODE_LABELS[mode] : "Offset distance",
      ...(mode === "diameter" && { prefix: "Ø" }),
      ...(mode === "radius" && { prefix: "R" }),
      unit: "mm",
      value: distance,
      base: anchor.point,
      dir: vecScale(anchor.normal, sign),
      length: HANDLE_REACH + Math.max(0, scale ? sign * offsetOfValue(scale, distance) : 0),
      ...(snap && { snap }),
      // Sizes stop at LEAST_SIZE, while a plain offset may go through 0 to negative values.
      apply: (changed, value) => withFields(changed, { distance: changed.mode ? Math.max(LEAST_SIZE, value) : value }),
    },
  ];
}
