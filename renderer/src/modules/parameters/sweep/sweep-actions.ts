/*
 * Keeps the state of one parameter sweep in the store and starts, cancels and clears its run. A
 * run takes a snapshot of the document, plans the samples from it, and passes progress on through
 * show after each sample. The variable current holds the run that owns the shown state; later
 * updates from a run that has lost it are dropped. Cancelling keeps the samples so far, whereas
 * clearing removes the whole state.
 */
import { documentCheckRunner } from "#store/checks/document-check-runner.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import type { StoreSliceContext } from "#store/document/store-slice.ts";

import { planParameterSweep, type SweepRequest } from "./plan-sweep.ts";
import { runParameterSweepSamples, type SweepReport, type SweepSample } from "./run-samples.ts";

/** All that the samples depend on; the document replaces each of these whenever it changes. */
const SWEPT = ["features", "parameters", "rollbackBefore", "checks", "assemblyDocument", "referenceMeshes"] as const;
type SweptModel = Pick<DocumentState, (typeof SWEPT)[number]>;

/**
 * Compares references, not contents: a value replaced by an equal copy counts as a change too.
 */
export const isSweepStale = ({ model }: ParameterSweepState, now: SweptModel): boolean =>
  SWEPT.some((key) => model[key] !== now[key]);

export interface ParameterSweepState {
  readonly spec: SweepRequest;
  /** As it was when the run began. */
  readonly model: SweptModel;
  readonly running: boolean;
  readonly done: number;
  readonly total: number;
  readonly samples: readonly SweepSample[];
  /** Once the run has ended. */
  readonly report: SweepReport | null;
  readonly error: string | null;
}

export interface SweepFields {
  readonly parameterSweep: ParameterSweepState | null;
  /** Null when it did not run. */
  readonly runParameterSweep: (request: SweepRequest) => Promise<SweepReport | null>;
  readonly cancelParameterSweep: () => void;
  readonly clearParameterSweep: () => void;
}

/**
 * Mutable on purpose: the same object is handed to the sampler and the checks as their signal, so
 * setting aborted reaches them while they run.
 */
interface Run {
  aborted: boolean;
  cancelJob?: (() => void) | undefined;
}

const NO_KERNEL = "The CAD kernel is not available.";

export function sweepFields(
  show: (sweep: ParameterSweepState | null) => void,
  context: StoreSliceContext,
): SweepFields {
  let current: Run | null = null;
  const cancel = (): void => {
    if (!current) return;
    current.aborted = true;
    current.cancelJob?.();
  };
  return {
    parameterSweep: null,
    async runParameterSweep(spec) {
      // A cancelled run still counts until it has wound down, so a new one is turned away until
      // then; after a clear it can start at once.
      if (current) return null;
      const { features, parameters, rollbackBefore, checks, assemblyDocument, referenceMeshes } = context.getState();
      const model = { features, parameters, rollbackBefore, checks, assemblyDocument, referenceMeshes };
      const plan = planParameterSweep(parameters, spec);
      const kernel = context.kernel();
      const total = plan.ok ? plan.samples.length : 0;
      let sweep: ParameterSweepState = {
        spec,
        model,
        running: false,
        done: 0,
        total,
        samples: [],
        report: null,
        error: null,
      };
      if (!plan.ok || !kernel) {
        show({ ...sweep, error: plan.ok ? NO_KERNEL : plan.message });
        return null;
      }
      const run: Run = (current = { aborted: false });
      // A sweep that was cleared stays cleared.
      const update = (patch: Partial<ParameterSweepState>): void => {
        // The local copy is kept up even after a clear, because the next sample builds on its done
        // and samples.
        sweep = { ...sweep, ...patch };
        if (current === run) show(sweep);
      };
      const runner = documentCheckRunner();
      update({ running: true });
      const report = await runParameterSweepSamples({ features, parameters }, plan, {
        rollbackBefore,
        signal: run,
        async evaluate(steps) {
          const job = context.evaluateDetached(steps);
          // Replaced for each sample, so that cancelling stops the job now under way and not an
          // earlier one.
          run.cancelJob = job?.cancel;
          // Without a job the sample is reported as failed, with this message as its reason.
          return job?.outcome ?? { kind: "failed", revision: 0, message: NO_KERNEL };
        },
        runChecks: runner && ((sample) => runner.run({ ...sample, kernel, signal: run })),
        onSample: (sample) => update({ done: sweep.done + 1, samples: [...sweep.samples, sample] }),
      });
      update({ running: false, report });
      // After a clear, a newer run may already be the current one and must keep its place.
      if (current === run) current = null;
      return report;
    },
    cancelParameterSweep: cancel,
    clearParameterSweep() {
      cancel();
      current = null;
      show(null);
    },
  };
}
