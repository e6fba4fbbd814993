/*
 * Builds the draggable handles of an align draft: slide arrows, an offset arrow and a turn ring.
 * The offset and the turn share one line taken from the target, and without that line no handles
 * are shown. Each `apply` works on the draft it is handed, not on the one the handles were built
 * from, so other edits made since then are kept.
 */
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { axisLine } from "#foundation/model/evaluation/axis-line.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { referenceShapeKind } from "#foundation/model/references/align-reference.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";
import { HANDLE_REACH } from "#store/tools/handle-sizes.ts";

import { clampTurn, perpendicularOf } from "../axes-and-planes/about-axis.ts";

import { movingBodyIds, type AlignDraft } from "./draft.ts";
import { planeOf, slideHandles } from "./slide.ts";

export function alignHandles(draft: AlignDraft, evaluation: EvaluationResult): readonly DraftHandle<AlignDraft>[] {
  const line = offsetLine(draft, evaluation);
  if (!line) return [];
  const { point, dir } = line;
  return [
    ...slideHandles(draft, evaluation),
    {
      kind: "linear",
      id: "offset",
      label: draft.to.kind === "axis" ? "Offset along the axis" : "Align gap",
      unit: "mm",
      value: draft.offset,
      base: point,
      dir,
      length: HANDLE_REACH + Math.max(0, draft.offset),
      snap: { zero: point, movingBodyIds: movingBodyIds(draft), moverBodies: [] },
      apply: (now, offset) => withFields(now, { offset }),
    },
    {
      kind: "angle",
      id: "turn",
      label: "Turn",
      unit: "deg",
      value: draft.turn ?? 0,
      center: point,
      axis: dir,
      ref: perpendicularOf(dir),
      radius: 2 * HANDLE_REACH,
      // A turn of 0 becomes undefined, which `draft.turn ?? 0` reads back as 0.
      apply: (now, value) => withFields(now, { turn: clampTurn(value) || undefined }),
    },
  ];
}

/** The target's normal or axis; only the kernel knows that of a round face. */
function offsetLine({ from, to }: AlignDraft, evaluation: EvaluationResult): AxisLine | null {
  // A centre placed on an axis gets no line, and so neither an offset arrow nor a turn ring. The
  // same holds for a sketch as the target.
  if (to.kind === "axis") return referenceShapeKind(from) === "point" ? null : axisLine(evaluation, to.axis);
  const plane = to.kind === "sketch" ? null : planeOf(to, evaluation);
  return plane && { point: plane.point, dir: plane.normal };
}
