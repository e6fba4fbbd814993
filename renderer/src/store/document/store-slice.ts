import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";

import { commitFeatures, type FeatureCommit } from "./commit-features.ts";
import type { DocumentRuntime } from "./document-runtime.ts";
import type { DocumentFields, DocumentState } from "./document-state.ts";
import { makeRoomForTool } from "./evaluation/commit-check.ts";
import { rememberEvaluation } from "./evaluation/document-evaluation.ts";
import type { DetachedEvaluation } from "./evaluation/evaluate-in-turn.ts";
import { updatePreviewTool, type PreviewTool } from "./evaluation/tool-preview.ts";
import {
  evaluateCheck,
  evaluateDetached,
  type DetachedOptions,
  type TrialResult,
} from "./evaluation/trial-evaluation.ts";
import { whenNoToolRuns } from "./tool-running.ts";
import { untilUndone, type ChangeInProgress } from "./until-undone.ts";

/** What a module's fields and actions may do beyond the store's own actions. */
export interface StoreSliceContext {
  readonly getState: () => DocumentState;
  readonly hasKernel: () => boolean;
  readonly kernel: () => KernelClient | null;
  /** One step of undo. */
  readonly commitDocument: (
    change: { readonly features: readonly FeatureRecord[] } & Pick<
      FeatureCommit,
      "selection" | "parameters" | "dependents"
    >,
  ) => void;
  /** Lets undo take back a change that is still being made; the answer is null then. Redo begins it `again`. */
  readonly untilUndone: <Result>(
    work: (change: ChangeInProgress<Result>) => Promise<Result | null>,
    again: () => void,
  ) => Promise<Result | null>;
  /** Resolves once neither a tool nor a sketch is open. */
  readonly whenNoToolRuns: () => Promise<void>;
  /** Spares the kernel the evaluation of exactly this list. */
  readonly seedEvaluation: (features: readonly FeatureRecord[], result: EvaluationResult) => void;
  readonly evaluateCheck: (features: readonly FeatureRecord[]) => Promise<TrialResult>;
  readonly evaluateDetached: (
    features: readonly FeatureRecord[],
    options?: DetachedOptions,
  ) => DetachedEvaluation | null;
  /** Shows another result than the document's for as long as no tool runs. */
  readonly setDocumentPreview: (result: EvaluationResult | null) => void;
  /** A tool begins with `endPreview`, then shows its first state. */
  readonly tools: {
    readonly endPreview: () => void;
    readonly updatePreviewTool: (tool: PreviewTool) => void;
  };
}

export const createSliceContext = (runtime: DocumentRuntime): StoreSliceContext => ({
  getState: runtime.get,
  hasKernel: () => runtime.kernel !== null,
  kernel: () => runtime.kernel,
  commitDocument: ({ features, selection, parameters, dependents }) =>
    commitFeatures(runtime, features, { selection, parameters, dependents }),
  untilUndone: (work, again) => untilUndone(runtime, work, again),
  whenNoToolRuns: () => whenNoToolRuns(runtime),
  seedEvaluation: (features, result) => {
    rememberEvaluation(runtime, features, result);
  },
  evaluateCheck: (features) => evaluateCheck(runtime, features),
  evaluateDetached: (features, options) => evaluateDetached(runtime, features, options),
  setDocumentPreview(documentPreview) {
    if (documentPreview !== runtime.get().documentPreview) runtime.set({ documentPreview });
  },
  tools: {
    endPreview: () => makeRoomForTool(runtime),
    updatePreviewTool: (tool) => updatePreviewTool(runtime, tool),
  },
});

/** A module's own fields and actions in the document's record. */
export interface StoreSlice {
  /** Gives the fields to begin with; called once for a store. */
  install(set: (patch: object) => void, get: () => DocumentState, context: StoreSliceContext): object;
}

export interface OwnStoreSlice<Own extends object> extends StoreSlice {
  /** The record as the module knows it, with its own fields. */
  of(state: DocumentState): DocumentState & Own;
}

/** Only who has the slice sees its fields, so no layer can come to rely on those of a module above it. */
export function defineStoreSlice<Own extends object>(
  create: (
    set: (patch: Partial<DocumentFields> & Partial<Own>) => void,
    get: () => DocumentState & Own,
    context: StoreSliceContext,
  ) => Own,
): OwnStoreSlice<Own> {
  let field: string | undefined;
  const isInstalled = (state: DocumentState): state is DocumentState & Own => field !== undefined && field in state;
  const of = (state: DocumentState): DocumentState & Own => {
    if (isInstalled(state)) return state;
    throw new Error("The module of these fields is not installed");
  };
  return {
    of,
    install(set, get, context) {
      const own = create(set, () => of(get()), context);
      [field] = Object.keys(own);
      return own;
    },
  };
}
