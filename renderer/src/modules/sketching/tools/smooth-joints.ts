import { cross2, dot2 } from "#foundation/basics/math/vec2.ts";
import { sharedEnds } from "#foundation/model/sketch/shared-ends.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import type { ConstraintRequest } from "#foundation/sketch-edit/constraint-rules.ts";
import { directionFromEnd } from "#foundation/sketch-edit/direction-from-end.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

/** The sine of the angle that solving or rounding leaves. */
const SMOOTH = 1e-6;

/** Holds new curves and what they run on from or into smoothly, if one of the two is an arc and nothing does so yet. */
export function smoothJoints(sketch: Sketch, curves: readonly string[]): readonly ConstraintRequest[] {
  const { entities, curvesAt } = sketchIndex(sketch);
  const isKnown = (one: string, other: string): boolean =>
    sketch.constraints.some(({ kind, refs }) => kind === "tangent" && refs.includes(one) && refs.includes(other));
  return curves.flatMap((id, i) => {
    const curve = entities.get(id);
    if (curve?.kind !== "line" && curve?.kind !== "arc") return [];
    const ends = curve.kind === "line" ? [curve.a, curve.b] : [curve.start, curve.end];
    return ends.flatMap((end) =>
      curvesAt(end).flatMap((other): readonly ConstraintRequest[] => {
        const isArc = other.kind === "arc" || (curve.kind === "arc" && other.kind === "line");
        if (!isArc || curves.slice(0, i + 1).includes(other.id) || !sharedEnds(curve, other).includes(end)) return [];
        const [away, onwards] = [directionFromEnd(entities, id, end), directionFromEnd(entities, other.id, end)];
        const isSmooth = away && onwards && Math.abs(cross2(away, onwards)) < SMOOTH && dot2(away, onwards) < 0;
        return isSmooth && !isKnown(id, other.id) ? [{ kind: "tangent", refs: [other.id, id] }] : [];
      }),
    );
  });
}
