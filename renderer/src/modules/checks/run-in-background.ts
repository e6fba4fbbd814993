import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { runChecks, type CheckRunResult } from "#store/checks/run-checks.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { itemsStore } from "#store/items-store.ts";

import { checkContext } from "./check-context.ts";
import { checkResultsStore, checksMustWait, isSameModel, NO_RESULTS } from "./results-store.ts";

const CHECKS_DEBOUNCE_MS = 250;
const IDLE = { running: false, progress: null } as const;

/** Only the run with this number may write. */
let generation = 0;
let timer: ReturnType<typeof setTimeout> | undefined;
let kernel: KernelClient | null = null;
let isWatching = false;

/** Evaluates the checks again whenever the model has changed and come to rest. */
export function watchDocumentChecks(client: KernelClient): void {
  kernel = client;
  if (isWatching) return;
  isWatching = true;
  documentStore.subscribe(followDocument);
  // A body's folder decides which part it moves with.
  itemsStore.subscribe(({ parent }, former) => {
    if (parent === former.parent || documentStore.getState().checks.length === 0) return;
    cancelDocumentChecks();
    checkResultsStore.setState({ evaluatedFor: null });
    scheduleDocumentChecks();
  });
  if (documentStore.getState().checks.length > 0) scheduleDocumentChecks();
}

function followDocument(state: DocumentState, former: DocumentState): void {
  // Checks of the next project may have the same ids.
  if (state.documentGeneration !== former.documentGeneration) checkResultsStore.setState(NO_RESULTS);
  const mustWait = checksMustWait(state);
  const becameReady = state.kernelStatus === "ready" && former.kernelStatus !== "ready";
  if (isSameModel(former, state) && mustWait === checksMustWait(former) && !becameReady) return;
  if (state.checks.length === 0 && former.checks.length === 0) return;
  cancelDocumentChecks();
  if (state.checks.length === 0)
    checkResultsStore.setState({ results: new Map(), evaluatedFor: null, focusedId: null });
  else if (!mustWait) scheduleDocumentChecks();
}

function scheduleDocumentChecks(): void {
  clearTimeout(timer);
  timer = setTimeout(() => void runDocumentChecks(), CHECKS_DEBOUNCE_MS);
  // In Node it must not keep the process alive.
  Object(timer).unref?.();
}

/** What could not be evaluated gets another try: it may only have run out of time. */
export function runChecksNow(): Promise<void> {
  clearTimeout(timer);
  return runDocumentChecks({ retriesErrors: true });
}

/** The results so far stay. */
export function cancelDocumentChecks(): void {
  generation += 1;
  clearTimeout(timer);
  if (checkResultsStore.getState().running) checkResultsStore.setState(IDLE);
}

async function runDocumentChecks({ retriesErrors = false } = {}): Promise<void> {
  const state = documentStore.getState();
  const { checks, evaluation, assemblyDocument, parameters, referenceMeshes } = state;
  if (checks.length === 0 || checksMustWait(state)) return;
  const own = (generation += 1);
  const isDropped = () => generation !== own;
  const features = activeFeatures(state.features, state.rollbackBefore);
  const context = checkContext({ evaluation, features, parameters }, kernel, isDropped);
  const { results: former, evaluatedFor } = checkResultsStore.getState();

  checkResultsStore.setState({
    running: true,
    progress: { done: 0, total: checks.length },
    // Results of two models are about to mix; undo must not make them look like those of the earlier one.
    evaluatedFor: isSameModel(evaluatedFor, state) ? evaluatedFor : null,
  });
  const results = await runChecks(checks, context, {
    previous: retriesErrors ? new Map([...former].filter(([, result]) => result.state !== "error")) : former,
    beforeBackgroundCheck: () => whenIdle(context.kernel),
    onResult(result, done, total) {
      if (!isDropped() && !result.reused) showResult(result, { done, total });
    },
  });
  if (isDropped()) return;
  checkResultsStore.setState({
    ...IDLE,
    results: new Map(results.map((result) => [result.id, result])),
    evaluatedFor: { checks, evaluation, assemblyDocument, parameters, referenceMeshes },
  });
}

const showResult = (result: CheckRunResult, progress: { done: number; total: number }): void =>
  checkResultsStore.setState(({ results }) => ({ results: new Map(results).set(result.id, result), progress }));

/** Checks never hold up a rebuild or a preview. */
async function whenIdle(client: KernelClient | null): Promise<void> {
  if (!client) return;
  let stop: (() => void) | undefined;
  await new Promise<void>((resolve) => {
    stop = client.onActivity((activity) => {
      if (activity === null) resolve();
    });
  });
  stop?.();
}
