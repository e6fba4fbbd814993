import { dist2 } from "#foundation/basics/math/vec2.ts";
import { isRoundEntity } from "#foundation/model/sketch/entities.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import type { ConstraintRequest } from "#foundation/sketch-edit/constraint-rules.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

/** In millimetres. */
const SAME_PLACE = 1e-6;

/** Keeps bends as thick as they are: an arc has a centre of its own, also where it runs round that of another one. */
export function commonCentres(sketch: Sketch, curves: readonly string[]): readonly ConstraintRequest[] {
  const { entities } = sketchIndex(sketch);
  const round = sketch.entities.filter(isRoundEntity);
  return curves.flatMap((id): readonly ConstraintRequest[] => {
    const arc = entities.get(id);
    const centre = arc?.kind === "arc" && pointOf(entities, arc.center);
    if (!centre) return [];
    const other = round.find((curve) => {
      const place = curve.id !== id && pointOf(entities, curve.center);
      return place && dist2(place, centre) < SAME_PLACE;
    });
    return other && other.center !== arc.center ? [{ kind: "concentric", refs: [other.id, id] }] : [];
  });
}
