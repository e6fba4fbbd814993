import { add2, cross2, dist2, dot2, length2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing, DrawnLine } from "../../drawing/drawing.ts";
import { EXACT, alongTerms } from "../../drawing/outline.ts";
import { joinTerms, type Term } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, SHARES } from "../../least-change/weights.ts";
import type { SolverCircle, SolverPoint } from "../../problem/unknowns.ts";
import { distanceTraits, placeTrait, stretchTraits } from "../trait-kinds.ts";

import type { Discs } from "./discs.ts";

/** A line that passes the centre by a greater share of the radius almost touches the disc. */
const ALMOST_TOUCHING = 0.8;

/** Where a line ends on a disc, as the sides of a handle do. */
interface EndOnDisc {
  readonly line: DrawnLine;
  readonly point: SolverPoint;
  readonly disc: SolverCircle;
  /** From the centre straight to the line, and how far that is. */
  readonly out: Vec2;
  readonly distance: number;
}

export interface EndsOnDiscs {
  readonly ends: readonly EndOnDisc[];
  /** On which something ends there, or into which it runs by a rounded corner. */
  readonly discAt: (point: SolverPoint) => SolverCircle | undefined;
}

/** Finds the discs on which other things end. */
export function endsOnDiscs({ sketch, geometry, lines, arcs, placeOf }: Drawing, all: Discs): EndsOnDiscs {
  const discs = new Map<string, SolverCircle>();
  const discAt = (point: SolverPoint): SolverCircle | undefined => discs.get(placeOf(point));
  const endOn = (disc: SolverCircle | undefined, ends: readonly SolverPoint[]): void => {
    if (disc) for (const end of ends) discs.set(placeOf(end), disc);
  };
  for (const { id, ends } of arcs) endOn(all.get(id), ends);
  for (const { kind, refs } of sketch.constraints) {
    const [id, curve = ""] = refs;
    const point = kind === "pointOnObject" ? geometry.point(id) : undefined;
    if (point) endOn(all.get(curve), [point]);
  }
  // A rounded corner leads from the disc to what ends there.
  for (const { ends } of arcs.filter(({ id }) => !all.has(id))) {
    const [disc, ...others] = ends.flatMap((end) => discAt(end) ?? []);
    if (others.length === 0) endOn(disc, ends);
  }

  const ends = lines.flatMap((line) => {
    const [x, y] = normalize2(sub2(geometry.position(line.b), geometry.position(line.a)));
    return [line.a, line.b].flatMap((point): readonly EndOnDisc[] => {
      const disc = discAt(point);
      if (!disc) return [];
      const aside = cross2([x, y], sub2(geometry.position(point), geometry.position(disc.center)));
      return [{ line, point, disc, out: aside < 0 ? [y, -x] : [-y, x], distance: Math.abs(aside) }];
    });
  });
  return { ends, discAt };
}

/**
 * How long a line is that ends on a disc. Handles reach from its middle, and the disc covers some of them: long ones stay
 * where they end, and short ones go along with the rim. What only crosses a disc goes along with that.
 */
export function lengthOnDiscs(
  line: DrawnLine,
  weight: number,
  { geometry, at }: Drawing,
  { discAt }: EndsOnDiscs,
): readonly Trait[] {
  const { a, b } = line;
  const [from, to] = [discAt(a)?.center ?? a, discAt(b)?.center ?? b];
  const way = sub2(geometry.position(b), geometry.position(a));
  const ahead = normalize2(way);
  const reach = dot2(ahead, sub2(geometry.position(to), geometry.position(from)));
  const isHandle = (from !== a || to !== b) && reach > length2(way) - EXACT;
  const share = from === to ? SHARES.belt : isHandle ? SHARES.handle : 1;
  const length = stretchTraits("line", weight * share, line, at);
  return isHandle ? length.concat(distanceTraits("line", weight, from, to, ahead, at)) : length;
}

/**
 * Handles keep their width: both sides stay as far from the centre, or change by as much as each other. A flat, and what
 * almost touches the disc, keeps its share of the radius instead, or it would get lost on a smaller disc.
 */
export function endOnDiscTraits({ geometry, at }: Drawing, { ends }: EndsOnDiscs): readonly Trait[] {
  return ends.flatMap((end) => {
    const { line, point, disc, out, distance } = end;
    const radius = at(disc.radius);
    const others = ends.filter((other) => other.disc === disc && other !== end);
    const apart = (other: EndOnDisc): number => dist2(geometry.position(point), geometry.position(other.point));
    // The nearest one is the other side of the same handle, and not of one beyond the disc.
    const [twin] = others
      .filter((other) => length2(add2(out, other.out)) < EXACT)
      .toSorted((one, other) => apart(one) - apart(other));
    const isFlat = !twin && others.some((other) => other.line === line);
    const share = isFlat || distance > ALMOST_TOUCHING * radius ? distance / radius : 0;
    const place = joinTerms([...fromCentre(end), [disc.radius, -share]]);
    const stays = placeTrait("form", PLACES.endOnDisc, place, radius, at);
    if (!twin) return [stays];
    const difference = joinTerms([...fromCentre(end), ...fromCentre(twin, -1)]);
    return [stays, placeTrait("alike", PLACES.symmetry, difference, radius, at)];
  });
}

/** The distance at which the line passes the centre, or so many times that. */
const fromCentre = ({ point, disc, out }: EndOnDisc, times = 1): readonly Term[] => [
  ...alongTerms(point, out, times),
  ...alongTerms(disc.center, out, -times),
];
