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
/** The share of the shorter side that must at least run along the other one. */
const SHARED = 0.15;
/** A share of the shorter side: what is thicker is solid. */
const THICKEST = 0.45;
/** Up to so many times the thickness apart, ends lie across from each other. */
const OPPOSITE = 1.3;
/** A share of the smaller radius: arcs whose centres are further apart have nothing to do with each other. */
const NEARLY_CONCENTRIC = 0.5;

/** Lies between two sides that run along each other, or between two arcs about one centre. */
export interface Wall {
  /** Straight ones are level or upright. Of a ring, one side or both are whole circles. */
  readonly kind: "straight" | "slanting" | "round" | "ring";
  readonly sides: readonly [Segment | DrawnArc, Segment | DrawnArc];
  readonly thickness: Measured;
  /** Keeps the sides parallel, or the arcs about one centre. */
  readonly alongside: readonly Trait[];
  /** Keeps ends that lie across from each other there, where corners turn. */
  readonly ends: readonly Trait[];
}

export const wallsOf = (drawing: Drawing, layout: Layout): readonly Wall[] => [
  ...straightWalls(drawing, layout),
  ...roundWalls(drawing, layout),
];

function straightWalls({ geometry, at }: Drawing, { segments }: Layout): readonly Wall[] {
  if (segments.length > MOST_SIDES) return [];
  const sides = segments.toSorted((one, other) => one.length - other.length);
  return sides.flatMap((short, i): readonly Wall[] => {
    // In a grille, a side has walls with all others: the nearest one says enough, and the rest would take long.
    const [nearest] = sides
      .slice(i + 1)
      .map((long) => ({ long, distance: distanceAlong(short, long) }))
      .toSorted((one, other) => one.distance - other.distance);
    if (!nearest || nearest.distance > THICKEST * short.length) return [];
    const { long, distance } = nearest;
    const runsTheSameWay = short.wayX * long.wayX + short.wayY * long.wayY > 0;
    const other = runsTheSameWay ? long : { a: long.b, b: long.a };
    const ends = [
      { a: other.a, b: short.a },
      { a: other.b, b: short.b },
    ]
      .filter(({ a, b }) => dist2(geometry.position(a), geometry.position(b)) < OPPOSITE * distance)
      .map((end) => tiltTrait("angle", TURNS.wallEnd, end, other, at));
    return [
      {
        kind: isLevelOrUpright(short, at) ? "straight" : "slanting",
        sides: [short, long],
        thickness: lineDistance([short.a, short.b], other, at),
        alongside: [tiltTrait("gap", (PLACES.parallel * short.length) / distance, short, other, at)],
        ends,
      },
    ];
  });
}

/** How far apart two sides are that run along each other. Others have no distance. */
function distanceAlong(short: Segment, long: Segment): number {
  const ends = [0, short.length].map((share) => {
    const [x, y] = [short.x + share * short.wayX - long.x, short.y + share * short.wayY - long.y];
    return { along: long.wayX * x + long.wayY * y, across: Math.abs(long.wayX * y - long.wayY * x) };
  });
  const [from = 0, to = 0] = ends.map(({ along }) => along).toSorted((one, other) => one - other);
  const shared = Math.min(to, long.length) - Math.max(from, 0);
  const distance = Math.min(...ends.map(({ across }) => across));
  const isParallel = Math.abs(long.wayX * short.wayY - long.wayY * short.wayX) < TAPER;
  return isParallel && shared > SHARED * short.length && distance > SAME_PLACE ? distance : Infinity;
}

function roundWalls({ geometry, at }: Drawing, { solidArcs }: Layout): readonly Wall[] {
  const arcs = solidArcs.toSorted((one, other) => at(one.radius) - at(other.radius));
  return arcs.flatMap((inner, i) =>
    arcs.slice(i + 1).flatMap((outer): readonly Wall[] => {
      const apart = dist2(geometry.position(inner.center), geometry.position(outer.center));
      const isRing = inner.isCircle || outer.isCircle;
      const isNearlyRing =
        !isRing &&
        inner.shape === outer.shape &&
        apart < NEARLY_CONCENTRIC * at(inner.radius) &&
        areBentAlike(inner, outer);
      if (apart > SAME_PLACE && !isNearlyRing) return [];
      const thickness = sumMeasured(stepBetween(inner.radius, outer.radius), at);
      // By the larger radius: a small one that no longer fits in there has to leave the common centre.
      const alongside = AXES.map((axis) =>
        placeTrait("gap", PLACES.oneCentre, stepBetween(inner.center[axis], outer.center[axis]), at(outer.radius), at),
      );
      return [{ kind: isRing ? "ring" : "round", sides: [inner, outer], thickness, alongside, ends: [] }];
    }),
  );
}

/** Whether one lies on the same side of its centre as the other: two rounded corners of a narrow end don't. */
const areBentAlike = (one: DrawnArc, other: DrawnArc): boolean =>
  reaches(one, middleWay(other)) || reaches(other, middleWay(one));

const middleWay = ({ start, sweep }: DrawnArc): Vec2 => [Math.cos(start + sweep / 2), Math.sin(start + sweep / 2)];
