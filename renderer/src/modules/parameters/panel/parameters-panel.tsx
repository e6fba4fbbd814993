/*
 * Shows the document's parameters as editable rows, with buttons for the test range and for a new
 * parameter. Values and ranges come from resolvedParameterRanges, worked out again when the
 * parameters array is replaced. The rows and the row for a new parameter pass their outcomes to
 * report, which keeps one shared error for the bar at the bottom. That error goes away on a
 * success, when adding ends, or when the store shows that its cause may be gone.
 */
import FlaskConical from "lucide-react/icons/flask-conical";
import Plus from "lucide-react/icons/plus";
import { useEffect, useMemo, useState, type ReactNode } from "react";

import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { setPanelCollapsed } from "#interface/kit/panels/panel-fold.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { isToolRunning } from "#store/commands/command-availability.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import type { ParameterOutcome } from "../parameters-slice.ts";
import { closeTestRange, openTestRange, useTestRangeShown } from "../test-range/test-range-store.ts";

import { NewParameterRow } from "./new-parameter-row.tsx";
import { ParameterRow } from "./parameter-row.tsx";
import { resolvedParameterRanges } from "./resolved-ranges.ts";

/** Begins afresh with each document. */
export function ParametersPanel(): ReactNode {
  // A new generation changes the key, so React mounts a new component and neither the half-typed
  // new parameter nor the error carries over.
  return <ParametersOfDocument key={useSelected(documentStore, (state) => state.documentGeneration)} />;
}

function ParametersOfDocument(): ReactNode {
  const parameters = useSelected(documentStore, (state) => state.parameters);
  const isTesting = useTestRangeShown();
  const [isAdding, setAdding] = useState(false);
  const [error, setError] = useState<string>();
  // It says what was in the way then.
  useEffect(() => {
    if (error === undefined) return undefined;
    // The message goes only when a running tool ends, so the state before each update has to be
    // remembered. An error raised with no tool open therefore survives unrelated updates of the
    // store.
    let wasRunning = isToolRunning(documentStore.getState());
    return documentStore.subscribe((state, before) => {
      // Compared by reference: a replaced array means that the document has changed, and the
      // refusal may no longer hold.
      const isOther = state.features !== before.features || state.parameters !== before.parameters;
      const isRunning = isToolRunning(state);
      if (isOther || (wasRunning && !isRunning)) setError(undefined);
      wasRunning = isRunning;
    });
  }, [error]);
  const { rows, problem } = useMemo(() => resolvedParameterRanges(parameters), [parameters]);
  const report = (outcome: ParameterOutcome | null): void => {
    // Null stands for a change that was undone meanwhile. There is nothing to tell then, so the
    // message stays as it is.
    if (outcome) setError(outcome.ok ? undefined : outcome.message);
  };
  const endAdding = (): void => {
    setAdding(false);
    setError(undefined);
  };
  const actions = (
    <>
      <IconButton
        icon={FlaskConical}
        label="Test range"
        tip={isTesting ? "Close Test range" : "Test range: rebuild over the ranges"}
        pressed={isTesting}
        onClick={isTesting ? closeTestRange : openTestRange}
      />
      <IconButton
        icon={Plus}
        label="Add parameter"
        onClick={() => {
          // In a folded panel, the row for the new parameter would open out of sight.
          setPanelCollapsed("parameters", false);
          setAdding(true);
        }}
      />
    </>
  );
  return (
    <DockPanel panelId="parameters" title="Parameters" aria-label="Parameters panel" actions={actions}>
      <div className={rightStackClasses.body}>
        {rows.length === 0 && !isAdding && (
          <p className={rightStackClasses.empty}>
            No parameters yet. Add one to reuse a value across dimensions and features.
          </p>
        )}
        {problem !== undefined && <Callout tone="warning">{problem}</Callout>}
        {rows.map((row) => (
          <ParameterRow key={row.parameter.id} {...row} parameters={parameters} report={report} />
        ))}
      </div>
      {isAdding && <NewParameterRow parameters={parameters} report={report} onClose={endAdding} />}
      {error !== undefined && (
        <div className={rightStackClasses.bar}>
          <Callout>{error}</Callout>
        </div>
      )}
    </DockPanel>
  );
}
