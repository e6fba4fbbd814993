import { scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { SolverPoint } from "../problem/unknowns.ts";

import type { Drawing, DrawnLine, Shape } from "./drawing.ts";
import type { Heads } from "./heads.ts";
import { holesOf, rimTraits, type Hole } from "./holes.ts";
import { lengthTraits, type Trait } from "./trait.ts";

const WITHIN_SHAPE = 1;
const TO_ANOTHER = 2;
/** Where the two are asked to come nearer or go further apart. */
const BETWEEN_MOVED = 0.6;
/** With more lines, each of which looks at all others, it takes too long. */
const MOST_LINES = 250;

/** Millimetres. */
const CLOSE = 1e-6;
const IN_LINE = 1e-5;
/** The sine of the angle at which a line must at least be met: only those of other shapes that stand across are walls. */
const ACROSS = 0.999;
/** Of a hole's four sides: a lug has three walls around it, and is open to its boss. */
const LEAST_WALLS = 3;
const SIDES: readonly Vec2[] = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
];

export interface Gaps {
  readonly traits: readonly Trait[];
  /** Centres of holes between the walls of another shape: they go with these, wherever that is. */
  readonly enclosed: ReadonlySet<SolverPoint>;
}

/** From where it is looked for what is ahead. */
interface Ray {
  readonly from: SolverPoint;
  readonly ahead: Vec2;
  readonly shape: Shape;
}

interface Sight {
  readonly from: SolverPoint;
  /** The shape that is met. */
  readonly wall: Shape;
  readonly distance: number;
  /** What is met: a point, or the line that begins there. */
  readonly point: SolverPoint;
  /** Times this, the way to that point is the distance. */
  readonly measure: Vec2;
  readonly weight: number;
  /** To another shape. What lies inside that stays where it is when it grows to both sides, and goes along with neither. */
  readonly isBetween: boolean;
}

/**
 * Thicknesses and openings: how far it is from the end of a line, straight on, to the next line. Holes have no lines, and
 * look to all four sides: they stay inside their plate, and at the sides that they were drawn at.
 */
export function gapTraits(drawing: Drawing, { isSeat }: Heads, isPulled: boolean): Gaps {
  const { at, moves } = drawing;
  const lines = drawing.lines.filter(({ isHelper }) => !isHelper);
  if (lines.length > MOST_LINES) return { traits: [], enclosed: new Set() };
  const holes = holesOf(drawing);
  const fromHoles = holes.map(wallsAround);
  const enclosed = fromHoles.flatMap((walls) => (walls.length >= LEAST_WALLS ? (walls[0]?.from ?? []) : []));
  const rims = holes.flatMap((hole) => rimTraits(drawing, hole));
  const sights = [...lines.flatMap(raysAlong).flatMap((ray) => lookAhead(ray) ?? []), ...fromHoles.flat()];
  return {
    traits: [...sights.flatMap(keepDistance), ...rims],
    enclosed: new Set([...enclosed, ...holes.flatMap(({ point, rim }) => (rim ? point : []))]),
  };

  /** Those of the shape that has the most of them around the hole. */
  function wallsAround({ point, shape, rim }: Hole): readonly Sight[] {
    if (rim) return [];
    const seen = SIDES.flatMap((ahead) => lookAhead({ from: point, ahead, shape }) ?? []);
    const wallsOf = (other: Sight) => seen.filter(({ wall }) => wall === other.wall);
    return seen.map(wallsOf).reduce((most, walls) => (walls.length > most.length ? walls : most), []);
  }

  function raysAlong({ a, b, shape }: DrawnLine): readonly Ray[] {
    const [x, y] = [at(b.x) - at(a.x), at(b.y) - at(a.y)];
    const length = Math.hypot(x, y);
    if (length < CLOSE) return [];
    const ahead: Vec2 = [x / length, y / length];
    return [
      { from: b, ahead, shape },
      { from: a, ahead: scale2(ahead, -1), shape },
    ];
  }

  function weightBetween({ shape }: Ray, other: DrawnLine): number {
    if (other.shape === shape) return WITHIN_SHAPE;
    const isFar = moves.some((move) => move.isFar && (move.shapes.has(shape) || move.shapes.has(other.shape)));
    if (isPulled || isFar) return 0;
    return moves.some(({ shapes }) => shapes.has(shape) && shapes.has(other.shape)) ? BETWEEN_MOVED : TO_ANOTHER;
  }

  function lookAhead(ray: Ray): Sight | undefined {
    const { from: end, ahead } = ray;
    if (isSeat(end)) return undefined;
    const [endX, endY] = [at(end.x), at(end.y)];
    const [aheadX, aheadY] = ahead;
    let nearest: Sight | undefined;
    const see = (other: DrawnLine, distance: number, point: SolverPoint, x: number, y: number): void => {
      if (!(distance > CLOSE && distance < (nearest?.distance ?? Infinity) - CLOSE)) return;
      const weight = weightBetween(ray, other);
      if (weight > 0)
        nearest = {
          from: end,
          wall: other.shape,
          distance,
          point,
          measure: [x, y],
          weight,
          isBetween: other.shape !== ray.shape,
        };
    };
    // It runs for each pair of lines, and so makes no records of its own.
    for (const other of lines) {
      const { a, b } = other;
      if (a === end || b === end) continue;
      const [toX, toY] = [at(a.x) - endX, at(a.y) - endY];
      const [sideX, sideY] = [at(b.x) - at(a.x), at(b.y) - at(a.y)];
      const aside = aheadX * toY - aheadY * toX;
      const slant = aheadX * sideY - aheadY * sideX;
      if (Math.abs(aside) < IN_LINE) see(other, aheadX * toX + aheadY * toY, a, aheadX, aheadY);
      if (Math.abs(aside + slant) < IN_LINE)
        see(other, aheadX * (toX + sideX) + aheadY * (toY + sideY), b, aheadX, aheadY);
      const width = Math.hypot(sideX, sideY);
      if (!(Math.abs(slant) > width * (other.shape === ray.shape ? IN_LINE : ACROSS))) continue;
      const along = (-aside / slant) * width;
      if (along > CLOSE && along < width - CLOSE)
        see(other, (toX * sideY - toY * sideX) / slant, a, sideY / slant, -sideX / slant);
    }
    return nearest;
  }
}

function keepDistance({ from, point, distance, weight, isBetween, measure: [x, y] }: Sight): readonly Trait[] {
  const measure: Trait["measure"] = (valueOf, slopes) => {
    slopes[0] = -x;
    slopes[1] = -y;
    slopes[2] = x;
    slopes[3] = y;
    return x * (valueOf(point.x) - valueOf(from.x)) + y * (valueOf(point.y) - valueOf(from.y));
  };
  return lengthTraits("gap", weight, [from.x, from.y, point.x, point.y], distance, measure, { growsEvenly: isBetween });
}
