import type { DocumentRuntime } from "./document-runtime.ts";

/** A running tool or an open sketch would lose its footing when the document changed. */
export const isToolRunning = ({ get, historyDelegate }: DocumentRuntime): boolean =>
  get().activeTool !== null || historyDelegate !== null;

export const whenNoToolRuns = (runtime: DocumentRuntime): Promise<void> =>
  new Promise((resolve) => {
    if (!isToolRunning(runtime)) return resolve();
    const stop = runtime.subscribe(() => {
      if (isToolRunning(runtime)) return;
      stop();
      resolve();
    });
  });
