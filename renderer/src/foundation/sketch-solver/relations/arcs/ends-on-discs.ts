import { cross2, dist2, dot2, length2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import type { ArcEntity } from "#foundation/model/sketch/sketch.ts";

import type { Drawing, DrawnLine } from "../../drawing/drawing.ts";
import { EXACT, alongTerms } from "../../drawing/outline.ts";
import { joinTerms, type Term } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import type { SolverCircle, SolverPoint } from "../../problem/unknowns.ts";
import { distanceTraits, placeTrait } from "../trait-kinds.ts";

import { MORE_THAN_HALF, sweepOf } from "./arc-bend.ts";

/** By so much longer the way between the ends of a line is over a point on it. */
const DETOUR = 1e-8;
/** A line that passes the centre by a greater share of the radius runs along the rim rather than up to it. */
const ALONG_RIM = 0.7;
/** By that share of its distance one side of a handle may be further from the centre than the other. */
const BESIDE = 0.3;
/** A line that passes the centre by a greater share almost touches the disc, and goes on doing so. */
const ALMOST_TOUCHING = 0.8;

/** Where a line ends on a disc, as the sides of a handle do. */
interface EndOnDisc {
  readonly line: DrawnLine;
  readonly point: SolverPoint;
  readonly disc: SolverCircle;
  /** Whether a mouth or a notch begins there: it goes along with the rim. */
  readonly isNotch: boolean;
  /** Across the line. */
  readonly normal: Vec2;
  /** At which the line passes the centre. */
  readonly distance: number;
}

export interface EndsOnDiscs {
  readonly ends: readonly EndOnDisc[];
  /** On which something ends there, or into which it runs by a rounded corner. */
  readonly discAt: (point: SolverPoint) => SolverCircle | undefined;
  /** Lines that get longer or shorter as discs change. */
  readonly isHandle: (line: DrawnLine) => boolean;
}

/** Finds the discs on which other things end. */
export function endsOnDiscs({ sketch, geometry, at, lines, placeOf }: Drawing): EndsOnDiscs {
  const arcs = sketch.entities.flatMap((entity) => (entity.kind === "arc" ? [entity] : []));
  const drawn = arcs.filter(({ construction }) => construction !== true);
  const wholes = [...groupBy(drawn, rimOf).values()].filter(
    (parts) => parts.reduce((sum, part) => sum + sweepOf(geometry, part), 0) > MORE_THAN_HALF,
  );
  const onRims = wholes.flatMap((parts) => {
    const disc = geometry.circle(parts[0]?.id);
    const ends = parts.flatMap(({ start, end }) => [start, end].flatMap((id) => geometry.point(id) ?? []));
    return disc ? ends.map((point) => ({ point, disc, isNotch: leadsIn(point, disc) })) : [];
  });
  const onDiscs = sketch.constraints.flatMap(({ kind, refs: [id, curve] }) => {
    const [point, disc] = kind === "pointOnObject" ? [geometry.point(id), geometry.circle(curve)] : [];
    return point && disc && !isHelper(curve) ? [{ point, disc, isNotch: false }] : [];
  });
  const all = onRims.concat(onDiscs);
  const discs = new Map(all.flatMap(({ point, disc, isNotch }) => (isNotch ? [] : [[placeOf(point), disc] as const])));
  const ofDiscs = new Set(wholes.flat());
  for (const { start, end } of arcs.filter((arc) => !ofDiscs.has(arc))) {
    const both = [start, end].flatMap((id) => geometry.point(id) ?? []).map(placeOf);
    const [disc, ...others] = both.flatMap((place) => discs.get(place) ?? []);
    if (disc && others.length === 0) for (const place of both) discs.set(place, disc);
  }
  const discAt = (point: SolverPoint): SolverCircle | undefined => discs.get(placeOf(point));
  const ends = all.flatMap(({ point, disc, isNotch }) =>
    lines.flatMap((line): readonly EndOnDisc[] => {
      const [from, to, place] = [line.a, line.b, point].map((each) => geometry.position(each));
      if (!from || !to || !place || dist2(from, place) + dist2(place, to) > dist2(from, to) + DETOUR) return [];
      const [x, y] = normalize2(sub2(to, from));
      const normal: Vec2 = [-y, x];
      const distance = dot2(normal, sub2(place, geometry.position(disc.center)));
      return [{ line, point, disc, isNotch, normal, distance }];
    }),
  );
  const isHandle = (line: DrawnLine): boolean => {
    const [one, other] = ends.filter((end) => end.line === line && !end.isNotch);
    if (one && !other) return Math.abs(one.distance) < ALONG_RIM * at(one.disc.radius);
    return one !== undefined || (discAt(line.a) ?? discAt(line.b)) !== undefined;
  };
  return { ends, discAt, isHandle };

  function leadsIn(point: SolverPoint, disc: SolverCircle): boolean {
    const isInside = (end: SolverPoint): boolean =>
      dist2(geometry.position(end), geometry.position(disc.center)) < at(disc.radius) - EXACT;
    return lines.some(({ a, b }) => {
      const [isStart, isEnd] = [a, b].map((end) => placeOf(end) === placeOf(point));
      return (isStart && isInside(b)) || (isEnd && isInside(a));
    });
  }

  /** Alike for all that is left of one circle. */
  function rimOf({ id }: ArcEntity): string {
    const circle = geometry.circle(id);
    return circle ? `${placeOf(circle.center)} ${at(circle.radius).toFixed(4)}` : id;
  }

  function isHelper(id: string | undefined): boolean {
    const curve = geometry.entities.get(id ?? "");
    return curve?.kind !== "point" && curve?.construction === true;
  }
}

/** How far a handle reaches from the middle of its disc, and to that of another one; the disc covers some of it. */
export function reachTraits(weight: number, { a, b }: DrawnLine, { geometry, at }: Drawing, { discAt }: EndsOnDiscs) {
  const [from, to] = [discAt(a)?.center ?? a, discAt(b)?.center ?? b];
  const way = sub2(geometry.position(b), geometry.position(a));
  const ahead = normalize2(way);
  const reach = dot2(ahead, [at(to.x) - at(from.x), at(to.y) - at(from.y)]);
  return reach < length2(way) - EXACT ? [] : distanceTraits("line", weight, from, to, ahead, reach);
}

/**
 * Handles keep their width: ends stay as far from the centre, or change by as much as each other. A flat keeps its share of
 * the rim, or it would get lost on a smaller disc.
 */
export function endOnDiscTraits({ geometry, at }: Drawing, { ends }: EndsOnDiscs): readonly Trait[] {
  return ends.flatMap((end, i) => {
    const { point, disc, normal, distance } = end;
    const radius = at(disc.radius);
    const own = ends.filter((other) => other.disc.radius === disc.radius);
    const isTwin = (other: EndOnDisc): boolean => {
      const isParallel = Math.abs(cross2(other.normal, normal)) < EXACT;
      const beside = Math.abs(distance + other.distance * dot2(other.normal, normal));
      return isParallel && beside < BESIDE * Math.abs(distance);
    };
    const twins = Math.abs(distance) > EXACT ? own.filter(isTwin) : [];
    const isFlat = twins.length === 0 && own.filter(({ line }) => line === end.line).length > 1;
    const isAlmostTouching = Math.abs(distance) > ALMOST_TOUCHING * radius;
    const growth = isFlat ? distance / radius : isAlmostTouching ? Math.sign(distance) : 0;
    const fromCentre = (to: SolverPoint): readonly Term[] => [
      ...alongTerms(to, normal),
      ...alongTerms(disc.center, normal, -1),
    ];
    const place = joinTerms([...fromCentre(point), [disc.radius, -growth]]);
    // Its own one, and not that of the handle on the other side.
    const apart = (other: EndOnDisc): number => dist2(geometry.position(point), geometry.position(other.point));
    const [twin] = twins
      .filter((other) => ends.indexOf(other) > i)
      .toSorted((one, other) => apart(one) - apart(other))
      .map((other) => joinTerms([...fromCentre(point), ...fromCentre(other.point)]));
    return [
      placeTrait("form", PLACES.endOnDisc, place, radius, at),
      ...(twin ? [placeTrait("alike", PLACES.symmetry, twin, radius, at)] : []),
    ];
  });
}
