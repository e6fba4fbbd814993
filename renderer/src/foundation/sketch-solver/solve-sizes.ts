import { firstDrawing, remembering } from "./first-drawing.ts";
import { keepRecords } from "./keep-records.ts";
import type { SketchSolver, SolveRequest, SolveResult } from "./solve-request.ts";
import { haveSidesLeft, isTurnedInsideOut } from "./turned-inside-out.ts";

const NO_ROOM = "The other sizes leave no room for this one: the outline would cross itself. Change one of them first";

/**
 * Solves a sketch in which nothing but values has changed, from how the user drew it: what several changes add up to doesn't
 * depend on their order, and a value that is set back gives the old drawing.
 */
export async function solveSizes(solver: SketchSolver, request: SolveRequest): Promise<SolveResult> {
  const { sketch } = request;
  const drawn = firstDrawing(sketch);
  let start = drawn;
  let answer = await solver.solve({ ...request, sketch: start });
  if (answer.status !== "ok" && start !== sketch) {
    // What can't be reached from there may be near to what is shown.
    start = sketch;
    answer = await solver.solve(request);
  }
  if (answer.status !== "ok") return answer;
  if (isTurnedInsideOut(sketch, answer.sketch)) {
    const apart = await solver.solve({ ...request, sketch: start, keepsWalls: true });
    if (apart.status === "ok" && haveSidesLeft(sketch, apart.sketch)) answer = apart;
  }
  if (isTurnedInsideOut(sketch, answer.sketch)) {
    return { ...answer, status: "failed", sketch, message: NO_ROOM, determined: null };
  }
  const solved = keepRecords(sketch, answer.sketch);
  return { ...answer, sketch: remembering(solved, drawn) };
}
