import type { CheckParams } from "#store/checks/check-kinds.ts";
import type { CheckRunResult } from "#store/checks/run-checks.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { createStore } from "#store/observable.ts";

/** All that a result depends on; the document replaces each of these whenever it changes. */
const JUDGED = ["evaluation", "assemblyDocument", "checks", "parameters", "referenceMeshes"] as const;
export type JudgedModel = Pick<DocumentState, (typeof JUDGED)[number]>;

export const isSameModel = (a: JudgedModel | null, b: JudgedModel): boolean =>
  a !== null && JUDGED.every((key) => a[key] === b[key]);

/** The `editingId` while a check is added. */
export const NEW_CHECK = "new";

export interface CheckResultsState {
  /** The latest of each check, by its id. */
  readonly results: ReadonlyMap<string, CheckRunResult>;
  /** The model that every one of the results belongs to, if there is one. */
  readonly evaluatedFor: JudgedModel | null;
  readonly running: boolean;
  readonly progress: { readonly done: number; readonly total: number } | null;
  /** Whose locations are shown. */
  readonly focusedId: string | null;
  readonly editingId: string | null;
  /** The kind that was picked for a new check. */
  readonly draft: { readonly kind: string; readonly params: CheckParams } | null;
}

/** Before any check has run. */
export const NO_RESULTS: CheckResultsState = {
  results: new Map(),
  evaluatedFor: null,
  running: false,
  progress: null,
  focusedId: null,
  editingId: null,
  draft: null,
};

export const checkResultsStore = createStore<CheckResultsState>(() => NO_RESULTS);

export const editCheck = (editingId: string | null): void => checkResultsStore.setState({ editingId, draft: null });

/** Also after a rebuild that came to nothing: the evaluation is then that of an earlier document. */
export const checksMustWait = (state: DocumentState): boolean =>
  state.activeTool !== null ||
  state.evaluationPending ||
  state.documentPreview !== null ||
  state.evaluationError !== null;

export const checksStale = (
  state = documentStore.getState(),
  { evaluatedFor } = checkResultsStore.getState(),
): boolean => state.checks.length > 0 && (checksMustWait(state) || !isSameModel(evaluatedFor, state));
