/*
 * Works out what a solver's answer changes in the session; the functions here only return values,
 * and the caller applies them. An accepted sketch takes the place of the current one, which moves
 * to the past, while a refused one yields a problem. If new dimensions that repeat others are the
 * only trouble, the problem carries an offer with an edit ready to be committed.
 */
import type { Sketch, SketchDimension } from "#foundation/model/sketch/sketch.ts";
import { makeReferenceDimensions, newDrivingDimensions } from "#foundation/sketch-edit/dimensions/dimension-edits.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { describeSolveProblem } from "#foundation/sketch-solver/describe-solve-problem.ts";
import type { RefusedSketch, SolveResult } from "#foundation/sketch-solver/solve-request.ts";

import type { SessionProblem, SketchSession } from "./sketch-session.ts";

/** What the solver's answer to an edit changes in the session: a refusal only brings its problem. */
export function acceptEdit(session: SketchSession, edit: SketchEdit, answer: SolveResult): Partial<SketchSession> {
  if (answer.status !== "ok") return { problem: withOffer(session.sketch, edit, answer) };
  const { sketch, dof, determined } = answer;
  // With A in the past and B open, accepting C leaves A and B in the past. The future is emptied,
  // since its sketches followed from B and not from C.
  return {
    sketch,
    dof,
    determined,
    past: [...session.past, session.sketch],
    future: [],
    problem: null,
    notice: null,
    dragPreview: null,
    selection: edit.select ?? stillThere(sketch, session.selection),
    planeLocked: session.planeLocked || sketch.entities.length > 0,
  };
}

/**
 * Joins the solver's explanation with the ids it concerns, so that both reach the session
 * together.
 */
export function sessionProblem(answer: RefusedSketch): SessionProblem {
  const { message, ids } = describeSolveProblem(answer);
  return { message: `${message} The last valid sketch is kept.`, ids };
}

/** A new dimension that only says again what is known can still be had as a measure. */
function withOffer(before: Sketch, edit: SketchEdit, answer: RefusedSketch): SessionProblem {
  const problem = sessionProblem(answer);
  const repeated = repeatedDimensions(before, answer);
  if (repeated.length === 0) return problem;
  const names = repeated.map(({ name }) => name).join(", ");
  // Built on the sketch the edit asked for, so everything else in the edit is kept when the offer
  // is taken.
  const sketch = makeReferenceDimensions(
    edit.sketch,
    repeated.map(({ id }) => id),
  );
  return {
    ids: problem.ids,
    message: `Over-constrained — already determined by other constraints: ${names}. Add it as a reference dimension instead?`,
    offer: { label: "Add as reference", edit: { ...edit, sketch } },
  };
}

/** The new dimensions that are all that is wrong with an edit. */
export const repeatedDimensions = (before: Sketch, answer: SolveResult): readonly SketchDimension[] =>
  answer.status === "overconstrained" && answer.conflicting.length === 0
    ? newDrivingDimensions(before, answer.sketch).filter(({ id }) => answer.redundant.includes(id))
    : [];

/**
 * Ids that the solved sketch no longer has drop out: p1 and l1 become p1 once l1 is gone.
 */
function stillThere({ entities, constraints, dimensions }: Sketch, selection: readonly string[]): readonly string[] {
  const ids = new Set([...entities, ...constraints, ...dimensions].map(({ id }) => id));
  // If all are still there the same array is returned, so a comparison by identity sees no change.
  return selection.every((id) => ids.has(id)) ? selection : selection.filter((id) => ids.has(id));
}
