import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { firstDrawing, remembering } from "./first-drawing.ts";
import { keepRecords } from "./keep-records.ts";
import type { SketchSolver, SolveRequest, SolveResult } from "./solve-request.ts";
import { isTurnedInsideOut } from "./turned-inside-out.ts";

const NO_ROOM = "The other sizes leave no room for this one: the outline would cross itself. Change one of them first";

/**
 * Solves a sketch in which nothing but values has changed, from how the user drew it: what several changes add up to hardly
 * depends on their order, and a value that is set back gives the old drawing.
 */
export async function solveSizes(solver: SketchSolver, request: SolveRequest): Promise<SolveResult> {
  const { sketch } = request;
  const drawn = firstDrawing(sketch);
  const first = await solveFrom(drawn);
  // What can't be reached from there may be near to what is shown.
  const answer = first.status === "ok" || drawn === sketch ? first : await solveFrom(sketch);
  return answer.status === "ok"
    ? { ...answer, sketch: remembering(keepRecords(sketch, answer.sketch), drawn) }
    : answer;

  async function solveFrom(start: Sketch): Promise<SolveResult> {
    const from = start === sketch ? { ...request, sketch } : { ...request, sketch: start, shown: sketch };
    const nearest = await solver.solve(from);
    if (nearest.status !== "ok" || !isTurnedInsideOut(sketch, nearest.sketch)) return nearest;
    return { ...nearest, status: "failed", sketch, message: NO_ROOM, determined: null };
  }
}
