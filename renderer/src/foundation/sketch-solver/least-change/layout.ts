import { add2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import type { ArcCurve, LineCurve } from "#foundation/geometry/curves/curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { parseOutlinePath, placeOutline } from "#foundation/model/sketch/outline-path.ts";
import type { ArcEntity, TextEntity } from "#foundation/model/sketch/sketch.ts";

import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";

import type { Drawing, Shape } from "./drawing.ts";
import { doOverlap, isWithin, SAME_PLACE, SIDES, sizeOf, type Box, type Figure, type Spot } from "./figure.ts";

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
  readonly rows: ReadonlyMap<Shape, SolverLine>;
  /** Figures in which others lie, or on which they stand. */
  readonly framing: readonly Figure[];
}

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
  for (const text of own) {
    const point = text.kind === "text" ? geometry.point(text.anchor) : undefined;
    // One that is tied to an outline is no part of that.
    if (text.kind !== "text" || !point || shapeOf(text.anchor).size > 1) continue;
    for (const place of boxPlaces(text, geometry.position(point)))
      addToList(spots, shapeOf(text.anchor), { point, out: [0, 0], place });
  }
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
  for (const [shape, { a, b }] of rows) {
    const way = sub2(geometry.position(b), geometry.position(a));
    for (const spot of spots.get(shape)?.slice() ?? [])
      addToList(spots, shape, { ...spot, point: a, copy: b, place: add2(spot.place, way) });
  }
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
        (other) => isWithin(other.box, figure.box) && surrounds(other, figure) && !isPartOf(figure, other),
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
      const hasMargin = boxes.get(shape)?.every((end, i) => Math.abs(end - (i % 2 === 0 ? x : y)) > reach) === true;
      return isCircle && (hasMargin || framed.has(shape));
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

/** Around its letters, at both ends also halfway up, where holes often are. */
function boxPlaces({ outline, height, angle }: TextEntity, anchor: Vec2): readonly Vec2[] {
  const letters = placeOutline(parseOutlinePath(outline), anchor, height, angle).flat();
  const [left, low, right, high] = controlPointBox(letters);
  const levels = letters.length > 0 ? [low, (low + high) / 2, high] : [];
  return levels.flatMap((level) => [left, right].map((end): Vec2 => [end, level]));
}

/** By shape, the way from what a pattern repeats in a row to its last copy, which goes along. */
function rowsOf({ sketch, geometry, shapeOf }: Drawing): ReadonlyMap<Shape, SolverLine> {
  const pointOf = (id = ""): string => entityPointIds(geometry.entities.get(id))[0] ?? "";
  const ways = (sketch.patterns ?? []).flatMap(({ kind, sources, created }) => {
    const copies = created.filter((id) => kind === "linear" && pointOf(id) !== "");
    return sources.flatMap((source, i) => {
      const way = geometry.lineBetween(pointOf(source), pointOf(copies.at(i - sources.length)));
      return way ? [[shapeOf(pointOf(source)), way] as const] : [];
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

/** Whether it is one of the discs or sides that make up a lever. */
const isPartOf = (figure: Figure, lever: Figure): boolean => [...figure.shape].some((id) => lever.shape.has(id));

/** Whether two figures reach into each other's box, and neither holds the other. */
const areBeside = (one: Figure, other: Figure): boolean =>
  doOverlap(one.box, other.box) && !isWithin(one.box, other.box) && !isWithin(other.box, one.box);

const doMeet = (one: Figure, other: Figure): boolean =>
  one.curves.some((curve) => other.curves.some((another) => intersectCurves(curve, another, SAME_PLACE).length > 0));
