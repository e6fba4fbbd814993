/*
 * Draws the docked panel in which a comparison is set up, started, cancelled and read. The panel
 * keeps no state of its own: it reads compareMeshStore, and its buttons call actions whose effects
 * come back through that store. The document store is watched as well, to tell whether a result is
 * out of date.
 */
import X from "lucide-react/icons/x";
import { useEffect, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { historyCardClasses, rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { setPanelCollapsed } from "#interface/kit/panels/panel-fold.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { ProgressBar } from "#interface/kit/status/progress-bar.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { addAndEditCheck } from "../../panel/add-check.ts";
import { cancelCompare, closeCompare, runCompare } from "../compare-actions.ts";
import { COMPARE_PANEL, compareMeshStore, heatRange, isCompareStale } from "../compare-store.ts";
import { meshDeviationCheck } from "../mesh-deviation-check.ts";

import { CompareOutcome } from "./compare-outcome.tsx";
import { CompareSettings } from "./compare-settings.tsx";

/**
 * Reads the store at the moment of the click, and the tolerance becomes the check's `max`. Both
 * ids may still be null in the store; the button is disabled until they are chosen.
 */
function addAsCheck(): void {
  const { bodyId, meshId, tolerance } = compareMeshStore.getState();
  addAndEditCheck(meshDeviationCheck.kind, { bodyId, meshId, max: tolerance });
}

/** Holds a body against a reference mesh. */
export function CompareMeshPanel(): ReactNode {
  // While closed, OpenPanel is not mounted at all, so its subscriptions end and its effect runs
  // afresh at the next opening.
  return useSelected(compareMeshStore, ({ open }) => open) && <OpenPanel />;
}

function OpenPanel(): ReactNode {
  // The whole state is selected because the settings need it; progress therefore renders the panel
  // again too.
  const state = useSelected(compareMeshStore, (whole) => whole);
  // Depends on both stores, so an edit of the document can make a result stale while the
  // comparison state stays the same.
  const isStale = useSelected(documentStore, (document) => isCompareStale(state, document));
  // Unfolds the panel once, on opening. With no dependencies it does not run again, so a panel
  // folded later by the user stays folded.
  useEffect(() => setPanelCollapsed(COMPARE_PANEL, false), []);
  const { status, fraction, label, error } = state;
  const isRunning = status === "running";
  const isChosen = state.bodyId !== null && state.meshId !== null;
  // The former result is hidden during a run, which also makes the button below read "Compare"
  // instead of "Compare again".
  const result = isRunning ? null : state.result;
  return (
    <DockPanel
      panelId={COMPARE_PANEL}
      title="Compare with Mesh"
      aria-label="Compare with mesh"
      data-roomy=""
      actions={
        <IconButton icon={X} label="Close Compare with Mesh" tip="Close" data-lock-free="" onClick={closeCompare} />
      }
    >
      <div className={rightStackClasses.body}>
        <div className={historyCardClasses.params}>
          <CompareSettings state={state} />
          {isRunning && (
            <div className={historyCardClasses.paramRemovable}>
              <ProgressBar value={fraction} ariaLabel={label || "Comparing"} />
              <Button variant="quiet" size="small" data-lock-free="" onClick={cancelCompare}>
                Cancel
              </Button>
            </div>
          )}
          {status === "error" && <Callout tone="error">{error}</Callout>}
          {result && <CompareOutcome result={result} range={heatRange(state)} isStale={isStale} />}
        </div>
      </div>
      <div className={rightStackClasses.bar}>
        <Button
          size="small"
          title="Run the comparison with the current body and mesh"
          disabled={!isChosen || isRunning}
          onClick={() => void runCompare()}
        >
          {result ? "Compare again" : "Compare"}
        </Button>
        <Button
          variant="quiet"
          size="small"
          title="Keep this requirement in the document (Checks)"
          disabled={!isChosen}
          onClick={addAsCheck}
        >
          Add as check
        </Button>
      </div>
    </DockPanel>
  );
}
