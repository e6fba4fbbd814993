import { dot2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { SolverPoint } from "../../problem/unknowns.ts";
import type { Drawing, DrawnLine, Shape } from "../drawing.ts";
import { SIDES } from "../layout.ts";
import { lengthTraits, sumOf, type Term, type Trait } from "../trait.ts";

import type { Heads } from "./ends-on-discs.ts";

const GAP = 1;
/** Between ends on a head. */
const OPENING = 0.35;
/** With more lines, each of which looks at all others, it takes too long. */
const MOST_LINES = 250;

/** Millimetres. */
const CLOSE = 1e-6;
const IN_LINE = 1e-5;

/** Where a line begins, and its way and length; up to the corners that it had before they were rounded. */
interface Side {
  readonly shape: Shape;
  readonly a: SolverPoint;
  readonly b: SolverPoint;
  readonly x: number;
  readonly y: number;
  readonly wayX: number;
  readonly wayY: number;
  readonly length: number;
}

/** From where it is looked for what is ahead. */
interface Ray {
  readonly from: SolverPoint;
  readonly x: number;
  readonly y: number;
  readonly aheadX: number;
  readonly aheadY: number;
}

interface Sight {
  readonly from: SolverPoint;
  readonly distance: number;
  /** The points between which it is measured, each with its share; between the ends of a side that is met aslant. */
  readonly met: readonly (readonly [point: SolverPoint, share: number])[];
  /** Times this, the way there is the distance. */
  readonly measure: Vec2;
}

/** Thicknesses and openings of a shape: how far it is from the end of a line, straight on, to the next one. */
export function gapTraits({ at, lines }: Drawing, { headAt }: Heads): readonly Trait[] {
  const drawn = lines.filter(({ isHelper }) => !isHelper);
  if (drawn.length > MOST_LINES) return [];
  const outlines = groupBy(drawn.map(sideOf), ({ shape }) => shape);
  return [...outlines.values()].flatMap((sides) => {
    const straightOn = sides
      .flatMap(raysAlong)
      .flatMap((ray) => lookAhead(ray, sides) ?? [])
      .flatMap((sight) => sightTraits(headAt(sight.from) ? OPENING : GAP, sight));
    const fromTips = tipsOf(sides)
      .flatMap((ray) => lookAhead(ray, sides) ?? [])
      .flatMap((sight) => sightTraits(GAP, sight));
    return straightOn.concat(fromTips.filter(({ kind }) => kind === "least length"));
  });

  function sideOf({ shape, a, b }: DrawnLine): Side {
    const [x, y] = [at(a.x), at(a.y)];
    const [wayX, wayY] = [at(b.x) - x, at(b.y) - y];
    return { shape, a, b, x, y, wayX, wayY, length: Math.hypot(wayX, wayY) };
  }
}

function raysAlong({ a, b, x, y, wayX, wayY, length }: Side): readonly Ray[] {
  if (length < CLOSE) return [];
  const [aheadX, aheadY] = [wayX / length, wayY / length];
  return [
    { from: b, x: x + wayX, y: y + wayY, aheadX, aheadY },
    { from: a, x, y, aheadX: -aheadX, aheadY: -aheadY },
  ];
}

/** From corners that point at another side, as in the waist of a bow tie: they mustn't get there. */
function tipsOf(sides: readonly Side[]): readonly Ray[] {
  const ends = sides.flatMap(({ a, b, x, y, wayX, wayY }) => [
    { from: a, x, y, wayX, wayY },
    { from: b, x: x + wayX, y: y + wayY, wayX: -wayX, wayY: -wayY },
  ]);
  return [...groupBy(ends, ({ from }) => from).values()].flatMap((both) => {
    const [end] = both;
    if (!end || both.length !== 2) return [];
    return SIDES.filter((ahead) => both.every(({ wayX, wayY }) => dot2([wayX, wayY], ahead) < -CLOSE)).map(
      ([aheadX, aheadY]): Ray => ({ from: end.from, x: end.x, y: end.y, aheadX, aheadY }),
    );
  });
}

function sightTraits(weight: number, { met, measure: [x, y], distance }: Sight): readonly Trait[] {
  const terms = met.flatMap(([point, share]): readonly Term[] => [
    [point.x, x * share],
    [point.y, y * share],
  ]);
  const unknowns = terms.map(([unknown]) => unknown);
  return lengthTraits("gap", weight, unknowns, distance, (valueOf, slopes) => sumOf(terms, valueOf, slopes));
}

function lookAhead({ from, x: fromX, y: fromY, aheadX, aheadY }: Ray, sides: readonly Side[]): Sight | undefined {
  let nearest: Sight | undefined;
  const see = (distance: number, a: SolverPoint, b: SolverPoint, share: number, x: number, y: number): void => {
    if (distance > CLOSE && distance < (nearest?.distance ?? Infinity) - CLOSE)
      nearest = {
        from,
        distance,
        met: [[from, -1], [a, 1 - share], ...(share > 0 ? [[b, share] as const] : [])],
        measure: [x, y],
      };
  };
  // It runs for each pair of lines, and so makes no records of its own.
  for (const { a, b, x, y, wayX, wayY, length } of sides) {
    const toX = x - fromX;
    const toY = y - fromY;
    const aside = aheadX * toY - aheadY * toX;
    const slant = aheadX * wayY - aheadY * wayX;
    const isAcross = Math.abs(slant) > length * IN_LINE;
    const along = isAcross ? (-aside / slant) * length : 0;
    const isMet = along > CLOSE && along < length - CLOSE;
    const startsAhead = Math.abs(aside) < IN_LINE;
    const endsAhead = Math.abs(aside + slant) < IN_LINE;
    if (!(isMet || startsAhead || endsAhead) || a === from || b === from) continue;
    if (startsAhead) see(aheadX * toX + aheadY * toY, a, b, 0, aheadX, aheadY);
    if (endsAhead) see(aheadX * (toX + wayX) + aheadY * (toY + wayY), b, a, 0, aheadX, aheadY);
    if (isMet)
      see(
        (toX * wayY - toY * wayX) / slant,
        a,
        b,
        Math.abs(slant) > length * (1 - 1e-5) ? 0 : along / length,
        wayY / slant,
        -wayX / slant,
      );
  }
  return nearest;
}
