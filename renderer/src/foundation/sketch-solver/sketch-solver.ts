import { loadPlanegcs, type Planegcs } from "./load-planegcs.ts";
import type { SketchSolver } from "./solve-request.ts";
import { solveSketch } from "./solve-sketch.ts";

/** Solves where it is called. The library is loaded at once, from the bytes of its wasm file. */
export function createSketchSolver(readWasm: () => Promise<Uint8Array<ArrayBuffer>>): SketchSolver {
  const wasm = readWasm();
  const load = async (): Promise<Planegcs> => loadPlanegcs(await wasm);
  let library = load();
  return {
    async solve(request) {
      const loaded = await library;
      return solveSketch(loaded, request);
    },
  };
}
