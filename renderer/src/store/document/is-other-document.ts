import type { HistorySnapshot } from "./document-state.ts";

/** Whether the document itself changed: selections, views and evaluations come and go without that. */
export const isOtherDocument = (state: HistorySnapshot, former: HistorySnapshot): boolean =>
  state.features !== former.features ||
  state.parameters !== former.parameters ||
  state.checks !== former.checks ||
  state.assemblyDocument !== former.assemblyDocument;
