import { nextTask } from "#foundation/basics/bytes/next-task.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { makeReferenceDimensions } from "#foundation/sketch-edit/dimensions/dimension-edits.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { solveEdit } from "#foundation/sketch-solver/solve-edit.ts";
import type { SketchSolver, SolveResult } from "#foundation/sketch-solver/solve-request.ts";
import { getSketchSolver } from "#store/sketch-solver.ts";

import { acceptEdit, repeatedDimensions, sessionProblem } from "./accept-edit.ts";
import type { Editing } from "./session-runtime.ts";
import type { SketchSession } from "./sketch-session.ts";

/** In millimetres: more than the rounding of typed lengths adds up to. */
const SAME = 0.05;

/**
 * The one road by which a change becomes part of the sketch; called from a step of the queue. What goes `along` with it
 * changes at the same moment, and only if the edit is accepted.
 */
export async function commitEdit(editing: Editing, edit: SketchEdit, along?: Partial<SketchSession>): Promise<boolean> {
  const before = editing.session?.sketch;
  if (!before) return false;
  editing.change({ solving: true });
  let answer: SolveResult;
  try {
    answer = await withCulprits(before, await solveAndAnalyse(before, edit));
  } catch (error) {
    editing.change({ solving: false, problem: { message: solverMissing(error), ids: [] } });
    return false;
  }
  const { session } = editing;
  if (!session) return false;
  const isAccepted = answer.status === "ok";
  if (isAccepted && edit.select) editing.selectedByEdit = edit.select;
  editing.change({ ...acceptEdit(session, edit, answer), ...(isAccepted && along), solving: false });
  return isAccepted;
}

export const solverMissing = (error: unknown): string => `The sketch solver is not available: ${errorText(error)}`;

async function solveAndAnalyse(before: Sketch, edit: SketchEdit): Promise<SolveResult> {
  const solver = getSketchSolver();
  // Locks that held only during the solve would count in its analysis.
  const hasLocks = Boolean(edit.transient?.length);
  const answer = await solveMeasuring(solver, edit, { before, analyze: !hasLocks });
  return hasLocks && answer.status === "ok" ? solver.solve({ sketch: answer.sketch, analyze: true }) : answer;
}

/** Before anything that was drawn is lost, as few lengths as possible give way that say the same. */
async function solveMeasuring(
  solver: SketchSolver,
  edit: SketchEdit,
  options: { readonly before: Sketch; readonly analyze: boolean },
): Promise<SolveResult> {
  const { sketch, mayMeasure = [] } = edit;
  let best = await solveEdit(solver, edit, options);
  const tries = [...mayMeasure.map((id) => [id]), ...(mayMeasure.length > 1 ? [mayMeasure] : [])];
  for (const ids of tries) {
    if (countLost(edit, best) === 0) break;
    // oxlint-disable-next-line no-await-in-loop -- the next is tried only where this one fails
    const measured = await solveEdit(solver, { ...edit, sketch: makeReferenceDimensions(sketch, ids) }, options);
    if (countLost(edit, measured) < countLost(edit, best) && haveValuesOf(measured.sketch, sketch, ids))
      best = measured;
  }
  return best;
}

/** A length that gets another value said something else than the others. */
function haveValuesOf(solved: Sketch, drawn: Sketch, ids: readonly string[]): boolean {
  const values = new Map(drawn.dimensions.map(({ id, value }) => [id, value]));
  return solved.dimensions.every(
    ({ id, value }) => !ids.includes(id) || Math.abs(value - (values.get(id) ?? 0)) < SAME,
  );
}

/** How much of what the edit added by itself had to give way. */
function countLost({ optional, transient = [] }: SketchEdit, { status, sketch }: SolveResult): number {
  const held = new Set([...transient, ...sketch.constraints.map(({ id }) => id)]);
  return status === "ok" ? optional.filter((id) => !held.has(id)).length : Infinity;
}

/** Of a dimension too many the solver names only that one. What already determines it would contradict another value. */
async function withCulprits(before: Sketch, answer: SolveResult): Promise<SolveResult> {
  const repeated = repeatedDimensions(before, answer);
  if (repeated.length === 0) return answer;
  const dimensions = answer.sketch.dimensions.map((dimension) =>
    repeated.includes(dimension) ? { ...dimension, value: dimension.value * 0.99 || 1 } : dimension,
  );
  const { conflicting } = await getSketchSolver().solve({ sketch: { ...answer.sketch, dimensions } });
  const known = new Set([...before.constraints, ...before.dimensions].map(({ id }) => id));
  return { ...answer, redundant: [...answer.redundant, ...conflicting.filter((id) => known.has(id))] };
}

/** The edit is built when its turn has come, from the sketch found then. Answers whether there was one to accept. */
export async function queueEdit(
  editing: Editing,
  build: (sketch: Sketch, session: SketchSession) => SketchEdit | undefined,
): Promise<boolean> {
  const isAccepted = await editing.queue((session) => {
    const edit = build(session.sketch, session);
    return edit && commitEdit(editing, edit);
  });
  return isAccepted === true;
}

/** Finds out what is still free in a sketch that came without a solve. */
export async function analyse(editing: Editing, sketch: Sketch): Promise<void> {
  // Sending a large drawing takes a while; first the user sees it.
  await nextTask();
  if (editing.session?.sketch !== sketch) return;
  try {
    const answer = await getSketchSolver().solve({ sketch, analyze: true });
    if (editing.session?.sketch !== sketch) return;
    const { dof, determined } = answer;
    editing.change(answer.status === "ok" ? { dof, determined } : { problem: sessionProblem(answer) });
  } catch {
    // The next edit tells of a solver that is missing.
  }
}
