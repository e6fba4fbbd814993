import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";

import { createSketchSolver } from "#foundation/sketch-solver/sketch-solver.ts";

const wasmPath = createRequire(import.meta.url).resolve("@salusoft89/planegcs/dist/planegcs_dist/planegcs.wasm");

/** The real solver in Node; all tests of a worker thread share it. */
export const sketchSolver = createSketchSolver(() => readFile(wasmPath));
