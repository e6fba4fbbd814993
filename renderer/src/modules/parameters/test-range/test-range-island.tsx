/*
 * Shows the form for a parameter sweep together with its progress and results. The choices are
 * local state, turned into a request on every render and planned straight away, so that the button
 * can tell the number of samples and a refusal appears before anything runs. Starting and
 * cancelling go through the parameter actions, and the progress comes back through the sweep in
 * the document store. While a sweep runs the inputs are locked and the same button cancels it.
 */
import FlaskConical from "lucide-react/icons/flask-conical";
import { useState, type ReactNode } from "react";

import { formatParameterRange } from "#foundation/model/parameters/number-text.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { Island } from "#interface/kit/panels/island.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { reveal } from "#interface/kit/reveal.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { ProgressBar } from "#interface/kit/status/progress-bar.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { parameterActions } from "../panel/parameter-actions.ts";
import { resolvedParameterRanges } from "../panel/resolved-ranges.ts";
import { parametersSlice } from "../parameters-slice.ts";
import {
  DEFAULT_SWEEP_SAMPLES,
  MAX_SWEEP_SAMPLES_PER_PARAMETER,
  planParameterSweep,
  type SweepAxis,
  type SweepRequest,
} from "../sweep/plan-sweep.ts";
import type { SweepReport } from "../sweep/run-samples.ts";
import { isSweepStale, type ParameterSweepState } from "../sweep/sweep-actions.ts";

import { SampleTable } from "./sample-table.tsx";
import { closeTestRange, useTestRangeShown } from "./test-range-store.ts";

/**
 * The values are the modes that the planner knows; as const keeps them as literal types instead of
 * plain strings.
 */
const MODES = [
  { value: "range", label: "Min · nominal · max" },
  { value: "samples", label: "Samples" },
] as const;
const COMBINATIONS = [
  { value: "each", label: "One at a time" },
  { value: "all", label: "All combinations" },
] as const;

/**
 * Passes are counted against the planned total, so after a cancel the numbers need not add up: 3
 * of 5 samples done with one failure gives "Cancelled: 2 of 5 passed, 1 failed".
 */
const summaryOf = ({ cancelled, passed, failed, total, checksAvailable }: SweepReport): string =>
  [
    cancelled ? "Cancelled: " : "",
    `${passed} of ${total} passed`,
    failed > 0 ? `, ${failed} failed` : "",
    checksAvailable ? "" : " · checks not available",
  ].join("");

/**
 * The island is mounted only while shown, so its choices start afresh at each opening, from the
 * last sweep if there is one.
 */
export const TestRangeOverlay = (): ReactNode => useTestRangeShown() && <TestRangeIsland />;

/** Rebuilds the model over the ranges of parameters, and lists where it breaks. */
function TestRangeIsland(): ReactNode {
  const parameters = useSelected(documentStore, (state) => state.parameters);
  const sweep = useSelected(documentStore, (state) => parametersSlice.of(state).parameterSweep);
  // Leaves out what the planner would refuse: parameters computed from a formula, and those
  // lacking a min or max, since the request made here brings no bounds of its own.
  const testable = resolvedParameterRanges(parameters).rows.filter(
    ({ parameter, range }) => parameter.expression === undefined && range.min !== undefined && range.max !== undefined,
  );
  const testableIds = testable.map(({ parameter }) => parameter.id);
  // Undefined means that nothing has been chosen yet, which differs from an empty list, where
  // every box was cleared.
  const [chosen, setChosen] = useState(sweep?.spec.parameters.map(({ parameter }) => parameter));
  const [mode, setMode] = useState(sweep?.spec.mode ?? "range");
  // Kept as text so that a half-typed number can stand in the field. An empty field becomes 0 in
  // the request, which the planner refuses with its message about whole numbers.
  const [samples, setSamples] = useState(String(sweep?.spec.samples ?? DEFAULT_SWEEP_SAMPLES));
  const [combine, setCombine] = useState(sweep?.spec.combine ?? "each");

  // With no choice yet, only the first testable parameter is ticked; the fallback is not used for
  // an empty list, because includes then answers false. Filtering the testable ids also drops a
  // chosen parameter that has lost its range, and keeps the order of the rows whatever the order
  // of the clicks.
  const selected = testableIds.filter((id, index) => chosen?.includes(id) ?? index === 0);
  // The combination is sent even when its field is hidden for a single parameter. It then affects
  // just the order: 10, 20, 30 for all combinations, but the nominal 20 first for one at a time.
  const request: SweepRequest = {
    parameters: selected.map((parameter) => ({ parameter })),
    mode,
    ...(mode === "samples" && { samples: Number(samples) }),
    combine,
  };
  // With nothing selected there is no plan at all, so the button is disabled without a message.
  // The action plans again from the store when it starts, so this plan serves only the display.
  const plan = selected.length > 0 ? planParameterSweep(parameters, request) : undefined;
  const running = sweep?.running ?? false;
  // A refusal of the current choices is hidden during a run, when they can't be changed anyway.
  // The outcome of the last sweep stays below the form while new choices are made.
  return (
    <Island
      icon={FlaskConical}
      title="Test range"
      status={sweep?.running ? `${sweep.done}/${sweep.total}` : undefined}
      onClose={closeTestRange}
    >
      {testable.length === 0 ? (
        <span className="ov-hint">Give a parameter a min and max (the range button of its row) to test it.</span>
      ) : (
        <>
          <div className={rightStackClasses.stack} data-tight="" role="group" aria-label="Parameters to test">
            {testable.map(({ parameter: { id, name, unit }, range }) => (
              <Checkbox
                key={id}
                label={`${name} (${formatParameterRange(range, unit)})`}
                checked={selected.includes(id)}
                disabled={running}
                onChange={({ currentTarget }) =>
                  setChosen(currentTarget.checked ? [...selected, id] : selected.filter((other) => other !== id))
                }
              />
            ))}
          </div>
          <div className={rightStackClasses.line}>
            <Select
              aria-label="Values"
              options={MODES}
              value={mode}
              disabled={running}
              onChange={({ target }) => setMode(target.value)}
            />
            {mode === "samples" && (
              <TextField
                aria-label="Samples per parameter"
                title={`2 to ${MAX_SWEEP_SAMPLES_PER_PARAMETER}, min and max included`}
                className={rightStackClasses.narrow}
                inputMode="numeric"
                data-ov-keypad="number"
                value={samples}
                disabled={running}
                onChange={({ currentTarget }) => setSamples(currentTarget.value)}
              />
            )}
            {selected.length > 1 && (
              <Select
                aria-label="Combine"
                options={COMBINATIONS}
                value={combine}
                disabled={running}
                onChange={({ target }) => setCombine(target.value)}
              />
            )}
            <Button
              variant={running ? "secondary" : "primary"}
              disabled={!running && !plan?.ok}
              onClick={() =>
                running ? parameterActions().cancelParameterSweep() : void parameterActions().runParameterSweep(request)
              }
            >
              {running ? "Cancel" : `Run${plan?.ok ? ` ${plan.samples.length}` : ""}`}
            </Button>
          </div>
        </>
      )}
      {!running && plan?.ok === false && <Callout>{plan.message}</Callout>}
      {sweep && <SweepOutcome sweep={sweep} plannedAxes={plan?.ok ? plan.axes : []} />}
    </Island>
  );
}

interface SweepOutcomeProps {
  readonly sweep: ParameterSweepState;
  /** Until there is a report. */
  readonly plannedAxes: readonly SweepAxis[];
}

/**
 * Shows whatever the sweep has reached so far: an error alone if it never started, a progress bar
 * and a growing table while it runs, and a summary once it has ended. The table takes its columns
 * from the report as soon as there is one, because the plan in the form may by then be for other
 * parameters.
 */
function SweepOutcome({ sweep, plannedAxes }: SweepOutcomeProps): ReactNode {
  // A running sweep has at least one planned sample, so dividing done by total can't divide by
  // zero.
  const { running, error, report, samples, done, total } = sweep;
  // A change to the model after the start only mutes the marks and adds a note; the results
  // themselves stay on show.
  const isStale = useSelected(documentStore, (state) => isSweepStale(sweep, state));
  return (
    <>
      {error && <Callout>{error}</Callout>}
      {running && <ProgressBar value={done / total} ariaLabel={`Testing ${done} of ${total}`} />}
      {report && (
        <span ref={reveal} role="status">
          {summaryOf(report)}
          {isStale && " · out of date"}
        </span>
      )}
      {samples.length > 0 && <SampleTable axes={report?.axes ?? plannedAxes} samples={samples} isStale={isStale} />}
    </>
  );
}
