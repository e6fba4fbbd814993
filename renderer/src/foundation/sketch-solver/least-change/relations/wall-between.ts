import { cross2, dist2, dot2, length2, normalize2, sub2 } from "#foundation/basics/math/vec2.ts";

import type { ValueOf } from "../../problem/equations.ts";
import type { SolverCircle, SolverLine, SolverPoint, Unknown } from "../../problem/unknowns.ts";
import { AXES, type Drawing } from "../drawing.ts";
import type { StraightWall } from "../layout.ts";
import { lineDistance, placeTrait, tiltTrait, type Trait } from "../trait.ts";

const THICKNESS = 40;
/** Of ends that lie across from each other, by one radian. */
const SQUARE = 15;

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

export function wallAlong({ geometry, at }: Drawing, inner: StraightWall, outer: StraightWall): readonly Wall[] {
  const from = geometry.position(outer.a);
  const side = sub2(geometry.position(outer.b), from);
  const way = normalize2(side);
  const [toStart, toEnd] = [sub2(geometry.position(inner.a), from), sub2(geometry.position(inner.b), from)];
  const thickness = Math.abs(cross2(way, toStart));
  // A roof may go on in the same line behind its chimney, and stairs with the next step.
  const along = [dot2(way, toStart), dot2(way, toEnd)];
  if (Math.max(...along) < SAME_DISTANCE || Math.min(...along) > length2(side) - SAME_DISTANCE) return [];
  if (thickness < SAME_DISTANCE || Math.abs(cross2(way, normalize2(sub2(toEnd, toStart)))) > PARALLEL) return [];
  const ends = [inner.a, inner.b];
  // A strip has a side at its end, which stays square by itself.
  const open = inner.shape === outer.shape ? [] : ends;
  const level = open.flatMap((end) => {
    const isAcross = (other: SolverPoint): boolean =>
      dist2(geometry.position(other), geometry.position(end)) < thickness + SAME_DISTANCE;
    const across = [outer.a, outer.b].find(isAcross);
    return across ? [tiltTrait("gap", SQUARE, { a: across, b: end }, outer, at)] : [];
  });
  return [{ thickness, traits: (times) => [...ends.map((end) => distanceTrait(end, outer, times, at)), ...level] }];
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
