import { dist2 } from "#foundation/basics/math/vec2.ts";

import type { ValueOf } from "../../../problem/equations.ts";
import type { SolverLine, SolverPoint, Unknown } from "../../../problem/unknowns.ts";
import { AXES, type Drawing } from "../../drawing.ts";
import type { RoundWall, StraightWall } from "../../layout.ts";
import { lineDistance, placeTrait, tiltTrait, type Trait } from "../../trait.ts";
import { PLACES, TURNS } from "../../weights.ts";

/** Up to so many times the thickness apart, ends lie across from each other. Beyond that the walls alone say where they meet. */
const ACROSS = 1.3;

/** Millimetres. */
export const SAME_DISTANCE = 0.02;
/** The sine of the angle between lines that count as parallel. */
const PARALLEL = 0.002;

/** Between two sides that run along each other. */
export interface Wall {
  readonly thickness: number;
  /** At both, the points across from each other. */
  readonly ends: readonly (readonly [SolverPoint, SolverPoint])[];
  /** So many times as thick as it was drawn. */
  readonly traits: (times: number) => readonly Trait[];
}

/** A line with its direction and length: it is compared with all others. */
export interface Side<Line extends SolverLine> {
  readonly line: Line;
  readonly x: number;
  readonly y: number;
  readonly wayX: number;
  readonly wayY: number;
  readonly length: number;
}

export function sideOf<Line extends SolverLine>(line: Line, at: ValueOf): Side<Line> {
  const [x, y] = [at(line.a.x), at(line.a.y)];
  const [wayX, wayY] = [at(line.b.x) - x, at(line.b.y) - y];
  const length = Math.hypot(wayX, wayY);
  return { line, x, y, wayX: wayX / length, wayY: wayY / length, length };
}

/** How far to the left of another line and how far along it the two ends of one lie. */
export function placeBeside(one: Side<SolverLine>, { x, y, wayX, wayY }: Side<SolverLine>) {
  const [toX, toY] = [one.x - x, one.y - y];
  const [besideA, alongA] = [wayX * toY - wayY * toX, wayX * toX + wayY * toY];
  return {
    besideA,
    besideB: besideA + one.length * (wayX * one.wayY - wayY * one.wayX),
    alongA,
    alongB: alongA + one.length * (wayX * one.wayX + wayY * one.wayY),
  };
}

export function wallAlong(
  { geometry, at }: Drawing,
  one: Side<StraightWall>,
  other: Side<StraightWall>,
  thickest: number,
): Wall | undefined {
  if (Math.abs(other.wayX * one.wayY - other.wayY * one.wayX) > PARALLEL) return undefined;
  // Most are sorted out here, before anything is written down.
  const thickness = Math.abs(other.wayX * (one.y - other.y) - other.wayY * (one.x - other.x));
  if (thickness < SAME_DISTANCE || thickness > thickest) return undefined;
  const { alongA, alongB } = placeBeside(one, other);
  // A roof may go on in the same line behind its chimney, and stairs with the next step.
  const isFacing = Math.max(alongA, alongB) > SAME_DISTANCE && Math.min(alongA, alongB) < other.length - SAME_DISTANCE;
  if (!isFacing) return undefined;
  const [inner, outer] = [one.line, other.line];
  const [first, last] = alongB > alongA ? [outer.a, outer.b] : [outer.b, outer.a];
  const ends = [
    [inner.a, first],
    [inner.b, last],
  ] as const;
  // A strip has a side at its end, which stays square by itself.
  const isSquare = (b: SolverPoint, a: SolverPoint): boolean =>
    inner.shape !== outer.shape && dist2(geometry.position(a), geometry.position(b)) < ACROSS * thickness;
  const traits = (times: number): readonly Trait[] =>
    ends.flatMap(([b, a]) => [
      distanceTrait(b, outer, times, at),
      ...(isSquare(b, a) ? [tiltTrait("gap", TURNS.wallEnd, { a, b }, outer, at)] : []),
    ]);
  return { thickness, ends, traits };
}

export function wallAround({ geometry, at }: Drawing, inner: RoundWall, outer: RoundWall): Wall | undefined {
  const thickness = Math.abs(at(outer.radius) - at(inner.radius));
  const isAround = dist2(geometry.position(inner.center), geometry.position(outer.center)) < SAME_DISTANCE;
  if (!isAround || thickness < SAME_DISTANCE) return undefined;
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
      return placeTrait("gap", PLACES.evenWall, terms, thickness, asked);
    });
  };
  const ends = inner.ends.flatMap((end, i) => {
    const across = outer.ends[i];
    return across ? [[end, across] as const] : [];
  });
  return { thickness, ends, traits };
}

function distanceTrait(point: SolverPoint, line: SolverLine, times: number, at: ValueOf): Trait {
  const { unknowns, drawn, measure } = lineDistance([point], line, at);
  const change: Trait["measure"] = (valueOf, slopes) => {
    const distance = measure(valueOf, slopes);
    for (let i = 0; i < unknowns.length; i++) slopes[i] = (slopes[i] ?? 0) / drawn;
    return distance / drawn - times;
  };
  return { kind: "place", about: "gap", weight: PLACES.evenWall, unknowns, measure: change };
}
