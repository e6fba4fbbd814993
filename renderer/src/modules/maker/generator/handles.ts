/*
 * Turns the handles that a part kind declares in its own coordinates into draft handles in world
 * space. The placed frame puts them where the part stands, and the params give each its value. An
 * angle handle follows where the kind has an arc radius. Every handle's apply returns the next
 * draft from the former one.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import { vecCross } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { framePoint, type MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { baseFrame } from "#store/tools/draft-on-plane.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";

import { onItsSide, placedFrame, type GeneratorDraft } from "./draft.ts";
import { inMesh } from "./mating-gear.ts";
import { numbersOf, type PartHandle } from "./part-kind.ts";
import { PART_KINDS } from "./part-kinds.ts";

export function generatorHandles(
  draft: GeneratorDraft,
  evaluation: EvaluationResult,
): readonly DraftHandle<GeneratorDraft>[] {
  const [frame, plane] = [placedFrame(evaluation, draft), baseFrame(evaluation, draft)];
  // A draft that can't be placed gets no handles.
  if (!frame || !plane) return [];
  const { kind, params, rotation } = draft;
  const { handles, arcRadius } = PART_KINDS[kind];
  const value = numbersOf(params);
  const values = (handles?.(value, params) ?? []).map((handle) =>
    handleOf(handle, value(handle.key), frame, evaluation),
  );
  if (!arcRadius) return values;
  const arc: DraftHandle<GeneratorDraft> = {
    kind: "angle",
    id: "rotation",
    label: "Rotation",
    unit: "deg",
    value: rotation,
    center: frame.origin,
    // The rotation runs from u to v, also for a part that is flipped: seen from outside, a back turns clockwise.
    axis: vecCross(plane.u, plane.v),
    ref: plane.u,
    radius: arcRadius(value, params),
    snapDeg: 15,
    // The remainder keeps the sign of the turn, hence the second pass: -30 becomes 330, and 360
    // becomes 0.
    apply: (former, turn) => withFields(former, { rotation: round3(((turn % 360) + 360) % 360) }),
  };
  return [...values, arc];
}

function handleOf(
  handle: PartHandle,
  value: number,
  frame: MakerFrame,
  evaluation: EvaluationResult,
): DraftHandle<GeneratorDraft> {
  const { key, label, prefix, min, max = Infinity, isCount, along, brings } = handle;
  const at = framePoint(frame, ...handle.at);
  // A handle with a direction is an arrow along that axis of the frame; without one it is a chip.
  return {
    ...(along ? { kind: "linear", base: at, dir: frame[along], length: 8 } : { kind: "chip", at }),
    id: key,
    label,
    prefix,
    unit: isCount ? "count" : "mm",
    value,
    apply(draft, typed) {
      // Rounded before it is clamped, so the limits hold in the end: 5.6 teeth become 6, and 3 are
      // raised to 6.
      const size = clamp(isCount ? Math.round(typed) : roundTo(typed, 6), min, max);
      // The typed size comes last, so what it brings along can't replace it.
      const params = { ...draft.params, ...brings?.(size), [key]: size };
      const changed = onItsSide(withFields(draft, { params }));
      // Another number of teeth changes the distance to the mate, so the gear moves; without a
      // mate it stays.
      return key === "teeth" ? inMesh(changed, evaluation) : changed;
    },
  };
}
