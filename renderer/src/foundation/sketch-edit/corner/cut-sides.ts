/*
 * Shortens both sides of a corner to given cuts and adjusts the constraints that relied on their
 * old ends or lengths. Constraints are handled first, then each side gets a new end point and is
 * stored again under its old id, so references to it stay valid. The corner point itself is kept
 * and tied to the shortened lines and arcs. All changes go through the one composer that the
 * caller passes in.
 */
import { curveSegment, reverseCurve } from "#foundation/geometry/curves/sub-curve.ts";
import { sharedEnds } from "#foundation/model/sketch/shared-ends.ts";
import type { LineEntity, SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { SketchComposer } from "../composer.ts";
import { loosenEnds } from "../loosen-ends.ts";
import { splineAlong } from "../spline-along.ts";

import type { CornerSide, SketchCorner } from "./analyse-corner.ts";
import type { CornerCut, CornerCuts } from "./corner-cuts.ts";

/**
 * Cuts the sides of a corner off; answers the new points where they end. The corner point stays where they would meet,
 * and with it all that was measured from there.
 */
export function cutSides(
  composer: SketchComposer,
  { pointId, sides }: SketchCorner,
  cuts: CornerCuts,
): readonly [first: string, second: string] {
  const ids = sides.map(({ entity }) => entity.id);
  const [first, second] = sides;
  // A tangency between just these two sides is dropped only if the corner is the first end they
  // share. Two arcs that close a shape share both ends, and at the second one the tangency stays.
  if (sharedEnds(first.entity, second.entity)[0] === pointId) {
    composer.constraints.revise((constraint) =>
      constraint.kind === "tangent" && constraint.refs.every((id) => ids.includes(id)) ? undefined : constraint,
    );
  }
  for (const { entity } of sides) {
    if (entity.kind === "line") keepFullLength(composer, entity, ids);
    loosenEnds(composer, entity);
  }
  const ends = [cutSide(composer, first, cuts[0]), cutSide(composer, second, cuts[1])] as const;
  // The corner now lies beyond the new end, on the continuation of a line, arc or elliptical arc.
  // A spline gets no such tie.
  for (const { entity } of sides) {
    if (entity.kind !== "spline") composer.constrain("pointOnObject", [pointId, entity.id]);
  }
  return ends;
}

/** What was said of a line's length holds for a construction line as long as the line was. */
function keepFullLength(composer: SketchComposer, { id, a, b }: LineEntity, sides: readonly string[]): void {
  let fullLine: string | undefined;
  composer.constraints.revise((constraint) => {
    const { kind, refs } = constraint;
    const isOfLength = kind === "midpoint" || kind === "fixed" || kind === "equal";
    // Both sides lose the same length.
    const staysTrue = kind === "equal" && refs.every((ref) => sides.includes(ref));
    if (!isOfLength || !refs.includes(id) || staysTrue) return constraint;
    // Made on first need and then reused, so a side gets at most one such line however many
    // constraints move to it.
    const replacement = (fullLine ??= composer.addLine(a, b, true));
    return { ...constraint, refs: refs.map((ref) => (ref === id ? replacement : ref)) };
  });
}

function cutSide(composer: SketchComposer, side: CornerSide, { t, point }: CornerCut): string {
  const end = composer.addPoint(point);
  composer.entities.set(shortened(composer, side, t, end));
  return end;
}

function shortened(
  composer: SketchComposer,
  { entity, curve, atStart }: CornerSide,
  t: number,
  end: string,
): SketchEntity {
  if (entity.kind === "line") return atStart ? { ...entity, a: end } : { ...entity, b: end };
  if (entity.kind !== "spline") return atStart ? { ...entity, start: end } : { ...entity, end };
  // The side's curve runs away from the corner, so the part from t to 1 is what stays. It is
  // turned back where the entity ends at the corner, to keep the entity's own direction.
  const rest = curveSegment(curve, t, 1);
  const along = atStart ? rest : reverseCurve(rest);
  const far = (atStart ? entity.points.at(-1) : entity.points[0]) ?? end;
  const spline = splineAlong(
    composer,
    entity.id,
    along.kind === "bezier" ? along.segs : [],
    atStart ? [end, far] : [far, end],
  );
  return entity.construction ? { ...spline, construction: true } : spline;
}
