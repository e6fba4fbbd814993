import { cross2, dot2, sub2 } from "#foundation/basics/math/vec2.ts";
import type { ArcEntity, SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { lengthTraits } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { TURNS } from "../../least-change/weights.ts";
import type { SolverGeometry } from "../../problem/solver-geometry.ts";
import { tiltTrait } from "../trait-kinds.ts";

/** Radians; half circles have about that, too. */
export const MORE_THAN_HALF = Math.PI + 1e-6;
/** Where round ends begin; what turns less is rather a bent side. */
const ALMOST_HALF = 0.75 * Math.PI;

export const isMoreThanHalf = (geometry: SolverGeometry, arc: ArcEntity): boolean =>
  sweepOf(geometry, arc) > MORE_THAN_HALF;

/**
 * A circle, or what is left of one if that is more than half: other things end on it or lie in it. Where several arcs are
 * left of one, `ends-on-discs.ts` counts them together.
 */
export const isDisc = (geometry: SolverGeometry, entity: SketchEntity): boolean =>
  entity.kind === "circle" || (entity.kind === "arc" && isMoreThanHalf(geometry, entity));

/** Or more. */
export const isAlmostHalf = (geometry: SolverGeometry, arc: ArcEntity): boolean => sweepOf(geometry, arc) > ALMOST_HALF;

/** From its start to its end, seen from the centre. */
export function sweepOf(geometry: SolverGeometry, { center, start, end }: ArcEntity): number {
  const [from, to] = [start, end].map((id) => {
    const spoke = geometry.lineBetween(center, id);
    return spoke && sub2(geometry.position(spoke.b), geometry.position(spoke.a));
  });
  if (!from || !to) return 0;
  const angle = Math.atan2(cross2(from, to), dot2(from, to));
  return angle < 0 ? angle + 2 * Math.PI : angle;
}

/** How much an arc is bent, whatever its size. */
export function sweepTraits(weight: number, geometry: SolverGeometry, arc: ArcEntity): readonly Trait[] {
  const sweep = sweepMeasure(geometry, arc);
  return sweep ? lengthTraits("form", weight, sweep.unknowns, sweepOf(geometry, arc), sweep.measure) : [];
}

/** A bow mustn't become a bulb, which runs through the sides that it ends on. */
export function bulbTraits(geometry: SolverGeometry, arc: ArcEntity): readonly Trait[] {
  const sweep = sweepMeasure(geometry, arc);
  if (!sweep) return [];
  const measure: Trait["measure"] = (valueOf, slopes) => sweep.measure(valueOf, slopes) - Math.PI;
  return [{ kind: "least length", about: "form", weight: TURNS.bulb, unknowns: sweep.unknowns, measure }];
}

function sweepMeasure(geometry: SolverGeometry, arc: ArcEntity): Pick<Trait, "unknowns" | "measure"> | undefined {
  const [first, last] = [arc.start, arc.end].map((id) => geometry.lineBetween(arc.center, id));
  if (!first || !last) return undefined;
  const drawn = sweepOf(geometry, arc);
  const { unknowns, measure } = tiltTrait("form", 1, last, first, geometry.unknowns.valueOf);
  return { unknowns, measure: (valueOf, slopes) => drawn + measure(valueOf, slopes) };
}

/** Gets smaller for a share of what it costs to get larger. */
export function yielding(trait: Trait, share: number): Trait {
  const measure: Trait["measure"] = (valueOf, slopes) => {
    const change = trait.measure(valueOf, slopes);
    if (change >= 0) return change;
    trait.unknowns.forEach((_, i) => (slopes[i] = (slopes[i] ?? 0) * share));
    return change * share;
  };
  return Object.assign({}, trait, { measure });
}
