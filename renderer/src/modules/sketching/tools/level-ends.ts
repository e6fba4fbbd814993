import { isRoundEntity } from "#foundation/model/sketch/entities.ts";
import { ORIGIN_POINT_ID, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import type { ConstraintRequest } from "#foundation/sketch-edit/constraint-rules.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { AXES, heldLevels, levelKind } from "./held-levels.ts";

/** In millimetres: what solving or rounding leaves between two places that are level. */
const LEVEL = 1e-6;

type Pair = readonly [string, string];

/**
 * Level and upright lines that run off the top, bottom or side of a circle stay there, as the handle of a pan does: their
 * ends would slide along the rim. A helper line that was drawn along an axis of the sketch stays on that.
 */
export function levelEnds(sketch: Sketch, curves: readonly string[]): readonly ConstraintRequest[] {
  const { entities } = sketchIndex(sketch);
  const areLevel = ([one, other]: Pair, axis: 0 | 1): boolean =>
    Math.abs((pointOf(entities, one)?.[axis] ?? NaN) - (pointOf(entities, other)?.[axis] ?? NaN)) < LEVEL;
  const centresAround = (end: string): readonly string[] =>
    sketch.constraints.flatMap(({ kind, refs: [point, curve = ""] }) => {
      const circle = entities.get(curve);
      return kind === "pointOnObject" && point === end && isRoundEntity(circle) ? [circle.center] : [];
    });

  const lines = curves.flatMap((id) => {
    const line = entities.get(id);
    return line?.kind === "line" && AXES.some((axis) => areLevel([line.a, line.b], axis)) ? [line] : [];
  });
  const isHelper = curves.length === 1 && lines[0]?.construction === true;
  return AXES.flatMap((axis) => {
    const held = heldLevels(sketch, axis);
    const onAxis = lines.flatMap(({ a, b }): readonly Pair[] =>
      isHelper && areLevel([a, b], axis) ? [[ORIGIN_POINT_ID, a]] : [],
    );
    const atRims = lines.flatMap(({ a, b }) =>
      [a, b].flatMap((end) => centresAround(end).map((centre): Pair => [centre, end])),
    );
    return [...onAxis, ...atRims].flatMap((refs) => {
      if (!areLevel(refs, axis) || held.of(refs[0]).has(refs[1])) return [];
      held.join(refs);
      return [{ kind: levelKind(axis), refs }];
    });
  });
}
