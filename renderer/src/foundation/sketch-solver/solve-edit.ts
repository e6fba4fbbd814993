import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { makeReferenceDimensions } from "../sketch-edit/dimension-edits.ts";
import type { SketchEdit } from "../sketch-edit/sketch-edit.ts";

import { areEqual, equalAsParallel } from "./equal-as-parallel.ts";
import type { SketchSolver, SolveResult } from "./solve-request.ts";

/**
 * Solves what an edit made. Where that is over-constrained, the constraints that the edit added on its own initiative
 * give way: first those that the solver blames, then all. A refused sketch comes back as it was last tried.
 */
export async function solveEdit(
  solver: SketchSolver,
  { sketch, optional, transient = [], shedsRepeats = false, mayRestate = false }: SketchEdit,
  { analyze = false } = {},
): Promise<SolveResult> {
  const solve = (tried: Sketch) => solver.solve({ sketch: tried, analyze });
  let result = await solve(sketch);
  if (shedsRepeats && result.status === "overconstrained" && result.conflicting.length === 0) {
    const { redundant } = result;
    const shed = await solve(makeReferenceDimensions(withoutConstraints(sketch, redundant), redundant));
    if (shed.status === "ok") result = shed;
  }
  if (result.status === "overconstrained" && optional.length > 0) {
    const blamed = new Set([...result.conflicting, ...result.redundant]);
    const named = optional.filter((id) => blamed.has(id));
    // The solver may well blame an older constraint for what a new one says again.
    result = await solve(withoutConstraints(sketch, named.length > 0 ? named : optional));
    if (result.status === "overconstrained" && named.length > 0 && named.length < optional.length) {
      result = await solve(withoutConstraints(sketch, optional));
    }
  }
  if (mayRestate && result.status === "overconstrained" && result.conflicting.length === 0) {
    const refused = result.sketch;
    // The solver blames the last of the constraints that say the same.
    const tried = await solve(withEqualLast(refused));
    const redundant = tried.status === "ok" ? [] : tried.redundant;
    const parallel = equalAsParallel(refused, redundant);
    const restated = parallel && (await solve(parallel));
    if (restated?.status === "ok" && areEqual(restated.sketch, redundant)) result = restated;
  }
  if (result.status !== "ok" || transient.length === 0) return result;
  return { ...result, sketch: withoutConstraints(result.sketch, transient) };
}

const withEqualLast = (sketch: Sketch): Sketch => ({
  ...sketch,
  constraints: sketch.constraints.toSorted((a, b) => Number(a.kind === "equal") - Number(b.kind === "equal")),
});

const withoutConstraints = (sketch: Sketch, ids: readonly string[]): Sketch => ({
  ...sketch,
  constraints: sketch.constraints.filter(({ id }) => !ids.includes(id)),
});
