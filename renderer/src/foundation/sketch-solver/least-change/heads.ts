import { cross2, dot2, length2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { isRoundEntity } from "#foundation/model/sketch/entities.ts";
import type { ArcEntity } from "#foundation/model/sketch/sketch.ts";

import type { SolverCircle, SolverPoint } from "../problem/unknowns.ts";

import type { Drawing, DrawnLine } from "./drawing.ts";
import { isMoreThanHalf } from "./opening.ts";
import { placeTrait, type Trait } from "./trait.ts";

const SEAT = 2;
const SYMMETRY = 4;

/** Millimetres. */
const CLOSE = 1e-4;
/** A line that passes the centre by a greater share of the radius runs along the rim rather than up to it. */
const ALONG_RIM = 0.7;
/** By that share of its distance one side of a handle may be further from the centre than the other. */
const BESIDE = 0.3;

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
  /** Whether something ends there on a head, or runs into it by a rounded corner. */
  readonly isSeat: (point: SolverPoint) => boolean;
  /** Lines that get longer or shorter as heads change. */
  readonly isHandle: (line: DrawnLine) => boolean;
}

/** Finds the circles and large arcs on which other things end. */
export function headsOf(drawing: Drawing): Heads {
  const { sketch, geometry, at, lines, placeOf } = drawing;
  const ends = endsOnHeads(drawing);
  const seats = [...ends].flatMap(([id, points]) => {
    const head = geometry.circle(id);
    return head ? points.flatMap((point) => lines.flatMap((line) => seatOf(line, point, head))) : [];
  });

  const places = new Set(seats.map(({ point }) => placeOf(point)));
  const onHeads = new Set([...ends.values()].flat().map(placeOf));
  for (const entity of sketch.entities) {
    if (entity.kind !== "arc" || ends.has(entity.id)) continue;
    const both = [entity.start, entity.end].flatMap((id) => geometry.point(id) ?? []).map(placeOf);
    if (both.some((place) => onHeads.has(place))) for (const place of both) places.add(place);
  }
  const isSeat = (point: SolverPoint): boolean => places.has(placeOf(point));
  const isHandle = (line: DrawnLine): boolean => {
    const own = seats.filter((seat) => seat.line === line);
    if (own.length === 1) return own.every(({ distance, head }) => Math.abs(distance) < ALONG_RIM * at(head.radius));
    return own.length > 1 || isSeat(line.a) || isSeat(line.b);
  };
  return { seats, isSeat, isHandle };

  function seatOf(line: DrawnLine, point: SolverPoint, head: SolverCircle): readonly Seat[] {
    const [from, to, place] = [geometry.position(line.a), geometry.position(line.b), geometry.position(point)];
    const way = sub2(to, from);
    const length = length2(way);
    const normal: Vec2 = [-way[1] / length, way[0] / length];
    const along = dot2(way, sub2(place, from)) / length;
    if (!(Math.abs(dot2(normal, sub2(place, from))) < CLOSE && along > -CLOSE && along < length + CLOSE)) return [];
    const distance = dot2(normal, sub2(place, geometry.position(head.center)));
    // One that touches goes where the head has it.
    return Math.abs(distance) > at(head.radius) - CLOSE ? [] : [{ line, point, head, normal, distance }];
  }
}

/** By the id of their circle or arc. */
function endsOnHeads({ sketch, geometry }: Drawing): ReadonlyMap<string, readonly SolverPoint[]> {
  const centers = sketch.entities.flatMap((entity) => ("center" in entity ? [entity.center] : []));
  /** The curved side of a plate is none: its ends are corners, and its centre may lie anywhere. */
  const isHead = (arc: ArcEntity): boolean =>
    centers.filter((id) => id === arc.center).length > 1 || isMoreThanHalf(geometry, arc);
  const ends = new Map<string, Set<SolverPoint>>();
  const add = (curve: string, id: string): void => {
    const point = geometry.point(id);
    if (point) ends.set(curve, (ends.get(curve) ?? new Set()).add(point));
  };
  for (const entity of sketch.entities)
    if (entity.kind === "arc" && isHead(entity)) for (const id of [entity.start, entity.end]) add(entity.id, id);
  for (const { kind, refs } of sketch.constraints) {
    const [point = "", curve = ""] = refs;
    const round = geometry.entities.get(curve);
    if (kind === "pointOnObject" && isRoundEntity(round) && !round.construction) add(curve, point);
  }
  return new Map([...ends].map(([curve, points]) => [curve, [...points]]));
}

/** Handles keep their width and flats their place: seats stay as far from the centre, or change by as much as each other. */
export const seatTraits = ({ at }: Drawing, { seats }: Heads): readonly Trait[] =>
  seats.flatMap((seat, i) => {
    const { point, head, distance } = seat;
    const [x, y] = seat.normal;
    const { center } = head;
    const radius = at(head.radius);
    const own = placeTrait(
      "seat",
      SEAT,
      [
        [point.x, x],
        [center.x, -x],
        [point.y, y],
        [center.y, -y],
      ],
      radius,
      at,
    );
    const isTwin = (other: Seat): boolean => {
      const isParallel = other.head === head && Math.abs(cross2(other.normal, seat.normal)) < CLOSE;
      const beside = Math.abs(distance + other.distance * dot2(other.normal, seat.normal));
      return isParallel && beside < BESIDE * Math.abs(distance);
    };
    const twin = Math.abs(distance) > CLOSE ? seats.slice(i + 1).find(isTwin)?.point : undefined;
    if (!twin) return [own];
    const both = [
      [point.x, x],
      [twin.x, x],
      [center.x, -2 * x],
      [point.y, y],
      [twin.y, y],
      [center.y, -2 * y],
    ] as const;
    return [own, placeTrait("symmetry", SYMMETRY, both, radius, at)];
  });
