/*
 * Does one piece of print work, synchronously, and labels the answer with its type. The worker and
 * the on-thread fallback both call it, so they give the same kind of answer.
 */
import { analyzePrintability, type AnalysisProgress } from "../analysis/analyze.ts";
import { rankOrientations } from "../orientation/rank-orientations.ts";

import type { PrintAnswer, PrintWork } from "./messages.ts";

export function doPrintWork(work: PrintWork, onProgress?: AnalysisProgress): PrintAnswer {
  if (work.type === "orient")
    return { type: "orientation", candidates: rankOrientations(work.input, work.thresholdDeg) };
  const { bodies, settings, sampleBudget } = work;
  return { type: "report", report: analyzePrintability(bodies, settings, { onProgress, sampleBudget }) };
}
