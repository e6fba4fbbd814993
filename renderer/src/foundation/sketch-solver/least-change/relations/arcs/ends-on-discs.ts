import { cross2, dist2, dot2, length2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { isRoundEntity } from "#foundation/model/sketch/entities.ts";

import type { SolverCircle, SolverPoint } from "../../../problem/unknowns.ts";
import type { Drawing, DrawnLine } from "../../drawing.ts";
import type { Layout } from "../../layout.ts";
import { distanceTraits, felt, placeTrait, type Trait } from "../../trait.ts";
import { PLACES } from "../../weights.ts";

import { isDisc } from "./arc-bend.ts";

/** Millimetres. */
const CLOSE = 1e-4;
/** A line that passes the centre by a greater share of the radius runs along the rim rather than up to it. */
const ALONG_RIM = 0.7;
/** By that share of its distance one side of a handle may be further from the centre than the other. */
const BESIDE = 0.3;
/** A line that passes the centre by a greater share almost touches the head, and goes on doing so. */
const ALMOST_TOUCHING = 0.8;

/** Where a line ends on a head, as a handle does. */
interface Seat {
  readonly line: DrawnLine;
  readonly point: SolverPoint;
  readonly head: SolverCircle;
  /** Across the line. */
  readonly normal: Vec2;
  /** At which the line passes the centre. */
  readonly distance: number;
}

export interface Heads {
  readonly seats: readonly Seat[];
  /** On which something ends there, or into which it runs by a rounded corner. */
  readonly headAt: (point: SolverPoint) => SolverCircle | undefined;
  /** On whose rim the point lies itself. */
  readonly rimAt: (point: SolverPoint) => SolverCircle | undefined;
  /** Lines that get longer or shorter as heads change. */
  readonly isHandle: (line: DrawnLine) => boolean;
}

/** Finds the circles and large arcs on which other things end. */
export function headsOf(drawing: Drawing, { figures, frameOf, round }: Layout): Heads {
  const { sketch, geometry, at, lines, placeOf } = drawing;
  const ends = endsOnHeads(drawing);
  const seats = [...ends].flatMap(([id, points]) => {
    const head = geometry.circle(id);
    return head ? points.flatMap((point) => lines.flatMap((line) => seatOf(line, point, head))) : [];
  });

  const heads = new Map(seats.map(({ point, head }) => [placeOf(point), head]));
  const touched = new Map(
    [...ends].flatMap(([id, points]) => {
      const head = geometry.circle(id);
      return head ? points.map((point) => [placeOf(point), head] as const) : [];
    }),
  );
  for (const entity of sketch.entities) {
    if (entity.kind !== "arc" || ends.has(entity.id)) continue;
    const both = [entity.start, entity.end].flatMap((id) => geometry.point(id) ?? []).map(placeOf);
    const head = both.flatMap((place) => touched.get(place) ?? [])[0];
    if (head) for (const place of both) heads.set(place, head);
  }
  const headAt = (point: SolverPoint): SolverCircle | undefined => heads.get(placeOf(point));
  const rimAt = (point: SolverPoint): SolverCircle | undefined => touched.get(placeOf(point));
  const isHandle = (line: DrawnLine): boolean => {
    const own = seats.filter((seat) => seat.line === line);
    if (own.length === 1) return own.every(isOfHandle);
    return own.length > 1 || (headAt(line.a) ?? headAt(line.b)) !== undefined;
  };
  return { seats, headAt, rimAt, isHandle };

  /** What a bore has at its rim, such as a keyway, stays as deep. */
  function isOfHandle({ line, head: { center, radius }, distance }: Seat): boolean {
    const isInDisc = round.some((wall) => wall.isCircle && wall.center === center && at(wall.radius) > at(radius));
    const isBore = isInDisc || figures.some((figure) => figure.shape === line.shape && frameOf(figure) !== undefined);
    return !isBore && Math.abs(distance) < ALONG_RIM * at(radius);
  }

  function seatOf(line: DrawnLine, point: SolverPoint, head: SolverCircle): readonly Seat[] {
    const [from, to, place] = [geometry.position(line.a), geometry.position(line.b), geometry.position(point)];
    const way = sub2(to, from);
    const length = length2(way);
    const normal: Vec2 = [-way[1] / length, way[0] / length];
    const along = dot2(way, sub2(place, from)) / length;
    if (!(Math.abs(dot2(normal, sub2(place, from))) < CLOSE && along > -CLOSE && along < length + CLOSE)) return [];
    const distance = dot2(normal, sub2(place, geometry.position(head.center)));
    return [{ line, point, head, normal, distance }];
  }
}

/** By the id of their circle or arc. */
function endsOnHeads({ sketch, geometry }: Drawing): ReadonlyMap<string, readonly SolverPoint[]> {
  const ends = new Map<string, Set<SolverPoint>>();
  const add = (curve: string, id: string): void => {
    const point = geometry.point(id);
    if (point) ends.set(curve, (ends.get(curve) ?? new Set()).add(point));
  };
  for (const entity of sketch.entities)
    if (entity.kind === "arc" && isDisc(geometry, entity))
      for (const id of [entity.start, entity.end]) add(entity.id, id);
  for (const { kind, refs } of sketch.constraints) {
    const [point = "", curve = ""] = refs;
    const round = geometry.entities.get(curve);
    if (kind === "pointOnObject" && isRoundEntity(round) && !round.construction) add(curve, point);
  }
  return new Map([...ends].map(([curve, points]) => [curve, [...points]]));
}

/** How far a handle reaches from the middle of its head, and to that of another one; the head covers some of it. */
export function reachTraits(weight: number, { a, b }: DrawnLine, { geometry, at }: Drawing, { headAt }: Heads) {
  const [from, to] = [headAt(a)?.center ?? a, headAt(b)?.center ?? b];
  const way = sub2(geometry.position(b), geometry.position(a));
  const ahead = normalize2(way);
  const reach = dot2(ahead, [at(to.x) - at(from.x), at(to.y) - at(from.y)]);
  return reach < length2(way) - CLOSE ? [] : distanceTraits("line", weight, from, to, ahead, reach);
}

/**
 * Handles keep their width: seats stay as far from the centre, or change by as much as each other. A flat keeps its share of
 * the rim, or it would get lost on a smaller disc.
 */
export const seatTraits = ({ geometry, at }: Drawing, { seats }: Heads): readonly Trait[] =>
  seats.flatMap((seat, i) => {
    const { point, head, distance } = seat;
    const [x, y] = seat.normal;
    const { center } = head;
    const radius = at(head.radius);
    const isTwin = (other: Seat): boolean => {
      const isParallel = other.head === head && Math.abs(cross2(other.normal, seat.normal)) < CLOSE;
      const beside = Math.abs(distance + other.distance * dot2(other.normal, seat.normal));
      return isParallel && beside < BESIDE * Math.abs(distance);
    };
    const apart = (other: Seat): number => dist2(geometry.position(point), geometry.position(other.point));
    const twins = Math.abs(distance) > CLOSE ? seats.filter(isTwin) : [];
    const isFlat =
      twins.length === 0 && seats.filter((each) => each.line === seat.line && each.head === head).length > 1;
    const isAlmostTouching = Math.abs(distance) > ALMOST_TOUCHING * radius;
    const growth = isFlat ? distance / radius : isAlmostTouching ? Math.sign(distance) : 0;
    const terms = felt([
      [point.x, x],
      [center.x, -x],
      [point.y, y],
      [center.y, -y],
      [head.radius, -growth],
    ]);
    const own = placeTrait("form", PLACES.endOnDisc, terms, radius, at);
    // Its own one, and not that of the handle on the other side.
    const [twin] = twins
      .filter((other) => seats.indexOf(other) > i)
      .toSorted((one, other) => apart(one) - apart(other))
      .map((other) => other.point);
    if (!twin) return [own];
    const both = [
      [point.x, x],
      [twin.x, x],
      [center.x, -2 * x],
      [point.y, y],
      [twin.y, y],
      [center.y, -2 * y],
    ] as const;
    return [own, placeTrait("symmetry", PLACES.symmetry, both, radius, at)];
  });
