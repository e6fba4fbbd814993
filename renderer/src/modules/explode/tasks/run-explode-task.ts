import { errorText } from "#foundation/basics/text/error-text.ts";
import { notify } from "#store/notices.ts";

import { explodeUiStore, setExplodeTask, type ExplodeTask } from "../explode-ui-store.ts";

interface TaskEnvironment {
  /** Aborted when the user cancels, or opens another project. */
  readonly signal: AbortSignal;
  /** From 0 to 1. */
  readonly onProgress: (progress: number) => void;
}

/**
 * Runs a task in the background unless another one runs. Whatever it fails with is shown to the user, but nothing once
 * it is cancelled. Work that goes on after an `await` asks the signal before it changes anything.
 */
export async function runExplodeTask(
  { kind, label }: Pick<ExplodeTask, "kind" | "label">,
  work: (environment: TaskEnvironment) => Promise<void>,
): Promise<void> {
  if (explodeUiStore.getState().task) return;
  const controller = new AbortController();
  const { signal } = controller;
  let shown: ExplodeTask | null = null;
  // A cancelled task may still wait for an answer while the next one runs.
  const isOwn = (): boolean => explodeUiStore.getState().task === shown;
  const show = (progress: number): void => {
    shown = { kind, label, progress, cancel };
    setExplodeTask(shown);
  };
  function cancel(): void {
    controller.abort();
    if (isOwn()) setExplodeTask(null);
  }
  show(0);
  try {
    await work({
      signal,
      onProgress(progress) {
        if (!signal.aborted) show(progress);
      },
    });
  } catch (error) {
    if (!signal.aborted) notify(errorText(error), "warning");
  } finally {
    if (isOwn()) setExplodeTask(null);
  }
}
