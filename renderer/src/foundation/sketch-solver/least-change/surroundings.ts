import { dot2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing, Shape } from "./drawing.ts";
import {
  alongTerms,
  areEntangled,
  evenSides,
  SIDES,
  sidesOf,
  spotTerms,
  WAYS,
  type Figure,
  type Layout,
} from "./layout.ts";
import { joinTerms, leastTrait, MOST_TERMS, placeTrait, SHORT, type Trait } from "./trait.ts";
import { nearestWall, type Sight } from "./walls.ts";

// What the distance costs: to the frame in which a shape lies, to others in that, and to what is beside it.
const TO_FRAME = 1;
const TO_NEIGHBOUR = 0.5;
const BESIDE = 2;
/** A share of that where the two are asked to come nearer or go further apart. */
const BETWEEN_MOVED = 0.6;
/** How much more it costs when next to nothing is left, and in a frame when less than half is. */
const DEARER = 10;
const SPARSE = 1.5;
const HALF = 0.5;

const MIDWAY = 4;
const LEVEL = 12;
/** The higher, the nearer to a side things must lie to go along with it. */
const IN_FRAME = 5;

/** Millimetres. */
const SAME_DISTANCE = 1e-4;
/** With more of them it takes too long. */
const MOST_WALLS = 1000;

interface Surroundings {
  readonly traits: readonly Trait[];
  /** Shapes that lie in others, and go along with these. */
  readonly enclosed: ReadonlySet<Shape>;
}

/**
 * How far it is from each shape to what stands around it. What lies in a frame stays in there: midway between others, near
 * the side that it was drawn at, or away from all of them where it was; and level with its neighbours. Those in `placed`
 * have their place already.
 */
export function surroundingTraits(drawing: Drawing, layout: Layout, placed: ReadonlySet<Shape>): Surroundings {
  const { at, moves, hanging, size } = drawing;
  const { figures, frameOf, straight, round } = layout;
  if (straight.length + round.length > MOST_WALLS) return { traits: [], enclosed: new Set() };
  const free = figures.filter(({ shape }) => !hanging.has(shape) && !placed.has(shape));
  const frames = new Map(
    free.flatMap((figure) => {
      const frame = figures.some((other) => areEntangled(figure, other)) ? undefined : frameOf(figure);
      return frame ? [[figure, frame] as const] : [];
    }),
  );
  const circles = new Set(round.flatMap(({ shape, isCircle }) => (isCircle ? [shape] : [])));
  return {
    traits: [...free.flatMap(keepDistances), ...[...frames].flatMap(keepInFrame), ...WAYS.flatMap(keepLevel)],
    enclosed: new Set([...frames.keys()].map(({ shape }) => shape)),
  };

  function keepDistances(figure: Figure): readonly Trait[] {
    const { shape, spots } = figure;
    if (goesFar(shape)) return [];
    const frame = frames.get(figure);
    const hidden = new Set(figures.flatMap((other) => (areEntangled(figure, other) ? [other.shape] : [])));
    const isHidden = (wall: Shape): boolean => wall === shape || hidden.has(wall) || (!frame && circles.has(wall));
    const [right, left, up, down] = SIDES.map((ahead): Sight | undefined => {
      const farthest = Math.max(...spots.map(({ place }) => dot2(place, ahead)));
      const outermost = spots.filter(({ place }) => dot2(place, ahead) > farthest - SAME_DISTANCE);
      const sights = outermost.flatMap((spot) => nearestWall(layout, at, spot, ahead, isHidden) ?? []);
      return sights.toSorted((one, other) => one.distance - other.distance)[0];
    });
    const distances = [right, left, up, down].flatMap((sight) => (sight ? keepDistance(shape, sight, frame) : []));
    return frame ? [...distances, ...keepMidway(shape, left, right), ...keepMidway(shape, down, up)] : distances;
  }

  function keepDistance(shape: Shape, sight: Sight, frame: Figure | undefined): readonly Trait[] {
    const { wall, distance, terms, sizes } = sight;
    const weight = (!frame ? BESIDE : wall === frame.shape ? TO_FRAME : TO_NEIGHBOUR) * shareBetween(shape, wall);
    if (weight === 0) return [];
    const gap = placeTrait("gap", weight, terms, distance, at);
    const isBetweenHoles = sizes.length > 1;
    if (isBetweenHoles) return [gap];
    const atLeast = (share: number, price: number): Trait =>
      leastTrait("gap", weight * price, share, distance, terms, sizes, at);
    return [gap, atLeast(SHORT, DEARER), ...(frame ? [atLeast(HALF, SPARSE)] : [])];
  }

  function goesFar(shape: Shape): boolean {
    return moves.some(({ isFar, shapes }) => isFar && shapes.has(shape));
  }

  /** Nothing where one of them is asked to go to another place altogether. */
  function shareBetween(shape: Shape, other: Shape): number {
    if (goesFar(shape) || goesFar(other)) return 0;
    return moves.some(({ shapes }) => shapes.has(shape) && shapes.has(other)) ? BETWEEN_MOVED : 1;
  }

  function keepMidway(shape: Shape, one: Sight | undefined, other: Sight | undefined): readonly Trait[] {
    if (!one || !other || Math.abs(one.distance - other.distance) > SAME_DISTANCE) return [];
    if ([one, other].some(({ wall }) => shareBetween(shape, wall) < 1)) return [];
    const terms = joinTerms([...one.terms, ...other.terms.map(([unknown, factor]) => [unknown, -factor] as const)]);
    return terms.length > MOST_TERMS ? [] : [placeTrait("middle", MIDWAY, terms, one.distance, at)];
  }

  /** As far as it was from where the frame was begun, or from the middle of one that is even about an axis. */
  function keepInFrame([{ shape, spots }, frame]: readonly [Figure, Figure]): readonly Trait[] {
    const [first] = spots;
    if (!first || shareBetween(shape, frame.shape) < 1) return [];
    return WAYS.map(([axis, along]) => {
      const sides = evenSides(frame, axis);
      const anchors = sides.length > 0 ? sides : frame.spots.slice(0, 1);
      const place = anchors.flatMap((spot) => spotTerms(spot, along, -1 / anchors.length));
      return placeTrait("point", IN_FRAME, [...alongTerms(first.point, along), ...place], size, at);
    });
  }

  /** Of each shape the middle, to that of the one before. */
  function keepLevel([axis, along]: (typeof WAYS)[number]): readonly Trait[] {
    const middleOf = ({ box }: Figure): number => (box[axis] + (axis === 0 ? box[2] : box[3])) / 2;
    const sorted = [...frames.keys()].toSorted((one, other) => middleOf(one) - middleOf(other));
    const latest = new Map<Figure | undefined, Figure>();
    return sorted.flatMap((figure) => {
      const frame = frames.get(figure);
      const former = latest.get(frame);
      latest.set(frame, figure);
      if (!former || middleOf(figure) - middleOf(former) > SAME_DISTANCE) return [];
      if (shareBetween(figure.shape, former.shape) < 1) return [];
      const terms = [figure, former].flatMap((each) =>
        sidesOf(each, axis).flatMap((spot) => spotTerms(spot, along, each === figure ? 1 / 2 : -1 / 2)),
      );
      return [placeTrait("alignment", LEVEL, joinTerms(terms), size, at)];
    });
  }
}
