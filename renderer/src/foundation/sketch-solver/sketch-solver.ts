import { errorText } from "#foundation/basics/text/error-text.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { SketchSolver, SolveRequest, SolveResult } from "./solve-request.ts";
import { finishSketch, refusal, settleSketch, solveSketch, type Settled } from "./solve-sketch.ts";
import type { Planegcs } from "./solving/load-planegcs.ts";
import { solveByLibrary } from "./solving/solve-by-library.ts";

/** Solves where it is called. The library is loaded at once, and again should it run out of memory. */
export function createSketchSolver(loadLibrary: () => Promise<Planegcs>): SketchSolver {
  let library = explainFailure(loadLibrary());
  /** Every step of a drag pulls the same points of the same sketch, which needs to be solved only once. */
  let dragged: { readonly sketch: Sketch; readonly key: string; readonly settled: Settled } | undefined;

  function solve(loaded: Planegcs, request: SolveRequest, start: number): SolveResult {
    const { sketch, paramValues, drag } = request;
    const lastResort = solveByLibrary(loaded);
    if (!drag) return solveSketch(lastResort, request, start);
    const key = JSON.stringify([paramValues, drag.map(({ pointId }) => pointId)]);
    if (dragged?.sketch !== sketch || dragged.key !== key)
      dragged = { sketch, key, settled: settleSketch(lastResort, request) };
    return finishSketch(request, dragged.settled, start);
  }

  return {
    async solve(request) {
      const loaded = await library;
      const start = performance.now();
      try {
        return solve(loaded, request, start);
      } catch (error) {
        if (!(error instanceof WebAssembly.RuntimeError)) throw error;
        library = explainFailure(loadLibrary()); // this one can't be used any more
        const message = `The solver failed: ${error.message}`;
        return refusal(request, start, { status: "failed", message });
      }
    },
  };
}

function explainFailure(loading: Promise<Planegcs>): Promise<Planegcs> {
  const library = loading.catch((error: unknown) => {
    throw new Error(`Sketch solver failed to load: ${errorText(error)}`);
  });
  library.catch(() => {}); // whoever asks for a solve hears of it
  return library;
}
