import { createSketchSolver } from "#foundation/sketch-solver/sketch-solver.ts";
import { loadPlanegcs } from "#foundation/sketch-solver/solving/load-planegcs.ts";

/** The real solver in Node; all tests of a worker thread share it. */
export const sketchSolver = createSketchSolver(() => loadPlanegcs());
