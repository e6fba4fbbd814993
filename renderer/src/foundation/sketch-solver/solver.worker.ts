/*
 * Runs the sketch solver in a web worker: each incoming message goes to the solver's message
 * handler, and the answers are posted back to the page.
 */
import gcsWasm from "@salusoft89/planegcs/dist/planegcs_dist/planegcs.wasm?url";

import { answerMessages } from "./answer-messages.ts";
import { createSketchSolver } from "./sketch-solver.ts";
import { loadPlanegcs } from "./solving/load-planegcs.ts";
import type { SolverMessage } from "./worker-messages.ts";

const solver = createSketchSolver(() => loadPlanegcs(gcsWasm));
const receive = answerMessages(solver, (message) => self.postMessage(message));

self.addEventListener("message", ({ data }: MessageEvent<SolverMessage>) => receive(data));
