import { cross2, dist2, dot2, length2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing, DrawnLine } from "../../drawing/drawing.ts";
import { EXACT, alongTerms } from "../../drawing/outline.ts";
import { joinTerms, type Term } from "../../drawing/terms.ts";
import { changesIn, type Trait } from "../../least-change/trait.ts";
import { PLACES, SHARES } from "../../least-change/weights.ts";
import type { SolverCircle, SolverPoint } from "../../problem/unknowns.ts";
import { distanceTraits, placeTrait, stretchTraits } from "../trait-kinds.ts";

import type { Discs } from "./discs.ts";

/** By that share of its distance one side of a handle may be further from the centre than the other. */
const BESIDE = 0.3;
/** A line that passes the centre by a greater share almost touches the disc, and goes on doing so. */
const ALMOST_TOUCHING = 0.8;

/** Where a line ends on a disc, as the sides of a handle do. */
interface EndOnDisc {
  readonly line: DrawnLine;
  readonly point: SolverPoint;
  readonly disc: SolverCircle;
  /** Across the line. */
  readonly normal: Vec2;
  /** At which the line passes the centre. */
  readonly distance: number;
}

export interface EndsOnDiscs {
  readonly ends: readonly EndOnDisc[];
  /** On which something ends there, or into which it runs by a rounded corner. */
  readonly discAt: (point: SolverPoint) => SolverCircle | undefined;
}

/** Finds the discs on which other things end. */
export function endsOnDiscs({ sketch, geometry, lines, round, placeOf }: Drawing, all: Discs): EndsOnDiscs {
  const held = sketch.constraints.flatMap(({ kind, refs: [point, curve = ""] }) =>
    kind === "pointOnObject" ? [{ id: curve, ends: [geometry.point(point) ?? []].flat() }] : [],
  );
  const onRims = new Map(
    [...round, ...held].flatMap(({ id, ends }) => {
      const disc = all.get(id);
      return disc ? ends.map((end) => [placeOf(end), disc] as const) : [];
    }),
  );
  const discs = new Map(onRims);
  for (const { ends } of round.filter(({ id }) => !all.has(id))) {
    const [disc, ...others] = ends.flatMap((end) => discs.get(placeOf(end)) ?? []);
    if (disc && others.length === 0) for (const end of ends) discs.set(placeOf(end), disc);
  }
  const discAt = (point: SolverPoint): SolverCircle | undefined => discs.get(placeOf(point));
  const ends = lines.flatMap((line) => {
    const [x, y] = normalize2(sub2(geometry.position(line.b), geometry.position(line.a)));
    const normal: Vec2 = [-y, x];
    return [line.a, line.b].flatMap((point): readonly EndOnDisc[] => {
      const disc = onRims.get(placeOf(point));
      if (!disc) return [];
      const distance = dot2(normal, sub2(geometry.position(point), geometry.position(disc.center)));
      return [{ line, point, disc, normal, distance }];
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
  return [
    ...changesIn(stretchTraits("line", weight * share, line, at)),
    ...(isHandle ? distanceTraits("line", weight, from, to, ahead, reach) : []),
  ];
}

/**
 * Handles keep their width: ends stay as far from the centre, or change by as much as each other. A flat keeps its share of
 * the rim, or it would get lost on a smaller disc.
 */
export function endOnDiscTraits({ geometry, at }: Drawing, { ends }: EndsOnDiscs): readonly Trait[] {
  return ends.flatMap((end) => {
    const { point, disc, normal, distance } = end;
    const radius = at(disc.radius);
    const own = ends.filter((other) => other.disc === disc && other !== end);
    const apart = (other: EndOnDisc): number => dist2(geometry.position(point), geometry.position(other.point));
    // The other side of its own handle, and not of that beyond the disc.
    const [twin] = own
      .filter((other) => {
        const beside = distance + other.distance * dot2(other.normal, normal);
        return Math.abs(cross2(other.normal, normal)) < EXACT && Math.abs(beside) < BESIDE * Math.abs(distance);
      })
      .toSorted((one, other) => apart(one) - apart(other));
    const isFlat = !twin && own.some(({ line }) => line === end.line);
    const isAlmostTouching = Math.abs(distance) > ALMOST_TOUCHING * radius;
    const growth = isFlat ? distance / radius : isAlmostTouching ? Math.sign(distance) : 0;
    const fromCentre = (to: SolverPoint): readonly Term[] => [
      ...alongTerms(to, normal),
      ...alongTerms(disc.center, normal, -1),
    ];
    const place = joinTerms([...fromCentre(point), [disc.radius, -growth]]);
    const even = twin ? joinTerms([...fromCentre(point), ...fromCentre(twin.point)]) : [];
    return [
      placeTrait("form", PLACES.endOnDisc, place, radius, at),
      ...(twin ? [placeTrait("alike", PLACES.symmetry, even, radius, at)] : []),
    ];
  });
}
