/*
 * Solves the sketch of a step and gives back the step with the solved geometry and the freedom
 * left in it. The order is fixed: check the sketch, solve it, carry the regions over from the
 * former geometry, then check the whole step as a project file would hold it. Each stage that
 * refuses throws an ApiError with a hint, so a caller gets either a complete step or none.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { rememberRegions } from "#foundation/model/profiles/following/region-memory/region-memory.ts";
import { sketchGeometry, withGeometry, type Sketch, type SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { validateSketch } from "#foundation/model/sketch/validate-sketch.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { describeSolveProblem } from "#foundation/sketch-solver/describe-solve-problem.ts";
import { solveEdit } from "#foundation/sketch-solver/solve-edit.ts";
import type { RefusedSketch, SketchSolver } from "#foundation/sketch-solver/solve-request.ts";
import { getSketchSolver } from "#store/sketch-solver.ts";

import { ApiError } from "../errors/api-error.ts";
import { formulaHint } from "../errors/formula-hint.ts";

import { validateStored } from "./validate-stored.ts";

interface SolvedSketch {
  readonly sketch: Sketch;
  /** Degrees of freedom left. */
  readonly dof: number;
}

/** What may change so that a sketch can be solved. */
type Concessions = Partial<Pick<SketchEdit, "optional" | "mayRestate">>;

/** The step with the sketch as solved; steps that use one of its regions find that again. */
export async function solveSketchFeatureParams(
  feature: SketchFeature,
  sketch: Sketch,
  concessions?: Concessions,
): Promise<{ readonly feature: SketchFeature; readonly dof: number }> {
  // Taken from the step before the change. The solver gets it as the former state, and the regions
  // are followed from it.
  const before = sketchGeometry(feature);
  const { sketch: solved, dof } = await solveSketchOrThrow(before, sketch, concessions);
  // The regions go with the solved geometry and not with the requested one, since solving may move
  // curves.
  const edited = withGeometry(feature, rememberRegions(sketchGeometry(solved), before));
  validateStored(edited);
  return { feature: edited, dof };
}

async function solveSketchOrThrow(
  before: Sketch,
  sketch: Sketch,
  concessions: Concessions = {},
): Promise<SolvedSketch> {
  // Comes before solving, so that a malformed sketch is reported with the path of its mistake and
  // not as a conflict.
  const problem = validateSketch(sketch);
  if (problem) {
    throw new ApiError("invalidParams", `Invalid sketch at ${problem.path}: ${problem.message}`, {
      hint: "See $defs.SketchEntity / SketchConstraint / SketchDimension in api.describe.",
      // An id from before an edit is the usual mistake.
      ...(problem.path.endsWith(".refs") && { details: { candidates: idsAndKinds(sketch) } }),
    });
  }
  // Nothing is optional by default; concessions come later in the spread and replace that.
  const result = await solveEdit(availableSolver(), { sketch, optional: [], ...concessions }, { before });
  if (result.status !== "ok") throw conflictError(result);
  return result;
}

/**
 * Capped to keep the error short: of 200 entities the first 60 are listed.
 */
const idsAndKinds = ({ entities }: Sketch) => entities.slice(0, 60).map(({ id, kind }) => ({ id, kind }));

/**
 * A solver that can't be had is no mistake of the client, hence "internal" and not
 * "invalidParams".
 */
function availableSolver(): SketchSolver {
  try {
    return getSketchSolver();
  } catch (error) {
    throw new ApiError("internal", errorText(error));
  }
}

function conflictError(refused: RefusedSketch): ApiError {
  const { status, conflicting, redundant } = refused;
  const { message } = describeSolveProblem(refused);
  return new ApiError("sketchConflict", message, {
    hint: conflictHint(status, message),
    details: { status, conflicting, redundant, committed: false },
  });
}

/**
 * Apart from the status, hints are chosen by the wording of the message. Whoever rewords what
 * `describeSolveProblem` returns has to adapt the phrases here, or the last, general hint appears
 * instead.
 */
function conflictHint(status: RefusedSketch["status"], message: string): string {
  if (status === "overconstrained") {
    return "Remove or change one of the listed constraints/dimensions (sketch.deleteItems / sketch.setDimension).";
  }
  const hint = formulaHint(message);
  if (hint !== undefined) return hint;
  if (message.includes("invalid references")) {
    return "Each kind takes refs of its own: see $defs.SketchConstraint and $defs.SketchDimension in api.describe.";
  }
  return message.includes("must be positive")
    ? 'Distance dimensions are unsigned (a corner rectangle\'s x/y are distances from the origin): give a positive value or formula, or use a centred rectangle {"kind": "rectangle", "center": [u, v], …} whose position never needs a sign.'
    : "Check the values: a dimension must not collapse geometry, and expressions may only use document parameters and the names of other dimensions.";
}
