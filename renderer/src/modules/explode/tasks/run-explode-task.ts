import { errorText } from "#foundation/basics/text/error-text.ts";
import { notify } from "#store/notices.ts";

import { explodeUiStore, setExplodeTask, type ExplodeTask } from "../explode-ui-store.ts";

interface TaskEnvironment {
  /** Aborted when the user cancels, or opens another project. */
  readonly signal: AbortSignal;
  /** From 0 to 1. */
  readonly onProgress: (progress: number) => void;
}

type Work<Result> = (environment: TaskEnvironment) => Promise<Result>;

/** Like the other, but whatever it fails with is shown to the user as a notice. */
export async function runExplodeTask(task: Pick<ExplodeTask, "kind" | "label">, work: Work<void>): Promise<void> {
  try {
    await runDialogTask(task, work);
  } catch (error) {
    notify(errorText(error), "warning");
  }
}

/**
 * Runs a task in the background unless another one runs. Once it is cancelled it answers null, and fails no more. Work
 * that goes on after an `await` asks the signal before it changes anything.
 */
export async function runDialogTask<Result>(
  { kind, label }: Pick<ExplodeTask, "kind" | "label">,
  work: Work<Result>,
): Promise<Result | null> {
  if (explodeUiStore.getState().task) return null;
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
    const result = await work({
      signal,
      onProgress(progress) {
        if (!signal.aborted) show(progress);
      },
    });
    return signal.aborted ? null : result;
  } catch (error) {
    if (signal.aborted) return null;
    throw error;
  } finally {
    if (isOwn()) setExplodeTask(null);
  }
}
