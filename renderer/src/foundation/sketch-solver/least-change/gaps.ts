import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import type { SolverPoint } from "../problem/unknowns.ts";

import type { Drawing, DrawnLine } from "./drawing.ts";
import type { Heads } from "./heads.ts";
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

interface Sight {
  readonly distance: number;
  /** What is met: a point, or the line that begins there. */
  readonly point: SolverPoint;
  /** Times this, the way to that point is the distance. */
  readonly measure: Vec2;
  readonly weight: number;
}

/** Thicknesses and openings: how far it is from the end of a line, straight on, to the next line. */
export function gapTraits(drawing: Drawing, { isSeat }: Heads, isPulled: boolean): readonly Trait[] {
  const { at, moves } = drawing;
  const lines = drawing.lines.filter(({ isHelper }) => !isHelper);
  if (lines.length > MOST_LINES) return [];
  const rays = lines.flatMap((line) => [line, { ...line, a: line.b, b: line.a }]);
  return rays.flatMap((ray) => {
    const sight = isSeat(ray.b) ? undefined : lookAhead(ray);
    if (!sight) return [];
    const { b } = ray;
    const { point, distance, weight, measure } = sight;
    const [x, y] = measure;
    return lengthTraits("gap", weight, [b.x, b.y, point.x, point.y], distance, (valueOf, slopes) => {
      slopes[0] = -x;
      slopes[1] = -y;
      slopes[2] = x;
      slopes[3] = y;
      return x * (valueOf(point.x) - valueOf(b.x)) + y * (valueOf(point.y) - valueOf(b.y));
    });
  });

  function weightBetween({ shape }: DrawnLine, other: DrawnLine): number {
    if (other.shape === shape) return WITHIN_SHAPE;
    const isFar = moves.some((move) => move.isFar && (move.shapes.has(shape) || move.shapes.has(other.shape)));
    if (isPulled || isFar) return 0;
    return moves.some(({ shapes }) => shapes.has(shape) && shapes.has(other.shape)) ? BETWEEN_MOVED : TO_ANOTHER;
  }

  function lookAhead(ray: DrawnLine): Sight | undefined {
    const { a: start, b: end } = ray;
    const [endX, endY] = [at(end.x), at(end.y)];
    const length = Math.hypot(endX - at(start.x), endY - at(start.y));
    if (length < CLOSE) return undefined;
    const [aheadX, aheadY] = [(endX - at(start.x)) / length, (endY - at(start.y)) / length];
    let nearest: Sight | undefined;
    const see = (other: DrawnLine, distance: number, point: SolverPoint, x: number, y: number): void => {
      if (!(distance > CLOSE && distance < (nearest?.distance ?? Infinity) - CLOSE)) return;
      const weight = weightBetween(ray, other);
      if (weight > 0) nearest = { distance, point, measure: [x, y], weight };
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
