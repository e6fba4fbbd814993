import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { drawnShapes } from "../problem/drawn-shapes.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import { figuresOf, highOf, isWithin, lowOf, type Axis, type Box } from "./figures.ts";

/** A coordinate of a point. */
export interface Held {
  readonly pointId: string;
  readonly axis: Axis;
}

interface LeftBehind {
  /** Where the outlines ended that slid past it, but for the dragged ends. */
  readonly ends: readonly Held[];
  /** It holds them: it is a piece of them, or sits in their middle or in a round end. */
  readonly isHolding: boolean;
}

/** Millimetres. */
const LEVEL = 1e-3;
/** How far from the centre of a round end, as a share of its radius, a hole may be that was drawn into it. */
const ASIDE = 0.1;

/** What stays where it is while the outline of dragged points goes along with these from end to end. */
export function leftBehind(before: Sketch, after: Sketch, pointIds: readonly string[]): LeftBehind {
  const [from, to] = [entityMap(before), entityMap(after)];
  const placeOf = (id: string, axis: Axis): number => pointOf(from, id)?.[axis] ?? 0;
  const isGoing = (axis: Axis, way: number) => (id: string) =>
    Math.abs((pointOf(to, id)?.[axis] ?? 0) - placeOf(id, axis) - way) < SAME_VALUE;
  const shapes = drawnShapes(before);
  const figures = figuresOf(before, shapes);
  const boxes = new Map(figuresOf(after, shapes).map(({ shape, box }) => [shape, box]));
  const pulled = new Set(pointIds.map((id) => shapes.of(id)));
  const arcs = before.entities.filter((entity) => entity.kind === "arc");
  const centres = new Set(arcs.map(({ center }) => center));
  const spotOf = (id: string): Vec2 => [placeOf(id, 0), placeOf(id, 1)];
  const isInRoundEnd = (outline: ReadonlySet<string>, [left, low, right, high]: Box): boolean =>
    arcs.some(({ center, start }) => {
      const [middle, radius] = [spotOf(center), dist2(spotOf(center), spotOf(start))];
      return outline.has(center) && dist2(middle, [(left + right) / 2, (low + high) / 2]) < ASIDE * radius;
    });

  const slid = figures.flatMap(({ shape, box }) => {
    const next = boxes.get(shape);
    if (!pulled.has(shape) || !next) return [];
    return ([0, 1] as const).flatMap((axis) => {
      const way = lowOf(next, axis) - lowOf(box, axis);
      const isWhole = Math.abs(highOf(next, axis) - highOf(box, axis) - way) < SAME_VALUE;
      if (Math.abs(way) < SAME_VALUE || !isWhole || !pointIds.every(isGoing(axis, way))) return [];
      const stays = isGoing(axis, 0);
      const isTorn = [...shape].some(stays);
      const contents = figures.filter((each) => !pulled.has(each.shape) && isWithin(box, each.box));
      const left = contents.filter((each) => [...each.shape].some(stays));
      if (!isTorn && left.length === 0) return [];
      const isHolding =
        isTorn || left.some((each) => Math.abs(aside(box, each.box, axis)) < LEVEL || isInRoundEnd(shape, each.box));
      const corners = [...shape].filter((id) => !centres.has(id));
      const isAt = (places: readonly number[], id: string): boolean =>
        places.some((place) => Math.abs(place - placeOf(id, axis)) < LEVEL);
      const along = corners.map((id) => placeOf(id, axis));
      const outermost = [Math.min(...along), Math.max(...along)];
      const pulledTo = pointIds.map((id) => placeOf(id, axis));
      const ends = corners.filter((id) => isAt(outermost, id) && !isAt(pulledTo, id));
      return [{ isHolding, ends: ends.map((pointId) => ({ pointId, axis })) }];
    });
  });
  return { ends: slid.flatMap(({ ends }) => ends), isHolding: slid.some(({ isHolding }) => isHolding) };
}

const aside = (outer: Box, inner: Box, axis: Axis): number =>
  (lowOf(inner, axis) - lowOf(outer, axis) + highOf(inner, axis) - highOf(outer, axis)) / 2;

/** A solved problem in which these stay where they are. */
export function holding(problem: SolverProblem, held: readonly Held[]): SolverProblem {
  if (held.length === 0) return problem;
  const { geometry } = problem;
  const { unknowns } = geometry;
  const equal = held.flatMap(({ pointId, axis }) => {
    const point = geometry.point(pointId);
    const place = axis === 0 ? point?.x : point?.y;
    return place === undefined ? [] : [[place, unknowns.addConstant(unknowns.valueOf(place))] as const];
  });
  return { ...problem, items: [...problem.items, { ownerId: "", asks: { equal } }] };
}
