import CircleAlert from "lucide-react/icons/circle-alert";
import type { ReactNode } from "react";

import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { ProgressBar } from "../../kit/progress-bar.tsx";
import { useLengthUnit } from "../../kit/use-length-unit.ts";

import { selectionReadout } from "./selection-readout.ts";
import { summarizeSelection } from "./summarize-selection.ts";

const MEASURE_HINT = "Measure: select a body, an edge, a face or two parallel faces (Shift adds).";

/** One sentence on what is in the view: that the kernel has yet to show it, else what is selected and how large. */
export function StatusBar({ withSelection }: { readonly withSelection: boolean }): ReactNode {
  const isReady = useSelected(documentStore, (state) => state.kernelStatus === "ready");
  const isOutdated = useSelected(documentStore, (state) => state.evaluationError !== null);
  if (!isReady || isOutdated) return <KernelLine isError={isReady} />;
  return withSelection && <SelectionLine />;
}

function KernelLine(props: { readonly isError: boolean }): ReactNode {
  const isError = useSelected(documentStore, (state) => state.kernelStatus === "error") || props.isError;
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
  const unit = useLengthUnit();
  if (hasTool || (!isMeasuring && selection.length === 0)) return null;
  const readout = selectionReadout({ selection, evaluation, referenceMeshes, names }, unit);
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
