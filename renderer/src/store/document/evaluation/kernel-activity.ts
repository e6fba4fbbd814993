import type { KernelActivity, KernelQuery } from "#kernel/client/kernel-client.ts";

import type { DocumentRuntime } from "../document-runtime.ts";

const SHOW_AFTER_MS = 2000;
const REFRESH_AFTER_MS = 100;

/** Shows the kernel's work to the user, but only what takes long, and no faster than it can be read. */
export function activityListener(runtime: DocumentRuntime): (activity: KernelActivity | null) => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let shownAt = 0;
  const show = (): void => {
    shownAt = performance.now();
    runtime.set({ kernelActivity: runtime.activity });
  };
  return (activity) => {
    const isSameJob = activity !== null && activity.jobId === runtime.activity?.jobId;
    runtime.activity = activity;
    const isShown = runtime.get().kernelActivity !== null;
    if (isSameJob) {
      if (isShown && performance.now() - shownAt > REFRESH_AFTER_MS) show();
      return;
    }
    clearTimeout(timer);
    if (isShown) runtime.set({ kernelActivity: null });
    if (activity) timer = setTimeout(show, SHOW_AFTER_MS);
  };
}

/** Likewise for what the kernel does beside the evaluations, such as a measurement or an export. */
export function queryListener({ get, set }: Pick<DocumentRuntime, "get" | "set">): (query: KernelQuery | null) => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (query) => {
    clearTimeout(timer);
    if (get().kernelQuery) set({ kernelQuery: null });
    if (query) timer = setTimeout(() => set({ kernelQuery: query }), SHOW_AFTER_MS);
  };
}
