import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { sharedEnds } from "#foundation/model/sketch/shared-ends.ts";
import type { CurveEntity, SketchConstraint } from "#foundation/model/sketch/sketch.ts";

import type { SketchComposer } from "../composer.ts";
import { applyConstraintRules } from "../constraint-rules.ts";

/**
 * Constraints of a curve that was cut stay with the piece that keeps its id as far as they still hold there. Those of a
 * line's length go, but what was at its middle stays on it; where two curves ran on smoothly, that belongs to the piece
 * which still reaches the other one.
 */
export function settleConstraints(composer: SketchComposer, cut: CurveEntity, pieces: readonly CurveEntity[]): void {
  const { data } = composer;
  composer.constraints.revise((constraint) => {
    const { kind, refs } = constraint;
    if (!refs.includes(cut.id)) return constraint;
    if (cut.kind === "line" && kind === "equal") return undefined;
    if (cut.kind === "line" && kind === "midpoint") {
      const isEnd = pieces.some((piece) => entityEndpoints(piece)?.some((end) => refs.includes(end)));
      return isEnd ? undefined : { ...constraint, kind: "pointOnObject" };
    }
    return kind === "tangent" ? settledTangent(constraint) : constraint;
  });

  function settledTangent(constraint: SketchConstraint): SketchConstraint | undefined {
    const { refs } = constraint;
    const other = composer.entities.get(refs.find((id) => id !== cut.id) ?? "");
    const joint = sharedEnds(cut, other)[0];
    const holder = pieces.find((piece) => {
      const shared = sharedEnds(piece, other);
      return joint === undefined ? shared.length > 0 : shared.includes(joint);
    });
    if (holder?.id === cut.id) return constraint;
    if (holder) return { ...constraint, refs: refs.map((id) => (id === cut.id ? holder.id : id)) };
    return joint === undefined && applyConstraintRules(data, "tangent", refs).ok ? constraint : undefined;
  }
}
