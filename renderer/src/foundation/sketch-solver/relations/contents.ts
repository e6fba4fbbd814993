import { cross2, dist2, dot2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, Measure, Measured, Outline, Sides, Sight } from "../drawing/drawing.ts";
import { distanceBetween, distanceFrom, rimSpot } from "../drawing/measures.ts";
import { outermostSpots } from "../drawing/outlines.ts";
import { highOf, lowOf, WAYS, widthOf, type Axis } from "../drawing/places.ts";
import { lookAhead, sidesOf } from "../drawing/sight.ts";
import { keep, keepSome } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { PLACES, ROOM, SHARES } from "../least-change/weights.ts";
import type { Shape } from "../problem/drawn-shapes.ts";

import { ABOUT_EQUAL, equalTraits, type Equal } from "./equals.ts";

/** The shares of a room that are left while others can give way: around what stays where it is, and while it does. */
const ROOM_LEFT = 0.5;
const LITTLE_LEFT = 0.25;
/** The share of a window's width up to which there is a thin wall beside it. */
const THIN = 0.25;

/** Radians, or nearly so, as by hand. */
const HALF_TURN = 3;

/** Along an axis, between outlines or across one. */
interface Distance {
  readonly axis: Axis;
  /** The outline in or on which it is. */
  readonly base: Outline | undefined;
  readonly distance: Measured;
}

/** From an outline to the next side of another, such as from a hole to the edge of its plate. */
interface Room extends Sight, Distance {
  readonly outline: Outline;
  readonly weight: number;
}

/**
 * Holes, windows and what else lies in outlines or stands on them keep off the sides around them, go along with the nearest
 * corner, and stay as evenly spread as they are. Windows within walls only keep off and stay in the middle, and what a disc
 * carries only keeps off.
 */
export function contentTraits(
  drawing: Drawing,
  framed: ReadonlySet<Shape>,
  carried: ReadonlySet<Shape>,
): readonly Trait[] {
  const { outlines, sent, shifted, near } = drawing;
  const round = roundShapes(drawing);
  const apart = outlines.filter(({ shape }) => !sent.has(shape));
  const uncarried = apart.filter(({ shape }) => !carried.has(shape));
  const contents = uncarried.filter(({ shape }) => !framed.has(shape));
  // What stands on its own beside a wheel or a head may come close to that.
  const rooms = apart.flatMap((outline) =>
    metOnce(roomsAround(drawing, outline, round, (shape) => !(outline.base === undefined && round.has(shape)))),
  );
  const margins = uncarried.flatMap((outline) =>
    roomsAround(drawing, outline, round, (shape) => shape === outline.base?.shape),
  );
  const keptRooms = rooms.filter(({ outline }) => contents.includes(outline));
  const steps = stepsBetween(drawing, apart);
  const windows = contents.filter(({ shape, base }) => base && !round.has(shape));
  return [
    ...rooms.map((room) => offTrait(room, drawing)),
    ...apart.flatMap((outline) => offSlants(outline, drawing)),
    ...keptRooms.flatMap(({ weight, distance, outline, side }) => [
      keepSome(weight * ROOM.halfLeft, ROOM_LEFT, distance),
      // What a size shifts takes the end of an arm along rather than coming close to it.
      ...(shifted.has(outline.shape) ? [keepSome(weight, 1, distance)] : []),
      keepDistance(weight * (side.shape === outline.base?.shape ? 1 : SHARES.neighbour), distance, drawing),
    ]),
    ...nearCornerTraits(drawing, contents),
    ...steps.map(({ distance }) => keepDistance(PLACES.room, distance, drawing)),
    ...inLineTraits(drawing, windows),
    ...equalTraits([
      ...margins.map(equalMargin),
      ...keptRooms.filter(({ base, side }) => base?.shape === side.shape).map((room) => equalEnd(room, contents)),
      ...steps.filter(({ distance }) => distance.drawn > near).map((step) => equalTo("equalSteps", step)),
      ...windows.flatMap((window) => widthsOf(drawing, window)).map((width) => equalTo("twinWindows", width)),
    ]),
  ];
}

/** Holes, slots and wheels. */
const roundShapes = ({ arcs }: Drawing): ReadonlySet<Shape> =>
  new Set(arcs.flatMap(({ shape, curve, isHelper }) => (curve.sweep > HALF_TURN && !isHelper ? [shape] : [])));

/** The shorter a distance, the firmer it stays: so what is level with each other does, too. */
const keepDistance = (weight: number, distance: Measured, { near }: Drawing): Trait =>
  keep("form", weight, distance, Math.max(distance.drawn, near));

/** Equal to others of its kind in the same outline if they differ by little of the width of that. */
const equalTo = (kind: "equalMargins" | "equalSteps" | "twinWindows", { axis, base, distance }: Distance): Equal => ({
  among: [kind, axis, base],
  measured: distance,
  tolerance: ABOUT_EQUAL * (base ? widthOf(base.box, axis) : distance.drawn),
  weight: PLACES[kind],
});

/** What lies in the middle of an outline is as far from one side of it as from the other. */
const equalMargin = (margin: Room): Equal => ({
  ...equalTo("equalMargins", margin),
  among: [margin.axis, margin.outline],
});

/** So is a row, whose margins are less often equal by chance. */
function equalEnd(room: Room, contents: readonly Outline[]): Equal {
  const equal = equalTo("equalMargins", room);
  return { ...equal, among: [...equal.among, rowOf(room, contents)], tolerance: equal.tolerance / 2 };
}

/** The largest one that lies beside it along the axis: all in a row have the same. */
function rowOf({ axis, base, outline: { box } }: Room, contents: readonly Outline[]): Outline | undefined {
  const across = axis === 0 ? 1 : 0;
  return contents.find(
    (each) =>
      each.base === base &&
      lowOf(each.box, across) < highOf(box, across) &&
      lowOf(box, across) < highOf(each.box, across),
  );
}

/** To the right and left of an outline, above and below it. */
function roomsAround(
  drawing: Drawing,
  outline: Outline,
  round: ReadonlySet<Shape>,
  isSeen: (shape: Shape) => boolean,
): readonly Room[] {
  const { shape, box, base } = outline;
  const seen = sidesOf(drawing, (other) => other !== shape && isSeen(other));
  return WAYS.flatMap(([axis, along]) =>
    [along, scale2(along, -1)].flatMap((ahead): readonly Room[] => {
      const sight = nextAhead(drawing, seen, outline, ahead);
      if (!sight) return [];
      const isThin = !round.has(shape) && sight.distance.drawn < THIN * widthOf(box, axis);
      const weight = PLACES.room * (isThin ? SHARES.thinWall : 1);
      return [{ ...sight, axis, base, outline, weight }];
    }),
  );
}

/** A slanting side is met in two directions, of which the nearer one tells enough. */
const metOnce = (rooms: readonly Room[]): readonly Room[] =>
  rooms.filter(
    ({ side, distance }) =>
      !("way" in side && rooms.some((other) => other.side === side && other.distance.drawn < distance.drawn)),
  );

/** The nearest side that the outermost places of an outline meet. */
function nextAhead({ at, near }: Drawing, seen: Sides, { spots }: Outline, ahead: Vec2): Sight | undefined {
  const farthest = Math.max(...spots.map(({ place }) => dot2(place, ahead)));
  const [nearest] = spots
    .filter(({ place }) => dot2(place, ahead) > farthest - near)
    .flatMap((spot) => lookAhead(seen, spot, ahead, at) ?? [])
    // Where a belt touches its wheel, there is no room to keep.
    .filter(({ distance }) => distance.drawn > near)
    .toSorted((one, other) => one.distance.drawn - other.distance.drawn);
  return nearest;
}

/** A hole that gets larger takes room, though it pushes nobody before there is hardly any left. */
function offTrait({ outline, weight, distance, hole }: Room, { at, arcs }: Drawing): Trait {
  const own = arcs.find(({ shape, isCircle }) => isCircle && shape === outline.shape);
  const growing = [own, hole].flatMap((circle) => circle?.radius ?? []);
  // The distance goes from rim to rim as these were drawn, and doesn't know what the holes have grown by.
  const measure: Measure = (valueOf, slopes) =>
    distance.measure(valueOf, slopes) - growing.reduce((sum, radius) => sum + valueOf(radius) - at(radius), 0);
  return keepSome(weight * ROOM.littleLeft, LITTLE_LEFT, { ...distance, measure });
}

/** Windows stay behind the slanting sides at the outside of their frame, which they may see neither above nor beside them. */
function offSlants({ shape, frame }: Outline, { lines, points, near, at }: Drawing): readonly Trait[] {
  if (!frame || shape.size === 1) return [];
  const corners = points.filter((each) => each.shape === shape);
  return lines
    .filter((line) => line.shape === frame.shape && !line.isHelper && !line.isLevelOrUpright)
    .flatMap((line) => {
      const sides = frame.spots.map(({ place }) => cross2(line.way, sub2(place, line.start)));
      if (Math.min(...sides) < -near && Math.max(...sides) > near) return [];
      const [nearest] = corners
        .map(({ point }) => distanceFrom(line, point, at))
        .toSorted((one, other) => one.drawn - other.drawn);
      return nearest && nearest.drawn > near ? [keepSome(ROOM.littleLeft, LITTLE_LEFT, nearest)] : [];
    });
}

/** The nearest corner of their outline, or place on the rim of their disc. */
const nearCornerTraits = ({ arcs, near, at }: Drawing, contents: readonly Outline[]): readonly Trait[] =>
  contents.flatMap(({ shape, middle, spots, box, frame, base }) => {
    if (!base) return [];
    // Round holes, and what only stands on a side, go along by their middle.
    const own = (frame && shape.size > 1 ? spots[0] : undefined) ?? middle;
    const disc = arcs.find((arc) => arc.isCircle && arc.shape === base.shape);
    const [corner] = disc
      ? [rimSpot(disc, normalize2(sub2(own.place, [at(disc.center.x), at(disc.center.y)])), at)]
      : base.spots.toSorted((one, other) => dist2(one.place, own.place) - dist2(other.place, own.place));
    if (!corner) return [];
    return WAYS.map(([axis, along]) => {
      // What stands on a side goes along the firmer the smaller it is.
      const width = Math.max(widthOf(frame?.box ?? box, axis), near);
      return keep("point", PLACES.nearCorner, distanceBetween(corner, own, along, at), width);
    });
  });

/** From each middle to the next one in the same outline, from left to right and from below. */
const stepsBetween = ({ at }: Drawing, contents: readonly Outline[]): readonly Distance[] =>
  [...groupBy(contents, ({ base }) => base)].flatMap(([base, neighbours]) =>
    WAYS.flatMap(([axis, along]) => {
      const inOrder = neighbours.toSorted((one, other) => one.middle.place[axis] - other.middle.place[axis]);
      return inOrder.slice(1).flatMap((outline, i): readonly Distance[] => {
        const former = inOrder[i];
        return base && former
          ? [{ axis, base, distance: distanceBetween(former.middle, outline.middle, along, at) }]
          : [];
      });
    }),
  );

/** Compartments and windows whose sides are in line with each other stay so. */
const inLineTraits = ({ at, near }: Drawing, windows: readonly Outline[]): readonly Trait[] =>
  [...groupBy(windows, ({ base }) => base)].flatMap(([base, neighbours]) =>
    WAYS.flatMap(([axis, along]) => {
      const ends = neighbours
        .flatMap(({ spots }) => outermostSpots(spots, axis))
        .toSorted((one, other) => one.place[axis] - other.place[axis]);
      return ends.slice(1).flatMap((end, i) => {
        const former = ends[i];
        if (!base || !former || end.place[axis] - former.place[axis] > near) return [];
        return keep("alignment", PLACES.inLine, distanceBetween(former, end, along, at), widthOf(base.box, axis));
      });
    }),
  );

const widthsOf = ({ at }: Drawing, { spots, base }: Outline): readonly Distance[] =>
  WAYS.flatMap(([axis, along]) => {
    const [low, high] = outermostSpots(spots, axis);
    return low && high ? [{ axis, base, distance: distanceBetween(low, high, along, at) }] : [];
  });
