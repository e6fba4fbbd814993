import { documentStore } from "#store/document/document-store.ts";
import { createStore } from "#store/observable.ts";

import type { MissingReference } from "./missing-references.ts";

export interface RepairSession {
  readonly featureId: string;
  readonly featureName: string;
  /** What the next pick replaces. */
  readonly missing: MissingReference;
  /** How many were missing at the start. */
  readonly total: number;
  /** Why the last pick was refused. */
  readonly problem: string | null;
}

interface ReferenceRepair {
  readonly session: RepairSession | null;
  readonly start: (session: Omit<RepairSession, "problem">) => void;
  readonly setProblem: (problem: string) => void;
  readonly end: () => void;
}

/** While a session is open, clicks in the view pick replacements, and the window behaves as if a tool ran. */
export const referenceRepairStore = createStore<ReferenceRepair>((set, get) => ({
  session: null,
  start: (session) => set({ session: { ...session, problem: null } }),
  setProblem(problem) {
    const { session } = get();
    if (session) set({ session: { ...session, problem } });
  },
  end: () => set({ session: null }),
}));

documentStore.subscribe(({ features, documentGeneration }, before) => {
  const { session, end } = referenceRepairStore.getState();
  if (!session) return;
  const isStepGone = features !== before.features && !features.some(({ id }) => id === session.featureId);
  if (isStepGone || documentGeneration !== before.documentGeneration) end();
});
