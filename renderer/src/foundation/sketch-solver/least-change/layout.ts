import { add2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import type { ArcCurve, LineCurve } from "#foundation/geometry/curves/curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { ArcEntity } from "#foundation/model/sketch/sketch.ts";

import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";

import { BY_HAND, type Drawing, type Shape } from "./drawing.ts";
import { felt, type Term } from "./trait.ts";

/** A point, or the place on a round curve that lies this way from its centre. */
export interface Spot {
  readonly point: SolverPoint;
  readonly radius?: Unknown;
  readonly isCircle?: boolean;
  readonly out: Vec2;
  readonly place: Vec2;
}

/** A line, or the way from one point of a spline to the next. */
export interface StraightWall extends SolverLine {
  readonly shape: Shape;
}

/** A circle or an arc. */
export interface RoundWall {
  readonly center: SolverPoint;
  readonly radius: Unknown;
  readonly shape: Shape;
  readonly isCircle: boolean;
  /** Of an arc. */
  readonly ends: readonly SolverPoint[];
  /** From the centre, the direction of its start, and how far it turns from there. */
  readonly start: number;
  readonly sweep: number;
}

type Box = readonly [left: number, low: number, right: number, high: number];

/** A shape with all that is drawn of it. */
export interface Figure {
  readonly shape: Shape;
  /** Its corners, and where its round curves reach farthest. */
  readonly spots: readonly Spot[];
  readonly box: Box;
  readonly curves: readonly (LineCurve | ArcCurve)[];
}

/** How the shapes of a drawing lie to each other. */
export interface Layout {
  readonly figures: readonly Figure[];
  readonly straight: readonly StraightWall[];
  readonly round: readonly RoundWall[];
  /** The smallest figure in which another lies. */
  readonly frameOf: (figure: Figure) => Figure | undefined;
  /** Its frame, or else the smallest larger figure that it touches or crosses: it goes along with that. */
  readonly baseOf: (figure: Figure) => Figure | undefined;
  /** Whether two figures touch or cross, or one ends on the other. */
  readonly areEntangled: (one: Figure, other: Figure) => boolean;
  /** Whether a circle lies in another figure, or within its own: a hole on the centre of a slot's end. */
  readonly isHole: (wall: RoundWall) => boolean;
  /** Those that a pattern repeats in a row. */
  readonly rows: ReadonlyMap<Shape, Vec2>;
  /** Figures in which others lie, or on which they stand. */
  readonly framing: readonly Figure[];
}

/** Of a place: x or y. */
export type Axis = 0 | 1;

export const WAYS: readonly (readonly [Axis, Vec2])[] = [
  [0, [1, 0]],
  [1, [0, 1]],
];

export const SIDES: readonly Vec2[] = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
];

/** Millimetres. */
const SAME_PLACE = 0.02;
/** Radians. */
const SAME_WAY = 1e-9;

export function layoutOf(drawing: Drawing): Layout {
  const { sketch, geometry, at, points, shapeOf, rounded } = drawing;
  const curves = sketch.entities.filter((entity) => entity.kind !== "point" && entity.construction !== true);
  const straight = curves.flatMap((entity): readonly StraightWall[] => {
    const ids = entity.kind === "line" || entity.kind === "spline" ? entityPointIds(entity) : [];
    return ids.slice(1).flatMap((id, i) => {
      const line = geometry.lineBetween(ids[i], id);
      return line ? [{ a: line.a, b: line.b, shape: shapeOf(id) }] : [];
    });
  });
  const round = curves.flatMap((entity): readonly RoundWall[] => {
    const circle = entity.kind === "circle" || entity.kind === "arc" ? geometry.circle(entity.id) : undefined;
    if (!circle || (entity.kind !== "circle" && entity.kind !== "arc")) return [];
    const isCircle = entity.kind === "circle";
    const span = isCircle ? { start: 0, sweep: 2 * Math.PI } : spanOf(drawing, entity);
    const ends = entity.kind === "arc" ? [entity.start, entity.end].flatMap((id) => geometry.point(id) ?? []) : [];
    return [{ center: circle.center, radius: circle.radius, shape: shapeOf(entity.center), isCircle, ends, ...span }];
  });

  const spots = new Map<Shape, Spot[]>();
  const copies = new Set((sketch.patterns ?? []).flatMap(({ created }) => created));
  const own = curves.filter(({ id }) => !copies.has(id));
  const corners = new Set([
    ...own.flatMap((entity) => entityPointIds(entity).filter((id) => !("center" in entity) || entity.center !== id)),
    ...rounded,
  ]);
  for (const { id, point, shape } of points)
    if (corners.has(id)) addToList(spots, shape, { point, out: [0, 0], place: geometry.position(point) });
  const centres = new Set(own.map((curve) => ("center" in curve ? geometry.point(curve.center) : undefined)));
  for (const wall of round) {
    const { center, radius, shape, isCircle } = wall;
    const [x, y] = geometry.position(center);
    for (const out of centres.has(center) ? SIDES.filter((side) => reaches(wall, side)) : [])
      addToList(spots, shape, {
        point: center,
        radius,
        isCircle,
        out,
        place: [x + at(radius) * out[0], y + at(radius) * out[1]],
      });
  }
  const rows = rowsOf(drawing);
  for (const [shape, way] of rows)
    for (const [spot, point] of (spots.get(shape) ?? []).map((each, _, [first = each]) => [each, first.point] as const))
      addToList(spots, shape, { ...spot, point, place: add2(spot.place, way) });
  const drawn = new Map<Shape, (LineCurve | ArcCurve)[]>();
  for (const { a, b, shape } of straight)
    addToList(drawn, shape, { kind: "line", a: geometry.position(a), b: geometry.position(b) });
  for (const { center, radius, shape, start, sweep } of round)
    addToList(drawn, shape, { kind: "arc", c: geometry.position(center), r: at(radius), a0: start, sweep });
  const figures = [...spots].map(([shape, all]): Figure => ({
    shape,
    spots: all,
    box: boxAround(all),
    curves: drawn.get(shape) ?? [],
  }));
  const levers = leversOf(drawing, figures);
  const bySize = figures.toSorted((one, other) => sizeOf(one) - sizeOf(other));
  const frames = new Map(
    bySize.flatMap((figure, i) => {
      const frame = [...bySize.slice(i + 1), ...levers].find(
        (other) => holds(other, figure) && surrounds(other, figure) && !isPartOf(figure, other),
      );
      return frame ? [[figure, frame] as const] : [];
    }),
  );
  const hangsOn = (one: Figure, other: Figure): boolean => drawing.hanging.get(one.shape)?.has(other.shape) === true;
  const bases = new Map(
    bySize.flatMap((figure, i) => {
      const carries = (other: Figure): boolean =>
        doOverlap(other.box, figure.box) && !hangsOn(other, figure) && doMeet(other, figure);
      const base = frames.get(figure) ?? bySize.slice(i + 1).find(carries);
      return base ? [[figure, base] as const] : [];
    }),
  );
  const framed = new Set([...frames.keys()].map(({ shape }) => shape));
  const boxes = new Map(figures.map(({ shape, box }) => [shape, box]));
  const holes = new Set(
    round.filter(({ shape, isCircle, center, radius }) => {
      const [x, y] = geometry.position(center);
      const reach = at(radius) + SAME_PLACE;
      const isWithin = boxes.get(shape)?.every((end, i) => Math.abs(end - (i % 2 === 0 ? x : y)) > reach) === true;
      return isCircle && (isWithin || framed.has(shape));
    }),
  );
  return {
    figures,
    areEntangled: (one, other) =>
      areBeside(one, other) && (hangsOn(one, other) || hangsOn(other, one) || doMeet(one, other)),
    straight,
    round,
    frameOf: (figure) => frames.get(figure),
    baseOf: (figure) => bases.get(figure),
    isHole: (wall) => holes.has(wall),
    rows,
    framing: [...new Set(bases.values())],
  };
}

/** By shape, the way from what a pattern repeats in a row to its last copy, which goes along with its first corner. */
function rowsOf({ sketch, geometry, shapeOf }: Drawing): ReadonlyMap<Shape, Vec2> {
  const pointOf = (id = ""): string => entityPointIds(geometry.entities.get(id))[0] ?? "";
  const ways = (sketch.patterns ?? []).flatMap(({ kind, sources, created }) => {
    const copies = created.filter((id) => kind === "linear" && pointOf(id) !== "");
    return sources.flatMap((source, i) => {
      const way = geometry.lineBetween(pointOf(source), pointOf(copies.at(i - sources.length)));
      return way ? [[shapeOf(pointOf(source)), sub2(geometry.position(way.b), geometry.position(way.a))] as const] : [];
    });
  });
  return new Map(ways);
}

/** Discs with what runs from one to the other, as one figure: holes lie in there, too. */
function leversOf({ geometry, hanging }: Drawing, figures: readonly Figure[]): readonly Figure[] {
  const spotsOf = new Map(figures.map(({ shape, spots }) => [shape, spots]));
  const curvesOf = new Map(figures.map(({ shape, curves }) => [shape, curves]));
  const levers = new Map<string, ReadonlySet<Shape>>();
  const numbers = new Map(figures.map(({ shape }, number) => [shape, number]));
  for (const [side, heads] of hanging) {
    const key = [...heads]
      .map((head) => numbers.get(head) ?? -1)
      .toSorted((a, b) => a - b)
      .join(" ");
    if (heads.size > 1) levers.set(key, new Set([...(levers.get(key) ?? heads), side]));
  }
  return [...levers.values()].map((shapes): Figure => {
    const spots = [...shapes].flatMap((shape) => spotsOf.get(shape) ?? []);
    // It stays where the first disc has its middle.
    const [first] = spots;
    if (first) spots.unshift({ point: first.point, out: [0, 0], place: geometry.position(first.point) });
    const ids = [...shapes].flatMap((shape) => Array.from(shape));
    const curves = [...shapes].flatMap((shape) => curvesOf.get(shape) ?? []);
    return { shape: new Set(ids), spots, box: boxAround(spots), curves };
  });
}

function spanOf({ geometry }: Drawing, { center, start, end }: ArcEntity): Pick<RoundWall, "start" | "sweep"> {
  const [from = 0, to = 0] = [start, end].map((id) => {
    const spoke = geometry.lineBetween(center, id);
    if (!spoke) return 0;
    const [[x, y], [endX, endY]] = [geometry.position(spoke.a), geometry.position(spoke.b)];
    return Math.atan2(endY - y, endX - x);
  });
  return { start: from, sweep: turnTo(from, to) };
}

/** Counter-clockwise. */
function turnTo(from: number, to: number): number {
  const turn = (to - from) % (2 * Math.PI);
  return turn < -SAME_WAY ? turn + 2 * Math.PI : turn;
}

/** Whether some of a round wall lies this way from the centre. */
export const reaches = ({ start, sweep }: Pick<RoundWall, "start" | "sweep">, [x, y]: Vec2): boolean =>
  turnTo(start, Math.atan2(y, x)) < sweep + SAME_WAY;

function boxAround(spots: readonly Spot[]): Box {
  const [xs, ys] = [spots.map(({ place }) => place[0]), spots.map(({ place }) => place[1])];
  return [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)];
}

const sizeOf = ({ box: [left, low, right, high] }: Figure): number => Math.hypot(right - left, high - low);

export const widthOf = ({ box }: Figure, axis: Axis): number => (axis === 0 ? box[2] - box[0] : box[3] - box[1]);
export const middleOf = ({ box }: Figure, axis: Axis): number => (box[axis] + (axis === 0 ? box[2] : box[3])) / 2;
export const narrowest = (figure: Figure): number => Math.min(widthOf(figure, 0), widthOf(figure, 1));

const holds = ({ box: outer }: Figure, { box: inner }: Figure): boolean =>
  outer[0] < inner[0] + SAME_PLACE &&
  outer[1] < inner[1] + SAME_PLACE &&
  outer[2] > inner[2] - SAME_PLACE &&
  outer[3] > inner[3] - SAME_PLACE;

/**
 * Whether the first corner of another has its curves on at least three sides. What lies beside a slant or a bow is in the
 * box, too.
 */
function surrounds({ box, curves }: Figure, { spots: [corner] }: Figure): boolean {
  if (!corner) return false;
  const [x, y] = corner.place;
  const reach = Math.max(box[2] - box[0], box[3] - box[1]) + 1;
  const open = SIDES.filter(([alongX, alongY]) => {
    const sight: LineCurve = { kind: "line", a: corner.place, b: [x + reach * alongX, y + reach * alongY] };
    return !curves.some((curve) => intersectCurves(curve, sight, SAME_PLACE).length > 0);
  });
  return open.length < 2;
}

export const doOverlap = (one: Box, other: Box): boolean =>
  one[0] < other[2] + SAME_PLACE &&
  other[0] < one[2] + SAME_PLACE &&
  one[1] < other[3] + SAME_PLACE &&
  other[1] < one[3] + SAME_PLACE;

/** Whether it is one of the discs or sides that make up a lever. */
const isPartOf = (figure: Figure, lever: Figure): boolean => [...figure.shape].some((id) => lever.shape.has(id));

/** Whether two figures reach into each other's box, and neither holds the other. */
const areBeside = (one: Figure, other: Figure): boolean =>
  doOverlap(one.box, other.box) && !holds(one, other) && !holds(other, one);

const doMeet = (one: Figure, other: Figure): boolean =>
  one.curves.some((curve) => other.curves.some((another) => intersectCurves(curve, another, SAME_PLACE).length > 0));

/** How far a point is along a direction, or that share of it. */
export const alongTerms = ({ x, y }: SolverPoint, [alongX, alongY]: Vec2, share = 1): readonly Term[] =>
  felt([
    [x, alongX * share],
    [y, alongY * share],
  ]);

export const spotTerms = ({ point, radius, out }: Spot, along: Vec2, share = 1): readonly Term[] => [
  ...alongTerms(point, along, share),
  ...(radius === undefined ? [] : felt([[radius, dot2(out, along) * share]])),
];

/** Its outermost places on both sides, from the left or from below: corners where round curves reach no farther. */
export function sidesOf({ spots }: Figure, axis: Axis): readonly Spot[] {
  const places = spots.map(({ place }) => place[axis]);
  return [Math.min(...places), Math.max(...places)].flatMap((end) => {
    const outermost = spots.filter(({ place }) => Math.abs(place[axis] - end) < SAME_PLACE);
    return outermost.find(({ radius }) => radius === undefined) ?? outermost.slice(0, 1);
  });
}

/** Those that mirror each other about an axis; none where the figure isn't even about it. */
export function evenSides({ spots, box }: Figure, axis: Axis): readonly Spot[] {
  const [low, high] = [box[axis], axis === 0 ? box[2] : box[3]];
  if (high < SAME_PLACE || Math.abs(low + high) > SAME_PLACE) return [];
  const levelOf = ({ place }: Spot): number => place[axis === 0 ? 1 : 0];
  const highest = spots.filter(({ place }) => place[axis] > high - SAME_PLACE);
  for (const one of spots.filter(({ place }) => place[axis] < low + SAME_PLACE)) {
    const other = highest.find((spot) => Math.abs(levelOf(spot) - levelOf(one)) < SAME_PLACE);
    if (other) return [one, other];
  }
  return [];
}

/**
 * Pairs of places that mirror each other about the middle of a figure; none where one has no partner. One that is longer
 * than the other, as the horns of a fork may be, has it at another level, but at least half of the corners don't.
 */
export function mirroredSpots(figure: Figure, axis: Axis): readonly (readonly [Spot, Spot])[] {
  const { spots, box } = figure;
  const twice = axis === 0 ? box[0] + box[2] : box[1] + box[3];
  const across = axis === 0 ? 1 : 0;
  if (widthOf(figure, axis) < SAME_PLACE) return [];
  const near = SAME_PLACE + BY_HAND * widthOf(figure, axis);
  const pairs: (readonly [Spot, Spot])[] = [];
  let [uneven, even] = [0, 0];
  for (const spot of spots) {
    const step = ({ place }: Spot): number => Math.abs(place[across] - spot.place[across]);
    const [partner] = spots
      .filter(
        ({ place, isCircle }) => isCircle === spot.isCircle && Math.abs(place[axis] + spot.place[axis] - twice) < near,
      )
      .toSorted((one, other) => step(one) - step(other));
    if (!partner) return [];
    if (step(partner) > near) uneven++;
    // What lies in the middle by itself says nothing of the others.
    else if (partner !== spot && spot.radius === undefined) even++;
    if (spot.place[axis] <= partner.place[axis]) pairs.push([spot, partner]);
  }
  return uneven > even ? [] : pairs;
}
