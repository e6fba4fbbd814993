/*
 * Builds the store that holds one document together with its selection, tools, view and kernel
 * state, and creates the one this window uses. The action groups share a single runtime, which
 * reads and patches the store's record and also holds what is not in the record, such as the
 * attached kernel and its current job. Changes reach the kernel through the evaluation functions,
 * and results come back as patches to the same record. Modules can add fields and actions later
 * through a slice, which works on that same record.
 */
import { EMPTY_ASSEMBLY_DOCUMENT } from "#foundation/model/assembly/assembly-document.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { createStore, type Store } from "#store/observable.ts";
import { setSolverParameterSource } from "#store/sketch-solver.ts";

import { commitActions } from "./actions/commit-actions.ts";
import { editActions } from "./actions/edit-actions.ts";
import { historyActions } from "./actions/history-actions.ts";
import { meshActions } from "./actions/mesh-actions.ts";
import { selectionActions } from "./actions/selection-actions.ts";
import { toolActions } from "./actions/tool-actions.ts";
import { viewActions } from "./actions/view-actions.ts";
import { DEFAULT_DOCUMENT } from "./default-document.ts";
import { createRuntime } from "./document-runtime.ts";
import type { DocumentFields, DocumentState } from "./document-state.ts";
import { attachKernel } from "./evaluation/attach-kernel.ts";
import { cancelKernelWork } from "./evaluation/cancel-kernel-work.ts";
import { evaluateDocument } from "./evaluation/document-evaluation.ts";
import { whenSettled } from "./evaluation/settled.ts";
import { highestFeatureNumber } from "./feature-ids.ts";
import { parameterValues } from "./parameter-values.ts";
import { createSliceContext, type StoreSlice } from "./store-slice.ts";
import { CLOSED_PANELS, DEFAULT_VIEW_STATE } from "./view-state.ts";

export interface DocumentStore extends Store<DocumentState> {
  /** Adds a module's fields and actions to the record, once for each module. */
  readonly installStoreSlice: (moduleId: string, slice: StoreSlice) => void;
}

/**
 * The default document has not been evaluated yet, so evaluationPending starts as true; with
 * false, the empty evaluation would pass for its result until a kernel is attached.
 */
const INITIAL_FIELDS: DocumentFields = {
  projectName: "Bracket",
  features: DEFAULT_DOCUMENT,
  evaluation: EMPTY_EVALUATION,
  evaluationPending: true,
  evaluationError: null,
  documentPreview: null,
  kernelStatus: "loading",
  kernelMessage: "Loading CAD kernel…",
  kernelProgress: null,
  kernelLoadMs: null,
  kernelActivity: null,
  kernelQuery: null,
  kernelNotice: null,
  history: { canUndo: false, canRedo: false },
  documentGeneration: 0,
  checks: [],
  assemblyDocument: EMPTY_ASSEMBLY_DOCUMENT,
  selection: [],
  hover: null,
  hiddenBodyIds: [],
  isolatedBodyIds: null,
  activeTool: null,
  isToolFinishing: false,
  rollbackBefore: null,
  referenceMeshes: [],
  parameters: [],
  viewState: DEFAULT_VIEW_STATE,
  sketchVisibility: {},
  panels: CLOSED_PANELS,
  recentCommandIds: [],
};

export function createDocumentStore(): DocumentStore {
  const runtime = createRuntime(
    {
      // These arrows look up `store` only when they are called, because the store is declared
      // below and needs the runtime first. Reading the state before createStore has returned would
      // throw.
      get: () => store.getState(),
      set: (patch) => store.setState(patch),
      subscribe: (listener) => store.subscribe(listener),
    },
    highestFeatureNumber(DEFAULT_DOCUMENT),
  );
  // Later spreads win: an action with the same key as an initial field, or as an action of an
  // earlier group, would replace it.
  const store: Store<DocumentState> = createStore(() => ({
    ...INITIAL_FIELDS,
    ...editActions(runtime),
    ...commitActions(runtime),
    ...historyActions(runtime),
    ...selectionActions(runtime),
    ...viewActions(runtime),
    ...toolActions(runtime),
    ...meshActions(runtime),
    attachKernel: (client) => attachKernel(runtime, client),
    whenSettled: () => whenSettled(runtime),
    cancelKernelWork: () => cancelKernelWork(runtime),
    // After a cancelled or failed computation the document would otherwise stay as it is until it
    // changes. evaluateDocument clears the error and asks the kernel again, or applies a
    // remembered result at once.
    evaluateAgain() {
      runtime.set({ kernelNotice: null });
      evaluateDocument(runtime);
    },
    dismissKernelNotice: () => runtime.set({ kernelNotice: null }),
  }));

  const sliceContext = createSliceContext(runtime);
  const installed = new Set<string>();
  return {
    ...store,
    installStoreSlice(moduleId, slice) {
      if (installed.has(moduleId)) return;
      // Noted before the slice is installed, so an install that throws is not run again on a
      // second call.
      installed.add(moduleId);
      store.setState(slice.install(store.setState, store.getState, sliceContext));
    },
  };
}

/** The document of this window. */
export const documentStore = createDocumentStore();
// Handing over a function rather than the values has each call read the parameters of that moment.
// Other stores made by createDocumentStore are not connected to the solver here.
setSolverParameterSource(() => parameterValues(documentStore.getState().parameters));
