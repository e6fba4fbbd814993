/*
 * Makes the sketch solver for Node, where planegcs gets its WebAssembly as a file path made from
 * the asset's file URL.
 */
import gcsWasm from "@salusoft89/planegcs/dist/planegcs_dist/planegcs.wasm?url";
import { fileURLToPath } from "node:url";

import { createSketchSolver } from "#foundation/sketch-solver/sketch-solver.ts";
import type { SketchSolver } from "#foundation/sketch-solver/solve-request.ts";
import { loadPlanegcs } from "#foundation/sketch-solver/solving/load-planegcs.ts";

export const loadSolver = (): SketchSolver => createSketchSolver(() => loadPlanegcs(fileURLToPath(gcsWasm)));
