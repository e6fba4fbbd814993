import { errorText } from "#foundation/basics/text/error-text.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { itemsStore } from "#store/items-store.ts";

import { printReport, type PrintReport } from "../analysis/print-report.ts";
import { printabilityClient, PrintJobCancelled } from "../worker/client.ts";

import { printStore, type PrintState } from "./print-store.ts";
import { wantsClearance, withClearance } from "./with-clearance.ts";

const ANALYSIS_DELAY_MS = 350;
/** Of the progress bar, when clearances are measured afterwards. */
const ANALYSIS_SHARE = 0.8;

interface Run {
  isCancelled: boolean;
}

/** Only this run may change the store. */
let current: Run | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;
/** An analysis waits: for its timer, for the kernel, or for a ranking. */
let isDue = false;

function disarm(): void {
  clearTimeout(timer);
  timer = undefined;
}

/** A burst of changes leads to one analysis. */
export function scheduleAnalysis(delayMs = ANALYSIS_DELAY_MS): void {
  if (!printStore.getState().enabled) return;
  disarm();
  isDue = true;
  timer = setTimeout(analyzeNow, delayMs);
  printabilityClient("panel").prepare();
  printStore.setState({ status: "scheduled" });
}

/** For when what an analysis may have waited for is over. */
export function resumeAnalysis(): void {
  if (isDue && timer === undefined) scheduleAnalysis();
}

/** What runs leaves no trace. */
function dropRun(): void {
  if (current) printabilityClient("panel").cancel();
  current = null;
}

/** Makes way for a ranking, or for an edit. */
export function postponeAnalysis(): void {
  if (!current) return;
  dropRun();
  scheduleAnalysis();
}

export function stopAnalysing(): void {
  disarm();
  isDue = false;
  dropRun();
}

/** Among the clearances the run ends with what it has found. */
export function cancelAnalysis(): void {
  if (!current) return;
  disarm();
  isDue = false;
  current.isCancelled = true;
  printabilityClient("panel").cancel();
}

export function analyzeNow(): void {
  disarm();
  const document = documentStore.getState();
  isDue = document.evaluationPending || printStore.getState().orient?.status === "running";
  if (isDue) return printStore.setState({ status: "scheduled" });
  dropRun();
  void perform((current = { isCancelled: false }), document);
}

async function perform(run: Run, document: DocumentState): Promise<void> {
  printStore.setState({ status: "running", progress: { fraction: 0, label: "Starting…" }, error: null });
  let outcome: Partial<PrintState> & Pick<PrintState, "status">;
  try {
    const report = await reportOn(document, run);
    outcome = { status: run.isCancelled ? "cancelled" : "done", report, reportEvaluation: document.evaluation };
  } catch (error) {
    outcome =
      error instanceof PrintJobCancelled ? { status: "cancelled" } : { status: "error", error: errorText(error) };
  }
  if (current !== run) return;
  current = null;
  printStore.setState({ ...outcome, progress: null, ...(isDue && { status: "scheduled" }) });
}

async function reportOn({ evaluation, features, rollbackBefore }: DocumentState, run: Run): Promise<PrintReport> {
  const { settings, kernel } = printStore.getState();
  const bodies = withItemNames(evaluation.bodies, itemsStore.getState());
  if (bodies.length === 0) return printReport(settings);
  const show = (fraction: number, label: string): void => {
    if (current === run) printStore.setState({ progress: { fraction, label } });
  };
  const measuresGaps = kernel !== null && wantsClearance(settings, bodies);
  const analysis = printabilityClient("panel").analyze(bodies, settings, {
    onProgress: (fraction, label) => show(fraction * (measuresGaps ? ANALYSIS_SHARE : 1), label),
  });
  if (!measuresGaps) return analysis;
  // Meanwhile the kernel measures, and shows how far it is once the analysis is over.
  let isAnalysed = false;
  const analysed = analysis.then((report) => {
    isAnalysed = true;
    show(ANALYSIS_SHARE, "Clearance between bodies");
    return report;
  });
  return withClearance(analysed, evaluation, {
    kernel,
    features: activeFeatures(features, rollbackBefore),
    bodies,
    minClearanceMm: settings.minClearanceMm,
    cancelled: () => current !== run || run.isCancelled,
    onProgress(done, total) {
      const fraction = ANALYSIS_SHARE + ((1 - ANALYSIS_SHARE) * done) / total;
      if (isAnalysed) show(fraction, `Clearance between bodies (${done}/${total} pairs)`);
    },
  });
}
