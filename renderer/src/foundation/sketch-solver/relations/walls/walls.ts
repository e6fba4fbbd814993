import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { AXES } from "../../drawing/axes.ts";
import { isLevelOrUpright, type Drawing } from "../../drawing/drawing.ts";
import { reaches, type DrawnArc } from "../../drawing/drawn-arcs.ts";
import type { Layout } from "../../drawing/layout.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import type { Segment } from "../../drawing/segments.ts";
import { stepBetween } from "../../drawing/terms.ts";
import type { Measured, Trait } from "../../least-change/trait.ts";
import { PLACES, TURNS } from "../../least-change/weights.ts";
import { lineDistance, sumMeasured } from "../measures.ts";
import { placeTrait, tiltTrait } from "../trait-kinds.ts";

/** With more sides, each of which looks at all others, it takes too long. */
export const MOST_SIDES = 250;
/** Radians: what is drawn by hand is hardly ever parallel. */
const TAPER = 0.1;
/** A share of the shorter side: what is thicker is solid. */
const THICKEST = 0.45;
/** Up to so many times the thickness apart, ends lie across from each other. */
const OPPOSITE = 1.3;

/** Lies between two sides that run along each other, or between two arcs about one centre. */
export interface Wall {
  readonly sides: readonly [Segment | DrawnArc, Segment | DrawnArc];
  readonly isLevelOrUpright: boolean;
  readonly thickness: Measured;
  /** Keeps the sides parallel, with their ends across from each other, or the arcs about one centre. Few are asked for it. */
  readonly alongside: () => readonly Trait[];
}

export const wallsOf = (drawing: Drawing, layout: Layout): readonly Wall[] => [
  ...straightWalls(drawing, layout),
  ...roundWalls(drawing, layout),
];

function straightWalls({ geometry, at }: Drawing, { segments }: Layout): readonly Wall[] {
  if (segments.length > MOST_SIDES) return [];
  const sides = segments.toSorted((one, other) => one.length - other.length);
  return sides.flatMap((short, i): readonly Wall[] => {
    const long = nearestAlong(short, sides.slice(i + 1));
    if (!long) return [];
    const distance = distanceAlong(short, long);
    const runsTheSameWay = short.wayX * long.wayX + short.wayY * long.wayY > 0;
    const other = runsTheSameWay ? long : { a: long.b, b: long.a };
    // Where corners turn, the ends give way rather than the wall.
    const ends = [
      { a: other.a, b: short.a },
      { a: other.b, b: short.b },
    ].filter(({ a, b }) => dist2(geometry.position(a), geometry.position(b)) < OPPOSITE * distance);
    return [
      {
        sides: [short, long],
        isLevelOrUpright: isLevelOrUpright(short, at),
        thickness: lineDistance([short.a, short.b], other, at),
        alongside: () => [
          tiltTrait("gap", (PLACES.parallel * short.length) / distance, short, other, at),
          ...ends.map((end) => tiltTrait("angle", TURNS.wallEnd, end, other, at)),
        ],
      },
    ];
  });
}

/** In a grille, a side has walls with all others: the nearest one says enough, and the rest would take long. */
function nearestAlong(short: Segment, longer: readonly Segment[]): Segment | undefined {
  let [nearest, distance]: [Segment | undefined, number] = [undefined, THICKEST * short.length];
  for (const long of longer) {
    const apart = distanceAlong(short, long);
    if (apart < distance) [nearest, distance] = [long, apart];
  }
  return nearest;
}

/** How far apart two sides are that run along each other. Others have no distance. */
function distanceAlong(short: Segment, long: Segment): number {
  if (Math.abs(long.wayX * short.wayY - long.wayY * short.wayX) > TAPER) return Infinity;
  // From the start of the long one to the middle of the short one.
  const x = short.x + (short.length / 2) * short.wayX - long.x;
  const y = short.y + (short.length / 2) * short.wayY - long.y;
  const [along, across] = [long.wayX * x + long.wayY * y, Math.abs(long.wayX * y - long.wayY * x)];
  const isBeside = Math.abs(along - long.length / 2) < (short.length + long.length) / 2;
  return isBeside && across > SAME_PLACE ? across : Infinity;
}

function roundWalls({ geometry, at }: Drawing, { solidArcs }: Layout): readonly Wall[] {
  // Holes and discs change alone.
  const arcs = solidArcs
    .filter(({ isCircle }) => !isCircle)
    .toSorted((one, other) => at(one.radius) - at(other.radius));
  return arcs.flatMap((inner, i) =>
    arcs.slice(i + 1).flatMap((outer): readonly Wall[] => {
      const apart = dist2(geometry.position(inner.center), geometry.position(outer.center));
      if (apart > at(inner.radius) || !areBentAlike(inner, outer)) return [];
      // By the larger radius: a small one that no longer fits in there has to leave the common centre.
      const alongside = () =>
        AXES.map((axis) =>
          placeTrait(
            "gap",
            PLACES.oneCentre,
            stepBetween(inner.center[axis], outer.center[axis]),
            at(outer.radius),
            at,
          ),
        );
      const thickness = sumMeasured(stepBetween(inner.radius, outer.radius), at);
      return [{ sides: [inner, outer], isLevelOrUpright: false, thickness, alongside }];
    }),
  );
}

/** Whether one lies on the same side of its centre as the other: two rounded corners of a narrow end don't. */
const areBentAlike = (one: DrawnArc, other: DrawnArc): boolean =>
  reaches(one, middleWay(other)) || reaches(other, middleWay(one));

const middleWay = ({ start, sweep }: DrawnArc): Vec2 => [Math.cos(start + sweep / 2), Math.sin(start + sweep / 2)];
