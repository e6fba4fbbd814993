import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";

import { createSketchSolver } from "#foundation/sketch-solver/sketch-solver.ts";
import { loadPlanegcs, type Planegcs } from "#foundation/sketch-solver/solving/load-planegcs.ts";

const wasmPath = createRequire(import.meta.url).resolve("@salusoft89/planegcs/dist/planegcs_dist/planegcs.wasm");

/** The library by itself, for callers that can't wait for answers. */
export const loadSolverLibrary = async (): Promise<Planegcs> => loadPlanegcs(await readFile(wasmPath));

/** The real solver in Node; all tests of a worker thread share it. */
export const sketchSolver = createSketchSolver(loadSolverLibrary);
