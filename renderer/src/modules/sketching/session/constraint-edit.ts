import { ORIGIN_POINT_ID, type ConstraintKind, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { applyConstraintRules } from "#foundation/sketch-edit/constraint-rules.ts";
import { movablePointIds } from "#foundation/sketch-edit/movable-points.ts";
import type { EditRefusal, SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";

/** Constrains the selection. Of several entities one is locked for the solve, so that the others come to it. */
export function constraintEdit(
  sketch: Sketch,
  kind: ConstraintKind,
  selection: readonly string[],
  keep: "first" | "last",
): SketchEdit | EditRefusal {
  const answer = applyConstraintRules(sketch, kind, selection);
  if (!answer.ok) return answer;
  const composer = new SketchComposer(sketch);
  // Locking what can't move anyway is no error.
  for (const asked of answer.constraints) composer.constrain(asked.kind, asked.refs, kind === "fixed");
  const entities = selection.flatMap((id) => composer.entities.get(id) ?? []);
  const kept = kind !== "fixed" && entities.length > 1 ? entities.at(keep === "last" ? -1 : 0) : undefined;
  const transient = [...new Set(movablePointIds(kept))]
    .filter((id) => id !== ORIGIN_POINT_ID)
    .map((id) => composer.constrain("fixed", [id], true));
  return { ...composer.result(), transient, mayRestate: true };
}
