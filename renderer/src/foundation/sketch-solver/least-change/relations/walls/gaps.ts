import { dot2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { directionFromEnd } from "#foundation/sketch-edit/direction-from-end.ts";

import type { SolverPoint } from "../../../problem/unknowns.ts";
import type { Drawing, DrawnLine, Shape } from "../../drawing.ts";
import { SIDES } from "../../figure.ts";
import { lengthTraits, sumOf, type Term, type Trait } from "../../trait.ts";
import { LENGTHS } from "../../weights.ts";
import { isMoreThanHalf } from "../arcs/arc-bend.ts";
import type { ArcJoints } from "../arcs/arc-joints.ts";
import type { Heads } from "../arcs/ends-on-discs.ts";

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

/** Where a curve leaves a corner, and in which direction. */
type End = Pick<Side, "x" | "y" | "wayX" | "wayY"> & Pick<Ray, "from">;

/** From where it is looked for what is ahead. */
interface Ray {
  readonly from: SolverPoint;
  readonly x: number;
  readonly y: number;
  readonly aheadX: number;
  readonly aheadY: number;
}

/** The side that is met, and where. */
interface Sight {
  readonly side: Side;
  readonly distance: number;
  /** How far along the side it is met aslant; 0 or 1 where the distance is that of an end. */
  readonly share: number;
  /** Times this, the way there is the distance. */
  readonly measure: Vec2;
  /** The end of the side, if that lies straight ahead. */
  readonly corner?: SolverPoint;
}

/**
 * Thicknesses and openings of a shape: how far it is from the end of a line, straight on, to the next one, and between
 * corners that point at each other, as in the waist of a bow tie.
 */
export function gapTraits(
  drawing: Drawing,
  { headAt }: Heads,
  { chords }: ArcJoints,
  keepsWalls: boolean,
): readonly Trait[] {
  const gap = keepsWalls ? LENGTHS.gapBeforeCrossing : LENGTHS.gap;
  const { at, lines } = drawing;
  const drawn = lines.filter(({ isHelper }) => !isHelper);
  if (drawn.length > MOST_LINES) return [];
  const outlines = groupBy(drawn.map(sideOf), ({ shape }) => shape);
  const arcs = groupBy([...chords.values()].map(sideOf), ({ shape }) => shape);
  const bows = groupBy(bowEnds(drawing), ({ shape }) => shape);
  return [...outlines].flatMap(([shape, sides]) => {
    const straightOn = sides
      .flatMap(raysAlong)
      .flatMap((ray) => traitsAhead(headAt(ray.from) ? LENGTHS.opening : gap, ray, sides));
    const all = sides.concat(arcs.get(shape) ?? []);
    const tips = tipsOf([...sides.flatMap(endsOf), ...(bows.get(shape) ?? [])]);
    const fromTips = tips.flatMap((ray) => {
      const met = lookAhead(ray, all)?.corner;
      const isNeck = tips.some(
        ({ from, aheadX, aheadY }) => from === met && aheadX === -ray.aheadX && aheadY === -ray.aheadY,
      );
      return traitsAhead(gap, ray, all).filter(({ kind }) => isNeck || kind === "least length");
    });
    return straightOn.concat(fromTips);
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

const endsOf = ({ a, b, x, y, wayX, wayY }: Side): readonly End[] => [
  { from: a, x, y, wayX, wayY },
  { from: b, x: x + wayX, y: y + wayY, wayX: -wayX, wayY: -wayY },
];

/** Of arcs and splines: they leave a corner in another direction than straight to the next one. */
function bowEnds({ sketch, geometry, at, shapeOf }: Drawing): readonly (End & Pick<Side, "shape">)[] {
  const bows = sketch.entities.filter(
    (entity) => entity.kind === "spline" || (entity.kind === "arc" && !isMoreThanHalf(geometry, entity)),
  );
  return bows.flatMap((entity) =>
    [...new Set(entityEndpoints(entity))].flatMap((id) => {
      const from = geometry.point(id);
      const way = directionFromEnd(geometry.entities, entity.id, id);
      if (!from || !way) return [];
      return [{ shape: shapeOf(id), from, x: at(from.x), y: at(from.y), wayX: way[0], wayY: way[1] }];
    }),
  );
}

/** From corners that point at another side: they mustn't get there. */
const tipsOf = (ends: readonly End[]): readonly Ray[] =>
  [...groupBy(ends, ({ from }) => from).values()].flatMap((both) => {
    const [end] = both;
    if (!end || both.length !== 2) return [];
    return SIDES.filter((ahead) => both.every(({ wayX, wayY }) => dot2([wayX, wayY], ahead) < -CLOSE)).map(
      ([aheadX, aheadY]): Ray => ({ from: end.from, x: end.x, y: end.y, aheadX, aheadY }),
    );
  });

function traitsAhead(weight: number, ray: Ray, sides: readonly Side[]): readonly Trait[] {
  const sight = lookAhead(ray, sides);
  if (!sight) return [];
  const {
    side: { a, b },
    distance,
    share,
    measure: [x, y],
  } = sight;
  const terms: Term[] = [];
  const add = (point: SolverPoint, factor: number): void =>
    void terms.push([point.x, x * factor], [point.y, y * factor]);
  add(ray.from, -1);
  if (share < 1) add(a, 1 - share);
  if (share > 0) add(b, share);
  const unknowns = terms.map(([unknown]) => unknown);
  return lengthTraits("gap", weight, unknowns, distance, (valueOf, slopes) => sumOf(terms, valueOf, slopes));
}

function lookAhead({ from, x: fromX, y: fromY, aheadX, aheadY }: Ray, sides: readonly Side[]): Sight | undefined {
  let nearest: Sight | undefined;
  const isNearest = (distance: number): boolean =>
    distance > CLOSE && distance < (nearest?.distance ?? Infinity) - CLOSE;
  // It runs for each pair of lines, and so makes no records but of what is nearer.
  for (const side of sides) {
    const { a, b, x, y, wayX, wayY, length } = side;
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
    const toStart = aheadX * toX + aheadY * toY;
    if (startsAhead && isNearest(toStart))
      nearest = { side, distance: toStart, share: 0, measure: [aheadX, aheadY], corner: a };
    const toEnd = aheadX * (toX + wayX) + aheadY * (toY + wayY);
    if (endsAhead && isNearest(toEnd))
      nearest = { side, distance: toEnd, share: 1, measure: [aheadX, aheadY], corner: b };
    const distance = (toX * wayY - toY * wayX) / slant;
    if (isMet && isNearest(distance)) {
      const share = Math.abs(slant) > length * (1 - 1e-5) ? 0 : along / length;
      nearest = { side, distance, share, measure: [wayY / slant, -wayX / slant] };
    }
  }
  return nearest;
}
