/*
 * Places the handles for a thread draft around its cylinder: an arrow for a set length, and number
 * chips for a custom size or fit. Positions are measured from the end where the thread starts,
 * sideways from the axis and inwards along it. Each handle's apply returns a changed draft, with
 * the value limited and rounded.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { anyPerpendicular, vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";

import type { ThreadDraft } from "./draft.ts";
import { CUSTOM_THREAD } from "./sizes.ts";
import { threadCylinderInfo } from "./thread-cylinder.ts";

/**
 * Diameter and pitch sit on the same side, 6 apart in depth, so that they do not overlap; the
 * allowance sits on the opposite side.
 */
const CHIPS = {
  diameter: { label: "Thread diameter", prefix: "Ø", min: 0.5, max: Infinity, side: 1, depth: 0 },
  pitch: { label: "Pitch", prefix: "P", min: 0.1, max: Infinity, side: 1, depth: 6 },
  allowance: { label: "Radial allowance", prefix: "±", min: 0, max: 1, side: -1, depth: 2 },
} as const;

export function threadHandles(draft: ThreadDraft, evaluation: EvaluationResult): readonly DraftHandle<ThreadDraft>[] {
  const cylinder = threadCylinderInfo(evaluation, draft.face);
  if (!cylinder) return [];
  const { a, b, dir, radius } = cylinder;
  // The thread starts at b and runs against dir; when flipped it starts at a and runs along it.
  // The starting point in place has to switch together with this direction.
  const into = vecScale(dir, draft.flip ? 1 : -1);
  const place = (aside: number, depth: number): Vec3 =>
    vecAdd(draft.flip ? a : b, vecAdd(vecScale(anyPerpendicular(dir), aside), vecScale(into, depth)));
  const chip = (id: keyof typeof CHIPS): DraftHandle<ThreadDraft> => {
    const { label, prefix, min, max, side, depth } = CHIPS[id];
    return {
      kind: "chip",
      id,
      label,
      prefix,
      unit: "mm",
      value: draft[id] ?? CUSTOM_THREAD[id],
      at: place(side * (radius + 8), depth),
      // A diameter typed as 0.2 becomes 0.5, and an allowance of 3 becomes 1. Setting the diameter
      // or pitch also locks the size, so that picking another cylinder does not replace it; the
      // allowance has no such effect.
      apply: (former, value) =>
        withFields(former, {
          [id]: roundTo(clamp(value, min, max), 6),
          ...(id !== "allowance" && { sizeLocked: true }),
        }),
    };
  };
  // Its base lies at the far end of the thread, so the arrow moves along as the length changes.
  const lengthArrow = (length: number): DraftHandle<ThreadDraft> => ({
    kind: "linear",
    id: "length",
    label: "Thread length",
    unit: "mm",
    value: length,
    base: place(radius + 2, length),
    dir: into,
    length: 6,
    // Keeps at least 0.5 of thread; no upper limit is set here.
    apply: (former, value) =>
      withFields(former, { length: { kind: "length", length: roundTo(Math.max(0.5, value), 6) } }),
  });
  return [
    ...(draft.length.kind === "length" ? [lengthArrow(draft.length.length)] : []),
    ...(draft.family === "custom" ? [chip("diameter"), chip("pitch")] : []),
    ...(draft.fit === "custom" ? [chip("allowance")] : []),
  ];
}
