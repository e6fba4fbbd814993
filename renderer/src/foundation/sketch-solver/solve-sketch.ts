/*
 * Solves a sketch in two stages, so that the costly part need not depend on where a drag leads.
 * The first checks and evaluates the driving dimensions, turns the sketch into unknowns and
 * equations, solves them and either refuses or returns a settled sketch. The second carries out
 * the drag, measures the reference dimensions and builds the result. Both stages work on the same
 * problem, whose unknowns are changed in place, so the order of the steps matters.
 */
import { expressionRefs } from "#foundation/model/expressions/compile.ts";
import type { Sketch, SketchDimension } from "#foundation/model/sketch/sketch.ts";

import { carrySplines } from "./carry-splines.ts";
import { determinedItems } from "./determined-items.ts";
import { evaluateDimensionValues, refreshDrivenDimensions } from "./dimension-values.ts";
import { followDrag } from "./dragging/follow-drag.ts";
import { firstGuess } from "./first-guess.ts";
import { changeLeast } from "./least-change/change-least.ts";
import { keepAngles } from "./moved/keep-angles.ts";
import { buildSolverPrimitives, type SolverProblem } from "./problem/solver-problem.ts";
import type { Unknown } from "./problem/unknowns.ts";
import { SolverInputError, type RefusedSketch, type SolveRequest, type SolveResult } from "./solve-request.ts";
import { solvedSketch } from "./solved-sketch.ts";
import type { LastResort } from "./solving/solve-group.ts";
import { solveProblem } from "./solving/solve-problem.ts";
import { isCollapsed, isDraggedAway } from "./spoiled-curves.ts";
import { uncrossed } from "./uncrossed.ts";

/**
 * Status and message are required; `refusal` fills in the rest.
 */
type Refusal = Pick<RefusedSketch, "status" | "message"> & Partial<RefusedSketch>;

/** A solved sketch, from which a drag can set out. */
interface SettledSketch {
  readonly status: "settled";
  readonly sketch: Sketch;
  readonly problem: SolverProblem;
  readonly dof: number;
  /** Where the request drags points: what becomes of the sketch with these there. */
  readonly follow: ReturnType<typeof followDrag> | undefined;
}

export type Settled = SettledSketch | Refusal;

/**
 * Used both when solving collapses a curve and when a drag does.
 */
const COLLAPSED = { status: "failed", message: "These constraints would collapse the geometry" } as const;

/** The last resort is for groups of equations to whose solution no direct way leads. */
export const solveSketch = (
  lastResort: LastResort | null,
  request: SolveRequest,
  start = performance.now(),
): SolveResult => finishSketch(request, settleSketch(lastResort, request), start);

/** All that does not depend on where a drag leads. */
export function settleSketch(lastResort: LastResort | null, request: SolveRequest): Settled {
  const { sketch, paramValues, drag, followsSources = false, shown } = request;
  // Has to come before the evaluation, which is given the driving dimensions only and so has no
  // entry for a reference dimension.
  const reader = readerOfDriven(sketch.dimensions);
  if (reader) {
    const message = `Dimension ${reader.name} uses a reference dimension; only driving dimensions can be used in expressions`;
    return { status: "invalid", message, conflicting: [reader.id] };
  }
  const driving = sketch.dimensions.filter(({ driven }) => !driven);
  const evaluation = evaluateDimensionValues(driving, new Map(paramValues));
  if (!evaluation.ok) {
    return { status: "invalid", message: evaluation.message, conflicting: [evaluation.dimensionId] };
  }
  const { values } = evaluation;

  let problem: SolverProblem;
  try {
    // The first guess only feeds the problem. Later steps still compare with the sketch as
    // requested, and a refusal returns that one.
    problem = buildSolverPrimitives(firstGuess(sketch), values);
  } catch (error) {
    // Only errors about the user's input become a refusal; anything else is passed on to the
    // caller.
    if (!(error instanceof SolverInputError)) throw error;
    return { status: "invalid", message: error.message, conflicting: [error.ownerId] };
  }

  // Taken before `uncrossed` may replace the problem. The solved values are read from this
  // geometry, so the replacement has to share it.
  const { geometry } = problem;
  // A copy, because the steps below change the unknowns in place.
  const before = [...geometry.unknowns.values];
  // Unknowns added after the copy have no earlier value and fall back to the present one.
  const startOf = (unknown: Unknown): number => before[unknown] ?? geometry.unknowns.valueOf(unknown);
  if (followsSources) {
    keepAngles(problem, sketch);
  } else {
    problem = uncrossed(problem, sketch);
    changeLeast(problem, sketch, { shown });
  }
  const { solved, freedom: dof, conflicting, redundant } = solveProblem(lastResort, problem);
  // Works on the unknowns, so it must come before they are read into the sketch on the next line.
  if (solved && !followsSources) carrySplines(problem, sketch, startOf);
  const settled = solved ? solvedSketch(sketch, geometry, geometry.unknowns.valueOf, values) : sketch;
  // A collapsed curve has no direction, so what is said of it seems to be said twice.
  if (solved && isCollapsed(settled)) return { ...COLLAPSED, dof };
  // Conflicts come before redundancy, and both before a plain failure, so the message names the
  // most telling cause. Redundant constraints are refused even if the sketch was solved.
  if (conflicting.length > 0) {
    return { status: "overconstrained", message: "Conflicting constraints", dof, conflicting, redundant };
  }
  if (redundant.length > 0) return { status: "overconstrained", message: "Redundant constraints", dof, redundant };
  if (!solved) return { status: "failed", message: "The sketch could not be solved with these values", dof };
  // Only the ids are used here, not the targets. One settled sketch can thus serve many positions
  // of the same dragged points.
  const pointIds = drag?.map(({ pointId }) => pointId);
  const dragged = pointIds && { sketch: settled, problem, values };
  return { status: "settled", sketch: settled, problem, dof, follow: dragged && followDrag(pointIds, dragged) };
}

/**
 * The defaults come before the reason and can be overridden by it. The sketch and `determined`
 * come after, so a refusal always carries the requested sketch itself and no analysis.
 */
export function refusal({ sketch }: SolveRequest, start: number, reason: Refusal): RefusedSketch {
  const ms = performance.now() - start;
  return { dof: 0, conflicting: [], redundant: [], ...reason, sketch, determined: null, ms };
}

/** Carries out the drag, and tells what became of the sketch. */
export function finishSketch(request: SolveRequest, settled: Settled, start: number): SolveResult {
  if (settled.status !== "settled") return refusal(request, start, settled);
  const { drag, analyze } = request;
  const { problem, dof, follow } = settled;
  let { sketch } = settled;
  if (drag && follow) {
    sketch = follow(drag);
    // A drag that spoils the sketch is refused as a whole, and the result goes back to the
    // requested sketch, not to the settled one.
    if (isCollapsed(sketch) || isDraggedAway(sketch, settled.sketch))
      return refusal(request, start, { ...COLLAPSED, dof });
  }
  // Must follow the drag, since reference dimensions measure where the points ended up.
  sketch = refreshDrivenDimensions(sketch);
  const determined = analyze ? determinedItems(problem, sketch, dof) : null;
  const ms = performance.now() - start;
  return { status: "ok", sketch, dof, conflicting: [], redundant: [], message: null, determined, ms };
}

/** The first dimension whose expression reads a reference dimension, which has no value until the sketch is solved. */
function readerOfDriven(dimensions: readonly SketchDimension[]): SketchDimension | undefined {
  // Expressions refer to dimensions by name, not by id. With `d2` driven, a driving `d1` of "d2 /
  // 2" is found here.
  const driven = new Set(dimensions.filter((dimension) => dimension.driven).map(({ name }) => name));
  if (driven.size === 0) return undefined;
  return dimensions.find(
    (dimension) => !dimension.driven && expressionRefs(dimension.expression ?? "").some((name) => driven.has(name)),
  );
}
