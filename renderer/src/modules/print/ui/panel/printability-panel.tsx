/*
 * Puts together the printability panel, from the process choice down to the settings. The sections
 * are fed from the print store: settings, report and orientation are read here and handed down,
 * while the buttons call store actions whose results come back through the same store. The report
 * outlives the evaluation it was made from, so the header compares the two and says when the
 * numbers are out of date. Nothing but the enabled flag is read while the panel is closed.
 */
import RefreshCw from "lucide-react/icons/refresh-cw";
import X from "lucide-react/icons/x";
import type { ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { useFirstClicks } from "#interface/kit/buttons/first-click.ts";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { ProgressBar } from "#interface/kit/status/progress-bar.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { analyzeNow, cancelAnalysis } from "../../store/analysis-runs.ts";
import { setPrintMode } from "../../store/print-mode.ts";
import { printStore, type PrintState } from "../../store/print-store.ts";

import { AutoOrientCard } from "./auto-orient-card.tsx";
import { BuildPlateSection } from "./build-plate-section.tsx";
import { FindingsSection } from "./findings-section.tsx";
import { FoldOut } from "./fold-out.tsx";
import { PrintLegend } from "./print-legend.tsx";
import { PrintSummary } from "./print-summary.tsx";
import { PrintProcessSection } from "./process-section.tsx";
import { PrintSettingsSection } from "./settings-section.tsx";

/**
 * A status without an entry here falls through to the age of the report in the header.
 */
const STATUS_TEXTS: Partial<Record<PrintState["status"], string>> = {
  running: "Analysing…",
  scheduled: "Waiting for the model…",
  error: "Analysis failed",
  cancelled: "Cancelled",
};

/**
 * Selects a single field, so that a component using it isn't drawn again for changes elsewhere in
 * the store, such as the progress of a run.
 */
const usePrintState = <Key extends keyof PrintState>(key: Key): PrintState[Key] =>
  useSelected(printStore, (state) => state[key]);

function HeaderActions(): ReactNode {
  const { status, report, reportEvaluation } = useSelected(printStore, (state) => state);
  // Compared by identity: a new evaluation object makes the report out of date, even if its bodies
  // look the same.
  const isStale = useSelected(documentStore, ({ evaluation }) => evaluation) !== reportEvaluation;
  // Stays empty without a report. A run that took 41.6 ms reads "Up to date · 42 ms".
  const age = report && (isStale ? "Out of date" : `Up to date · ${Math.round(report.ms)} ms`);
  // A scheduled run counts as busy too, so the button can't ask for another while one is waiting.
  const isBusy = status === "running" || status === "scheduled";
  return (
    <>
      <span className={`${rightStackClasses.rowDetail} ov-truncate`} style={{ flexShrink: 1000 }} aria-live="polite">
        {STATUS_TEXTS[status] ?? age}
      </span>
      <IconButton icon={RefreshCw} label="Analyse again" disabled={isBusy} data-lock-free="" onClick={analyzeNow} />
      <IconButton
        icon={X}
        label="Close Printability"
        tip="Close Printability (P)"
        data-lock-free=""
        onClick={() => setPrintMode(false)}
      />
    </>
  );
}

/** By itself, since it changes twenty times a second. */
function AnalysisState(): ReactNode {
  // An error comes first and replaces the bar. A run that has no progress to tell of yet shows
  // nothing, and so does a scheduled one, which the header already names.
  const { status, progress, error } = useSelected(printStore, (state) => state);
  if (status === "error") return <Callout>{error}</Callout>;
  if (status !== "running" || !progress) return null;
  return (
    <div className={rightStackClasses.stack}>
      <div className={rightStackClasses.line}>
        <ProgressBar value={progress.fraction} ariaLabel="Printability analysis" />
        <Button size="small" variant="quiet" data-lock-free="" onClick={cancelAnalysis}>
          Cancel
        </Button>
      </div>
      <span className="ov-hint ov-truncate">{progress.label}</span>
    </div>
  );
}

/**
 * Kept apart from the exported component so that its hooks and subscriptions exist only while the
 * panel is open. Closing unmounts it, and with it the open state of the fold-outs.
 */
function OpenPanel(): ReactNode {
  const settings = usePrintState("settings");
  const report = usePrintState("report");
  const orient = usePrintState("orient");
  // Attached in the capture phase, so it sees a click before the buttons inside the panel do. This
  // is what keeps the second click of a double click from acting on a row that has just moved up
  // under the pointer.
  const firstClicks = useFirstClicks();
  return (
    <DockPanel
      panelId="print.panel"
      title="Printability"
      data-roomy=""
      actions={<HeaderActions />}
      onClickCapture={firstClicks}
    >
      <div className={rightStackClasses.body}>
        <PrintProcessSection process={settings.process} />
        <AnalysisState />
        {report && <PrintSummary report={report} />}
        {orient && <AutoOrientCard orient={orient} />}
        <BuildPlateSection />
        <FindingsSection report={report} />
        {report && (
          <FoldOut name="Not measured" title={`Not measured · ${report.notMeasured.length} limits`}>
            {report.notMeasured.map(({ limit, reason }) => (
              <div key={limit} className="ov-hint">
                <strong>{limit}</strong> {reason}
              </div>
            ))}
          </FoldOut>
        )}
        <PrintLegend settings={settings} isOrienting={orient !== null} />
        <PrintSettingsSection settings={settings} />
      </div>
    </DockPanel>
  );
}

/** What will go wrong on the printer, and what to do about it. */
export const PrintabilityPanel = (): ReactNode => usePrintState("enabled") && <OpenPanel />;
