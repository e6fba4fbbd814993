import { angleOf, directionAt } from "#foundation/basics/math/direction.ts";
import { add2, cross2, dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";

import type { Drawing, DrawnArc, DrawnLine, Measured, Spot } from "../drawing/drawing.ts";
import { distanceFrom, rimSpot, stepBetween, sumMeasured, together, turnedFrom } from "../drawing/measures.ts";
import { AXES, SAME_PLACE } from "../drawing/places.ts";
import { lookAhead, sidesOf } from "../drawing/sight.ts";
import { keep, keepLength } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { LENGTHS, PLACES, TURNS } from "../least-change/weights.ts";
import type { Shape } from "../problem/drawn-shapes.ts";

import { isBelt } from "./sides.ts";

/** Radians: what is drawn by hand is hardly ever parallel. */
const TAPER = 0.1;
/** A share of the shorter side: what is thicker is solid. */
const THICKEST = 0.45;
/** Up to so many times the thickness apart, ends lie across from each other. */
const OPPOSITE = 1.3;
/** Fewer are equally thick by chance, unless they go all round an outline. */
const FEWEST_WALLS = 3;

/** Lies between two sides that run along each other, or between two arcs about one centre. */
interface Wall {
  readonly sides: readonly [DrawnLine, DrawnLine] | readonly [DrawnArc, DrawnArc];
  readonly place: Vec2;
  readonly way: Vec2;
  readonly shapes: readonly [Shape, Shape];
  readonly isLevelOrUpright: boolean;
  /** At both ends, if it has any. */
  readonly thicknesses: readonly [Measured, ...Measured[]];
  /** What else keeps it a wall. Most are gaps as well, and need none of it. */
  readonly form: () => readonly Trait[];
}

/** Walls of one thickness within an outline or between two. */
export interface Band {
  readonly walls: readonly [Wall, ...Wall[]];
  /** As around a window or of bent sheet, and not by chance. */
  readonly isMeant: boolean;
  /** The shape around which they go, if they do. */
  readonly inner: Shape | undefined;
}

export function bandsOf(drawing: Drawing): readonly Band[] {
  const { lines, arcs } = sidesOf(drawing, () => true);
  // Holes and discs change alone.
  const bends = arcs.filter(({ isCircle }) => !isCircle);
  const walls = [
    ...lines.flatMap((line) => wallBeside(line, lines, drawing) ?? []),
    ...bends.flatMap((bend) => wallAround(bend, bends, drawing) ?? []),
  ];
  return groupAlike(walls, areEqual).map((group) => {
    const [{ shapes }] = group;
    const inner = drawing.outlines.find(
      ({ shape, frame, curves }) =>
        frame && shapes.includes(shape) && shapes.includes(frame.shape) && group.length >= curves.length,
    );
    // Bent sheet turns corners. Of parallel walls, such as fins, their equal sides tell enough.
    const isSheet =
      group.length >= FEWEST_WALLS && group.some(({ way }) => Math.abs(cross2(way, group[0].way)) > TAPER);
    return { walls: group, isMeant: inner !== undefined || isSheet, inner: inner?.shape };
  });
}

const areEqual = (one: Wall, other: Wall): boolean =>
  Math.abs(one.thicknesses[0].drawn - other.thicknesses[0].drawn) < SAME_PLACE &&
  other.shapes.every((shape) => one.shapes.includes(shape));

/** Walls keep their thickness. One that gets another takes all others of its band along. */
export function bandTraits({ walls, isMeant, inner }: Band, drawing: Drawing): readonly Trait[] {
  const [one, other] = walls[0].shapes;
  // Of a single one that is level or upright, the gaps of its outline tell enough. Between two outlines it is a gap as well.
  const isGap = ({ isLevelOrUpright }: Wall): boolean => isLevelOrUpright && !isMeant;
  const kept = inOrder(walls.filter((wall) => one !== other || !isGap(wall)));
  const size = Math.max(walls[0].thicknesses[0].drawn, SAME_PLACE);
  // In a higher frame there is only more above a window and below it.
  const isBent = one === other || drawing.shifted.has(one);
  const isAlike = one !== other || walls.some((wall) => isResized(wall, drawing));
  const weight = isBent ? PLACES.equalWalls : PLACES.equalRims;
  return kept.flatMap((wall, i) => {
    const { way, thicknesses, form } = wall;
    // The first one is next to the last.
    const others = [...kept.slice(i + 1), ...kept.slice(0, i)].toReversed();
    const parallel = others.find((each) => Math.abs(cross2(each.way, way)) < TAPER);
    const next = isBent || inner !== undefined ? others[0] : parallel;
    // Opposite walls go along with each other also where the one between them has a size of its own.
    const isEqual = [...new Set([next, parallel])].flatMap((each) =>
      each && isAlike
        ? keep(
            "form",
            each === next ? weight : PLACES.equalRims,
            together([thicknesses[0], 1], [each.thicknesses[0], -1]),
            size,
          )
        : [],
    );
    if (isGap(wall)) return keepLength("form", LENGTHS.gap, thicknesses[0]).concat(isEqual);
    const firmness = one === other || isMeant ? PLACES.wall : PLACES.wallBesideWindow;
    return thicknesses.map((each) => keep("form", firmness, each, size)).concat(isEqual, form());
  });
}

/** Whether a new size goes from one side of it to the other: else it only is what others leave of the outline. */
const isResized = ({ sides: [one, other] }: Wall, { newSizes, geometry, placeName }: Drawing): boolean =>
  newSizes.some(({ refs }) => {
    const [from = "", to = ""] = refs.length === 1 ? entityPointIds(geometry.entities.get(refs[0] ?? "")) : refs;
    const isOn = (side: DrawnLine | DrawnArc, id: string): boolean => {
      const point = geometry.point(id);
      const ends = "way" in side ? [side.a, side.b] : side.ends;
      return side.id === id || (point !== undefined && ends.some((end) => placeName(end) === placeName(point)));
    };
    return (isOn(one, from) && isOn(other, to)) || (isOn(one, to) && isOn(other, from));
  });

/** So each is next to those that it joins, also where one end of bent sheet has another thickness than the rest. */
function inOrder(walls: readonly Wall[]): readonly Wall[] {
  const middle = scale2(
    walls.reduce<Vec2>((sum, { place }) => add2(sum, place), [0, 0]),
    1 / walls.length,
  );
  const turnOf = ({ place }: Wall): number => angleOf(sub2(middle, place));
  return walls.toSorted((one, other) => turnOf(one) - turnOf(other));
}

/** Straight across from the middle of a side, to a longer one that runs along it. */
function wallBeside(short: DrawnLine, lines: readonly DrawnLine[], drawing: Drawing): Wall | undefined {
  const { geometry, at } = drawing;
  const { shape, start, way, length, isLevelOrUpright, a, b } = short;
  const middle: Spot = { place: add2(start, scale2(way, length / 2)), along: () => [] };
  // In a grille there is one on either side: the nearer one says enough.
  const [next] = [-1, 1]
    .flatMap((left) => lookAhead({ lines, arcs: [] }, middle, [-left * way[1], left * way[0]], at) ?? [])
    .toSorted((one, other) => one.distance.drawn - other.distance.drawn);
  if (!next || next.distance.drawn > THICKEST * length || !("way" in next.side)) return undefined;
  const long = next.side;
  // How far belts are apart follows from their discs.
  if (shape === long.shape && isBelt(short, drawing)) return undefined;
  // Of two that are as long as each other, only one looks across.
  const isLonger = long.length > length || (long.length === length && lines.indexOf(long) > lines.indexOf(short));
  if (!isLonger || Math.abs(cross2(way, long.way)) > TAPER) return undefined;
  return {
    sides: [short, long],
    place: middle.place,
    way,
    shapes: [shape, long.shape],
    isLevelOrUpright,
    thicknesses: [distanceFrom(long, a, at), distanceFrom(long, b, at)],
    form: () => [
      keep("parallel", TURNS.wall, turnedFrom(short, long, at)),
      // Where corners turn, ends that lie across from each other give way rather than the wall.
      ...[a, b]
        .flatMap((end) => [long.a, long.b].map((other) => ({ a: other, b: end })))
        .filter((line) => dist2(geometry.position(line.a), geometry.position(line.b)) < OPPOSITE * next.distance.drawn)
        .map((line) => keep("form", TURNS.wallEnd, turnedFrom(line, long, at))),
    ],
  };
}

/** Straight out or in from the middle of an arc, to a longer one about the same centre or nearly so. */
function wallAround(short: DrawnArc, arcs: readonly DrawnArc[], { geometry, at }: Drawing): Wall | undefined {
  const { shape, center, radius, curve } = short;
  const out = directionAt(curve.a0 + curve.sweep / 2);
  const [next] = [1, -1]
    .flatMap((side) => lookAhead({ lines: [], arcs }, rimSpot(short, out, at), scale2(out, side), at) ?? [])
    .toSorted((one, other) => one.distance.drawn - other.distance.drawn);
  const long = next?.side;
  if (!long || "way" in long) return undefined;
  const isLonger =
    long.curve.sweep > curve.sweep || (long.curve.sweep === curve.sweep && arcs.indexOf(long) > arcs.indexOf(short));
  const [smaller, larger] = at(long.radius) > at(radius) ? [short, long] : [long, short];
  const isAboutIt = dist2(geometry.position(center), geometry.position(long.center)) < at(smaller.radius);
  if (!isLonger || !isAboutIt) return undefined;
  return {
    sides: [short, long],
    place: rimSpot(short, out, at).place,
    way: out,
    shapes: [shape, long.shape],
    isLevelOrUpright: false,
    thicknesses: [sumMeasured(stepBetween(smaller.radius, larger.radius), at)],
    // By the larger radius: a small one that no longer fits in there has to leave the common centre.
    form: () =>
      AXES.map((axis) =>
        keep(
          "form",
          PLACES.oneCentre,
          sumMeasured(stepBetween(center[axis], long.center[axis]), at),
          at(larger.radius),
        ),
      ),
  };
}
