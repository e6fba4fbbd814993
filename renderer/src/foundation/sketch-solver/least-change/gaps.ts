import { scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { SolverPoint } from "../problem/unknowns.ts";

import type { Drawing, DrawnLine, Shape } from "./drawing.ts";
import type { Heads } from "./heads.ts";
import { lengthTraits, type Trait } from "./trait.ts";

const GAP = 1;
/** With more lines, each of which looks at all others, it takes too long. */
const MOST_LINES = 250;

/** Millimetres. */
const CLOSE = 1e-6;
const IN_LINE = 1e-5;

/** From where it is looked for what is ahead. */
interface Ray {
  readonly from: SolverPoint;
  readonly ahead: Vec2;
  readonly shape: Shape;
}

interface Sight {
  readonly from: SolverPoint;
  readonly distance: number;
  /** What is met: a point, or the line that begins there. */
  readonly point: SolverPoint;
  /** Times this, the way to that point is the distance. */
  readonly measure: Vec2;
}

/** Thicknesses and openings of a shape: how far it is from the end of a line, straight on, to the next one. */
export function gapTraits(drawing: Drawing, { isSeat }: Heads): readonly Trait[] {
  const { at } = drawing;
  const lines = drawing.lines.filter(({ isHelper }) => !isHelper);
  if (lines.length > MOST_LINES) return [];
  return lines
    .flatMap(raysAlong)
    .flatMap((ray) => lookAhead(ray) ?? [])
    .flatMap(keepDistance);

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

  function lookAhead(ray: Ray): Sight | undefined {
    const { from: end, ahead } = ray;
    if (isSeat(end)) return undefined;
    const [endX, endY] = [at(end.x), at(end.y)];
    const [aheadX, aheadY] = ahead;
    let nearest: Sight | undefined;
    const see = (distance: number, point: SolverPoint, x: number, y: number): void => {
      if (distance > CLOSE && distance < (nearest?.distance ?? Infinity) - CLOSE)
        nearest = { from: end, distance, point, measure: [x, y] };
    };
    // It runs for each pair of lines, and so makes no records of its own.
    for (const other of lines) {
      const { a, b } = other;
      if (other.shape !== ray.shape || a === end || b === end) continue;
      const [toX, toY] = [at(a.x) - endX, at(a.y) - endY];
      const [sideX, sideY] = [at(b.x) - at(a.x), at(b.y) - at(a.y)];
      const aside = aheadX * toY - aheadY * toX;
      const slant = aheadX * sideY - aheadY * sideX;
      if (Math.abs(aside) < IN_LINE) see(aheadX * toX + aheadY * toY, a, aheadX, aheadY);
      if (Math.abs(aside + slant) < IN_LINE) see(aheadX * (toX + sideX) + aheadY * (toY + sideY), b, aheadX, aheadY);
      const width = Math.hypot(sideX, sideY);
      if (!(Math.abs(slant) > width * IN_LINE)) continue;
      const along = (-aside / slant) * width;
      if (along > CLOSE && along < width - CLOSE)
        see((toX * sideY - toY * sideX) / slant, a, sideY / slant, -sideX / slant);
    }
    return nearest;
  }
}

function keepDistance({ from, point, distance, measure: [x, y] }: Sight): readonly Trait[] {
  const measure: Trait["measure"] = (valueOf, slopes) => {
    slopes[0] = -x;
    slopes[1] = -y;
    slopes[2] = x;
    slopes[3] = y;
    return x * (valueOf(point.x) - valueOf(from.x)) + y * (valueOf(point.y) - valueOf(from.y));
  };
  return lengthTraits("gap", GAP, [from.x, from.y, point.x, point.y], distance, measure);
}
