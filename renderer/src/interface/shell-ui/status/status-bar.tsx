/*
 * Chooses the one status line to show, in order of urgency: the kernel's message until it is
 * ready, then the failure of the last computation, then the selection. Each line subscribes to the
 * fields it needs, so progress of the kernel does not render the selection. The selection line
 * joins a summary with the measurement from selectionReadout.
 */
import CircleAlert from "lucide-react/icons/circle-alert";
import { useSyncExternalStore, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { ProgressBar } from "#interface/kit/status/progress-bar.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { useSelected } from "#store/use-selected.ts";
import { currentBodyTransforms, subscribeBodyTransforms } from "#view/extensions/body-transforms.ts";

import { selectionReadout } from "./selection-readout.ts";
import { summarizeSelection } from "./summarize-selection.ts";

const MEASURE_HINT = "Measure: select a body, an edge, a face or two parallel faces (Shift adds).";

/** One sentence on what is in the view: that the kernel has yet to show it, else what is selected and how large. */
export function StatusBar({ withSelection }: { readonly withSelection: boolean }): ReactNode {
  // Comparing inside the selector yields a boolean, so the bar renders again only when readiness
  // flips, not at each change of status.
  const isReady = useSelected(documentStore, (state) => state.kernelStatus === "ready");
  const failure = useSelected(documentStore, (state) => state.evaluationError);
  if (!isReady) return <KernelLine />;
  if (failure) return <FailureLine message={failure.message} />;
  // The flag hides the selection alone; kernel messages and failures appear regardless.
  return withSelection && <SelectionLine />;
}

/** The model is not the one of these steps. */
const FailureLine = ({ message }: { readonly message: string }): ReactNode => (
  <div className="ov-surface kor-status" role="status" data-chrome="status" data-tone="error">
    <CircleAlert size={14} />
    <span>{message}</span>
    <Button variant="quiet" size="small" onClick={() => documentStore.getState().evaluateAgain()}>
      Compute again
    </Button>
  </div>
);

/**
 * On an error the icon replaces the progress bar, even if a progress value is still set. Without
 * an error, null means there is no progress to show.
 */
function KernelLine(): ReactNode {
  const isError = useSelected(documentStore, (state) => state.kernelStatus === "error");
  const message = useSelected(documentStore, (state) => state.kernelMessage);
  const progress = useSelected(documentStore, (state) => state.kernelProgress);
  return (
    <div className="ov-surface kor-status" role="status" data-chrome="status" data-tone={isError ? "error" : undefined}>
      {isError && <CircleAlert size={14} />}
      <span>{message}</span>
      {!isError && progress !== null && <ProgressBar value={progress} ariaLabel="CAD kernel loading" bare />}
    </div>
  );
}

function SelectionLine(): ReactNode {
  const hasTool = useSelected(documentStore, (state) => state.activeTool !== null);
  const isMeasuring = useSelected(documentStore, (state) => state.viewState.measureEnabled);
  const selection = useSelected(documentStore, (state) => state.selection);
  const evaluation = useSelected(documentStore, (state) => state.evaluation);
  const referenceMeshes = useSelected(documentStore, (state) => state.referenceMeshes);
  const names = useSelected(itemsStore, (items) => items.names);
  // The transforms are kept outside the stores, hence the separate subscription. React compares
  // the snapshots by identity, so currentBodyTransforms has to return the same object until
  // something changes.
  const placed = useSyncExternalStore(subscribeBodyTransforms, currentBodyTransforms);
  const unit = useLengthUnit();
  // An active tool silences this line. An empty selection does so too, except while measuring,
  // when the hint is needed. The check stands after the hooks, which may not be skipped.
  if (hasTool || (!isMeasuring && selection.length === 0)) return null;
  // Measuring shows all bodies at rest.
  const transforms = isMeasuring ? null : placed;
  const readout = selectionReadout({ selection, evaluation, referenceMeshes, names, transforms }, unit);
  // While measuring, the lead is the hint until there is a readout, and then gives way to it.
  // Otherwise the summary leads, and stands alone where nothing can be measured, as with three
  // faces.
  const lead = isMeasuring ? (readout === null ? MEASURE_HINT : "") : summarizeSelection(selection);
  return (
    <div className="ov-surface kor-status" role="status" data-chrome="status">
      <span>
        {lead}
        {lead && readout && " · "}
        {readout && <strong>{readout}</strong>}
      </span>
    </div>
  );
}
