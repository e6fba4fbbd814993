import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";

import { loadPlanegcs } from "#foundation/sketch-solver/solving/load-planegcs.ts";
import { createSketchSolver } from "#foundation/sketch-solver/sketch-solver.ts";

const wasmPath = createRequire(import.meta.url).resolve("@salusoft89/planegcs/dist/planegcs_dist/planegcs.wasm");
const readWasm = (): Promise<Buffer<ArrayBuffer>> => readFile(wasmPath);

/** The real solver in Node; all tests of a worker thread share it. */
export const sketchSolver = createSketchSolver(readWasm);

/** The library alone, for callers that can't wait for an answer. */
export const loadSolverLibrary = async () => loadPlanegcs(await readWasm());
