import gcsWasm from "@salusoft89/planegcs/dist/planegcs_dist/planegcs.wasm?url";

import { errorText } from "#foundation/basics/text/error-text.ts";

import { createSketchSolver } from "./sketch-solver.ts";
import { loadPlanegcs } from "./solving/load-planegcs.ts";
import type { SolverAnswer, SolverMessage } from "./worker-messages.ts";

const solver = createSketchSolver(() => loadPlanegcs(gcsWasm));

const answer = (message: SolverAnswer): void => self.postMessage(message);

self.addEventListener("message", ({ data: { id, request } }: MessageEvent<SolverMessage>) => {
  solver.solve(request).then(
    (result) => answer({ id, result }),
    (error: unknown) => answer({ id, error: errorText(error) }),
  );
});
