import { roundTo } from "#foundation/basics/math/round-to.ts";
import { dist2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { makeReferenceDimensions } from "#foundation/sketch-edit/dimensions/dimension-edits.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";

import { areEqual, equalAsParallel } from "./equal-as-parallel.ts";
import { haveSameSizes, isSameDrawing, withResized } from "./first-drawing.ts";
import type { SketchSolver, SolveResult } from "./solve-request.ts";
import { solveSizes } from "./solve-sizes.ts";

/**
 * Solves what an edit made of the sketch `before`. Where that is over-constrained, the constraints that the edit added on
 * its own initiative give way: first those that the solver blames, then all. A refused sketch comes back as it was last
 * tried.
 */
export async function solveEdit(
  solver: SketchSolver,
  { sketch: edited, optional, transient = [], shedsRepeats = false, mayRestate = false }: SketchEdit,
  { before = edited, analyze = false }: { readonly before?: Sketch; readonly analyze?: boolean } = {},
): Promise<SolveResult> {
  const keepsDrawing = isSameDrawing(before, withoutConstraints(edited, transient));
  const sketch = withResized(edited, keepsDrawing ? before.resized : []);
  const isResized = keepsDrawing && !haveSameSizes(before, edited);
  const solve = (tried: Sketch) => {
    const request = { sketch: tried, analyze };
    return isResized ? solveSizes(solver, request) : solver.solve(request);
  };
  let result = await solve(sketch);
  if (shedsRepeats && result.status === "overconstrained" && result.conflicting.length === 0) {
    const { redundant } = result;
    const shed = await solve(makeReferenceDimensions(withoutConstraints(sketch, redundant), redundant));
    if (shed.status === "ok") result = shed;
  }
  // A lock in the way may also leave no solution.
  const isLockedUp = result.status === "failed" && transient.length > 0;
  if (isLockedUp || result.status === "overconstrained") result = await shedOptional(result, optional, solve);
  if (mayRestate && result.status === "overconstrained" && result.conflicting.length === 0) {
    result = (await restated(result.sketch, { sketch, optional }, solve)) ?? result;
  }
  if (result.status !== "ok" || transient.length === 0) return result;
  return { ...result, sketch: withoutConstraints(result.sketch, transient) };
}

/** Without one blamed constraint the solver may find fault with another. */
async function shedOptional(
  result: SolveResult,
  optional: readonly string[],
  solve: (tried: Sketch) => Promise<SolveResult>,
  choosyTries = 2,
): Promise<SolveResult> {
  if (result.status === "ok" || optional.length === 0) return result;
  const blamed = new Set([...result.conflicting, ...result.redundant]);
  const named = choosyTries > 0 ? optional.filter((id) => blamed.has(id)) : [];
  // The solver may well blame an older constraint for what a new one says again.
  const shed = named.length > 0 ? named : optional;
  const next = await solve(withoutConstraints(result.sketch, shed));
  const left = optional.filter((id) => !shed.includes(id));
  return shedOptional(next, left, solve, choosyTries - 1);
}

/**
 * The edit with parallel lines in place of equal ones, if these are still equal then and nothing collapses. It is solved
 * from the start: what gave way in vain holds again.
 */
async function restated(
  refused: Sketch,
  { sketch, optional }: SketchEdit,
  solve: (tried: Sketch) => Promise<SolveResult>,
): Promise<SolveResult | undefined> {
  // The solver blames the last of the constraints that say the same.
  const blaming = await solve(withEqualLast(refused));
  const redundant = blaming.status === "ok" ? [] : blaming.redundant;
  const parallel = equalAsParallel(sketch, redundant);
  if (!parallel) return undefined;
  if (areEqual(refused, redundant)) {
    // Where all is in place, the constraint only repeats what others say, and the lines needn't be parallel at all.
    const others = await solve(withoutConstraints(refused, redundant));
    if (isInPlace(others.sketch, refused)) return undefined;
  }
  const result = await shedOptional(await solve(parallel), optional, solve);
  const isSound = areEqual(result.sketch, redundant) && countPlaces(result.sketch) >= countPlaces(refused);
  return result.status === "ok" && isSound ? result : undefined;
}

/** Points that lie on each other count once. */
const countPlaces = ({ entities }: Sketch): number =>
  new Set(
    entities.flatMap((entity) => (entity.kind === "point" ? `${roundTo(entity.x, 3)} ${roundTo(entity.y, 3)}` : [])),
  ).size;

function isInPlace(solved: Sketch, { entities }: Sketch): boolean {
  const now = entityMap(solved);
  return entities.every((entity) => {
    const place = pointOf(now, entity.id);
    return entity.kind !== "point" || !place || dist2(place, [entity.x, entity.y]) < 1e-6;
  });
}

const withEqualLast = (sketch: Sketch): Sketch => ({
  ...sketch,
  constraints: sketch.constraints.toSorted((a, b) => Number(a.kind === "equal") - Number(b.kind === "equal")),
});

const withoutConstraints = (sketch: Sketch, ids: readonly string[]): Sketch => ({
  ...sketch,
  constraints: sketch.constraints.filter(({ id }) => !ids.includes(id)),
});
