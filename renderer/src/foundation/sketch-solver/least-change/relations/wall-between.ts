import { cross2, dist2, dot2, length2, normalize2, sub2 } from "#foundation/basics/math/vec2.ts";

import type { ValueOf } from "../../problem/equations.ts";
import type { SolverCircle, SolverLine, SolverPoint, Unknown } from "../../problem/unknowns.ts";
import { AXES, type Drawing } from "../drawing.ts";
import { lineDistance, placeTrait, type Trait } from "../trait.ts";

const THICKNESS = 40;

/** Millimetres. */
export const SAME_DISTANCE = 0.02;
/** The sine of the angle between lines that count as parallel. */
const PARALLEL = 0.002;

/** Between two sides that run along each other. */
export interface Wall {
  readonly thickness: number;
  /** So many times as thick as it was drawn. */
  readonly traits: (times: number) => readonly Trait[];
}

export function wallAlong({ geometry, at }: Drawing, inner: SolverLine, outer: SolverLine): readonly Wall[] {
  const from = geometry.position(outer.a);
  const side = sub2(geometry.position(outer.b), from);
  const way = normalize2(side);
  const [toStart, toEnd] = [sub2(geometry.position(inner.a), from), sub2(geometry.position(inner.b), from)];
  const thickness = Math.abs(cross2(way, toStart));
  // A roof may go on in the same line behind its chimney, and stairs with the next step.
  const along = [dot2(way, toStart), dot2(way, toEnd)];
  if (Math.max(...along) < SAME_DISTANCE || Math.min(...along) > length2(side) - SAME_DISTANCE) return [];
  if (thickness < SAME_DISTANCE || Math.abs(cross2(way, normalize2(sub2(toEnd, toStart)))) > PARALLEL) return [];
  return [{ thickness, traits: (times) => [inner.a, inner.b].map((end) => distanceTrait(end, outer, times, at)) }];
}

export function wallAround({ geometry, at }: Drawing, inner: SolverCircle, outer: SolverCircle): readonly Wall[] {
  const thickness = Math.abs(at(outer.radius) - at(inner.radius));
  const isAround = dist2(geometry.position(inner.center), geometry.position(outer.center)) < SAME_DISTANCE;
  if (!isAround || thickness < SAME_DISTANCE) return [];
  const pairs = [
    ...AXES.map((axis) => [inner.center[axis], outer.center[axis]] as const),
    [inner.radius, outer.radius] as const,
  ].filter(([one, other]) => one !== other);
  const traits = (times: number): readonly Trait[] => {
    const rim = at(inner.radius) + times * (at(outer.radius) - at(inner.radius));
    const asked = (unknown: Unknown): number => (unknown === outer.radius ? rim : at(unknown));
    return pairs.map(([one, other]) => {
      const terms = [
        [one, -1],
        [other, 1],
      ] as const;
      return placeTrait("gap", THICKNESS, terms, thickness, asked);
    });
  };
  return [{ thickness, traits }];
}

function distanceTrait(point: SolverPoint, line: SolverLine, times: number, at: ValueOf): Trait {
  const { unknowns, drawn, measure } = lineDistance([point], line, at);
  const change: Trait["measure"] = (valueOf, slopes) => {
    const distance = measure(valueOf, slopes);
    for (let i = 0; i < unknowns.length; i++) slopes[i] = (slopes[i] ?? 0) / drawn;
    return distance / drawn - times;
  };
  return { kind: "place", about: "gap", weight: THICKNESS, unknowns, measure: change };
}
