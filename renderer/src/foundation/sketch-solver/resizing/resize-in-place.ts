import type { Sketch, SketchConstraint } from "#foundation/model/sketch/sketch.ts";

import type { Equation } from "../problem/equations.ts";
import { keepDirection } from "../problem/keep-direction.ts";
import type { SolverPrimitives } from "../problem/solver-primitives.ts";
import type { SolverItem, SolverProblem } from "../problem/solver-problem.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";
import { solveArranged } from "../solving/solve-problem.ts";
import { withoutTears } from "../solving/without-tears.ts";

import { disturbLeast } from "./disturb-least.ts";
import { slidingSplines } from "./sliding-splines.ts";
import { wholeShapes } from "./whole-shapes.ts";

/** With more lines it takes too long. */
const MOST_LINES = 200;
/** How many times as far as the sizes change anything may go. */
const FARTHEST = 4;

/**
 * Where only sizes have changed, gives them to the geometry without turning shapes, and without taking what was drawn
 * on an axis off it, if that can be. The nearest solution would turn whatever has no angle yet, such as a slanting plate
 * that is held by one corner, and let a free outline grow both ways, through the plane that it stands on. With
 * `movesShapes`, new distances between shapes, and constraints that bring them together, move them whole, if they can,
 * where the nearest solution would squash them.
 */
export function resizeInPlace(problem: SolverProblem, sketch: Sketch, movesShapes: boolean): void {
  const { geometry, items } = problem;
  const { unknowns } = geometry;
  const ties = movesShapes ? sketch.constraints.filter(isTie) : [];
  const asked = new Set([...sketch.dimensions.filter(({ kind }) => kind !== "angle"), ...ties].map(({ id }) => id));
  const changes = items.map((item) => (asked.has(item.ownerId) ? unmet(problem, item) : 0));
  const change = changes.reduce((sum, each) => sum + each, 0);
  if (!(change > SAME_VALUE) || items.some((item) => !asked.has(item.ownerId) && !(unmet(problem, item) < SAME_VALUE)))
    return;
  const lines = linesAtAngles(sketch).flatMap((id) => geometry.line(id) ?? []);
  const directions: readonly Equation[] =
    lines.length > MOST_LINES ? [] : lines.map((line) => keepDirection(geometry, line));
  const zero = unknowns.addConstant(0);
  const onAxes = [...unknowns.values.keys()]
    .filter((unknown) => unknowns.isCoordinate(unknown) && Math.abs(unknowns.valueOf(unknown)) < SAME_VALUE)
    .map((unknown) => [unknown, zero] as const);

  // The last of a row goes as far as all spacings before it together.
  const counts = (sketch.patterns ?? []).flatMap((pattern) =>
    pattern.kind === "linear" ? [pattern.count, pattern.count2 ?? 0] : [],
  );
  const farthestAllowed = Math.max(FARTHEST, ...counts) * change;
  const before = [...unknowns.values];
  const sides = items.flatMap(({ asks }) => asks.equations?.flatMap(({ side }) => side ?? []) ?? []);
  const sidesBefore = sides.map((side) => side(unknowns.valueOf));
  /** The unknowns take the new values only if these are sound. Answers how many degrees of freedom are left then. */
  const resizeHolding = (asks: SolverPrimitives): number | undefined => {
    const held: SolverItem = { ownerId: "", asks };
    const { solved, freedom } = solveArranged(null, withoutTears({ ...problem, items: [...items, held] }));
    if (!solved) return undefined;
    const farthest = Math.max(...before.map((value, unknown) => Math.abs(unknowns.valueOf(unknown) - value)));
    const changesSides = sides.some((side, i) => side(unknowns.valueOf) * (sidesBefore[i] ?? 0) < 0);
    if (farthest <= farthestAllowed && !changesSides) return freedom;
    unknowns.take((unknown) => before[unknown] ?? unknowns.valueOf(unknown));
    return undefined;
  };
  if (movesShapes) {
    const news = new Set(items.flatMap(({ ownerId }, i) => ((changes[i] ?? 0) > SAME_VALUE ? [ownerId] : [])));
    const dimensions = sketch.dimensions.filter(({ id }) => news.has(id));
    // What comes together only now is not one shape yet.
    const apart = { ...sketch, constraints: sketch.constraints.filter(({ id }) => !news.has(id)) };
    const shapes = wholeShapes(apart, geometry, dimensions);
    const slides = slidingSplines(sketch, (id) => dimensions.some(({ refs }) => refs.includes(id))).size > 0;
    if (disturbLeast(geometry, sketch, shapes, directions, resizeHolding, slides)) return;
    if (ties.some(({ id }) => news.has(id))) return;
  }
  if (onAxes.length > 0 && resizeHolding({ equal: onAxes, equations: directions }) !== undefined) return;
  if (directions.length > 0) resizeHolding({ equations: directions });
}

/** Brings points together, or in line, without asking for any angle or length. */
const isTie = ({ kind, refs }: SketchConstraint): boolean =>
  ["coincident", "midpoint", "pointOnObject", "symmetric", "concentric"].includes(kind) ||
  (refs.length === 2 && ["horizontal", "vertical"].includes(kind));

/**
 * Those whose angle to others is given, but not their own, and those with a distance between them: the solver holds only
 * one of their ends to it. Any other line turns alone, when one of its ends moves.
 */
function linesAtAngles({ entities, constraints, dimensions }: Sketch): readonly string[] {
  const namedBy = (kinds: readonly string[]): ReadonlySet<string> =>
    new Set([...constraints, ...dimensions].flatMap(({ kind, refs }) => (kinds.includes(kind) ? refs : [])));
  const level = namedBy(["horizontal", "vertical"]);
  const lines = new Set(entities.flatMap(({ id, kind }) => (kind === "line" ? [id] : [])));
  const apart = dimensions.flatMap(({ kind, refs }) =>
    kind === "distance" && refs.length === 2 && refs.every((id) => lines.has(id)) ? refs : [],
  );
  return [...new Set([...namedBy(["perpendicular", "parallel", "angle"]), ...apart])].filter((id) => !level.has(id));
}

/** How far an item is from being met, in millimetres and radians. */
function unmet({ geometry }: SolverProblem, { asks: { equal = [], equations = [] } }: SolverItem): number {
  const { valueOf } = geometry.unknowns;
  const gaps = equal.map(([a, b]) => valueOf(a) - valueOf(b));
  return Math.hypot(...gaps, ...equations.flatMap(({ errors }) => errors(valueOf)));
}
