import { cross2, dot2, sub2 } from "#foundation/basics/math/vec2.ts";
import type { ArcEntity } from "#foundation/model/sketch/sketch.ts";

import { lengthTraits } from "../../least-change/prices.ts";
import type { Measure, Trait } from "../../least-change/trait.ts";
import { LENGTHS, TURNS } from "../../least-change/weights.ts";
import type { SolverGeometry } from "../../problem/solver-geometry.ts";
import { tiltTrait } from "../trait-kinds.ts";

/** Radians. Round ends begin there; what turns less is rather a bent side. */
const ALMOST_HALF = 0.75 * Math.PI;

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

/**
 * How much an arc is bent, whatever its size, where it stands for a side. None may become a bulb, which runs through the
 * sides that it ends on.
 */
export function bendTraits(geometry: SolverGeometry, arc: ArcEntity, isSide: boolean): readonly Trait[] {
  const [first, last] = [arc.start, arc.end].map((id) => geometry.lineBetween(arc.center, id));
  if (!first || !last) return [];
  const drawn = sweepOf(geometry, arc);
  const { unknowns, measure } = tiltTrait("form", 1, last, first, geometry.unknowns.valueOf);
  const sweep: Measure = (valueOf, slopes) => drawn + measure(valueOf, slopes);
  const beyondHalf: Measure = (valueOf, slopes) => sweep(valueOf, slopes) - Math.PI;
  return [
    { kind: "least length", about: "form", weight: TURNS.bulb, unknowns, measure: beyondHalf },
    ...(isSide ? lengthTraits("form", LENGTHS.bend, unknowns, drawn, sweep) : []),
  ];
}
