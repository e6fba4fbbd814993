import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { ValueOf } from "../problem/equations.ts";
import { keepDirection } from "../problem/keep-direction.ts";
import type { SolverPrimitives } from "../problem/solver-primitives.ts";
import type { SolverItem, SolverProblem } from "../problem/solver-problem.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";
import { solveArranged } from "../solving/solve-problem.ts";
import { withoutTears } from "../solving/without-tears.ts";

/** With more lines it takes too long. */
const MOST_LINES = 200;
/** How many times as far as the sizes change anything may go. */
const FARTHEST = 4;

/**
 * Where only distances are unmet, as after a projected edge has moved, meets them without turning lines that have an
 * angle to others but none of their own, and without taking what was drawn on an axis off it, if that can be.
 */
export function keepAngles(problem: SolverProblem, sketch: Sketch): void {
  const { geometry, items } = problem;
  const { unknowns } = geometry;
  const distances = new Set(sketch.dimensions.flatMap(({ id, kind }) => (kind === "angle" ? [] : [id])));
  const missing = items.map((item) => ({ isDistance: distances.has(item.ownerId), by: unmet(item, unknowns.valueOf) }));
  const change = missing.reduce((sum, { isDistance, by }) => (isDistance ? sum + by : sum), 0);
  if (!(change > SAME_VALUE) || missing.some(({ isDistance, by }) => !isDistance && !(by < SAME_VALUE))) return;
  const lines = linesAtAngles(sketch).flatMap((id) => geometry.line(id) ?? []);
  const directions = lines.length > MOST_LINES ? [] : lines.map((line) => keepDirection(geometry, line));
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
  const canHold = (asks: SolverPrimitives): boolean => {
    const held: SolverItem = { ownerId: "", asks };
    if (!solveArranged(null, withoutTears({ ...problem, items: [...items, held] })).solved) return false;
    const farthest = Math.max(...before.map((value, unknown) => Math.abs(unknowns.valueOf(unknown) - value)));
    const changesSides = sides.some((side, i) => side(unknowns.valueOf) * (sidesBefore[i] ?? 0) < 0);
    if (farthest <= farthestAllowed && !changesSides) return true;
    unknowns.take((unknown) => before[unknown] ?? unknowns.valueOf(unknown));
    return false;
  };
  if (onAxes.length > 0 && canHold({ equal: onAxes, equations: directions })) return;
  if (directions.length > 0) canHold({ equations: directions });
}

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
const unmet = ({ asks: { equal = [], equations = [] } }: SolverItem, valueOf: ValueOf): number =>
  Math.hypot(...equal.map(([a, b]) => valueOf(a) - valueOf(b)), ...equations.flatMap(({ errors }) => errors(valueOf)));
