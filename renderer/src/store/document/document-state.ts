import type { AssemblyDocument } from "#foundation/model/assembly/assembly-document.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import type { FollowingStep } from "#foundation/model/profiles/following/follow-regions.ts";
import type { Provenance } from "#foundation/model/provenance/provenance.ts";
import type { MeshTranslation, ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import type { WorldAxis } from "#foundation/model/references/axis-refs.ts";
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { SectionPlane } from "#foundation/viewing/section/section-plane.ts";
import type { KernelActivity, KernelClient, KernelQuery } from "#kernel/client/kernel-client.ts";
import type { KernelStatus } from "#kernel/library/kernel-status.ts";
import type { CheckRecord } from "#store/checks/check-record.ts";
import type { PickSession } from "#store/picking/pick-session.ts";
import type { ActiveTool, FeatureDraft } from "#store/tools/active-tool.ts";

import type { RenderMode } from "./display-modes.ts";
import type { CameraPreset, PanelVisibility, ViewState } from "./view-state.ts";

/** The four lists that one undo step remembers; they are never changed in place, so references suffice. */
export interface HistorySnapshot {
  readonly features: readonly FeatureRecord[];
  readonly parameters: readonly Parameter[];
  readonly checks: readonly CheckRecord[];
  readonly assemblyDocument: AssemblyDocument;
}

/** Where the undo stack stood; `squashHistory` folds what came since into one step. */
export interface HistoryMark {
  readonly depth: number;
  readonly top: HistorySnapshot | null;
  readonly generation: number;
}

/** Takes undo and redo over while it is set, as an open sketch does. */
export interface HistoryDelegate {
  undo(): void;
  redo(): void;
  canUndo(): boolean;
  canRedo(): boolean;
}

/** Why the document could not be evaluated. */
export interface EvaluationFailure {
  readonly code: "failed" | "kernelTimeout" | "cancelled";
  readonly message: string;
}

export interface DocumentFields extends HistorySnapshot {
  readonly projectName: string;
  readonly evaluation: EvaluationResult;
  readonly evaluationPending: boolean;
  /** Set while `evaluation` belongs to an earlier document, since that of the present one came to nothing. */
  readonly evaluationError: EvaluationFailure | null;
  /** A preview of the whole document that a module shows while no tool runs. */
  readonly documentPreview: EvaluationResult | null;
  readonly kernelStatus: KernelStatus["status"];
  readonly kernelMessage: string;
  readonly kernelProgress: number | null;
  readonly kernelLoadMs: number | null;
  /** Only jobs that take long. */
  readonly kernelActivity: KernelActivity | null;
  readonly kernelQuery: KernelQuery | null;
  /** Stays until the user dismisses it. */
  readonly kernelNotice: string | null;
  readonly history: {
    readonly canUndo: boolean;
    readonly canRedo: boolean;
    /** A change is still being made: to the user it is already there. */
    readonly isChanging?: boolean;
  };
  /** Raised by every load of a document. */
  readonly documentGeneration: number;
  readonly selection: readonly SelectionItem[];
  readonly hover: SelectionItem | null;
  readonly hiddenBodyIds: readonly string[];
  /** When set, only these bodies are shown. */
  readonly isolatedBodyIds: readonly string[] | null;
  readonly activeTool: ActiveTool | null;
  /** The tool is done, and ends as soon as its step has passed a last check. */
  readonly isToolFinishing: boolean;
  /** The steps from this one on are inactive; null when the bar stands at the end. */
  readonly rollbackBefore: string | null;
  readonly referenceMeshes: readonly ReferenceMesh[];
  readonly viewState: ViewState;
  /** Sketches and datums without an entry follow the 3D view's default. */
  readonly sketchVisibility: Readonly<Record<string, boolean>>;
  readonly panels: PanelVisibility;
  /** The newest first. */
  readonly recentCommandIds: readonly string[];
}

export interface LoadOptions {
  readonly projectName?: string;
  readonly referenceMeshes?: readonly ReferenceMesh[];
  readonly parameters?: readonly Parameter[];
  readonly checks?: readonly CheckRecord[];
  readonly assemblyDocument?: AssemblyDocument;
  /**
   * The rest of the project, such as names and folders: new steps get no id that is still mentioned there, or they would
   * inherit what belonged to a deleted step.
   */
  readonly mentions?: unknown;
}

export interface CommitOptions {
  readonly keepRollback?: boolean;
  /** The result of exactly this list, when the caller has it already. */
  readonly evaluation?: EvaluationResult;
  /** When it changes along with the steps. */
  readonly assemblyDocument?: AssemblyDocument | undefined;
  /** Its formulas have the new names of renamed sketches and dimensions already. */
  readonly followsRenames?: boolean;
  readonly selection?: readonly SelectionItem[];
}

/** A patch of a step's fields; a key without a value removes the field. */
export type FeaturePatch = Readonly<Record<string, unknown>>;

export interface DocumentActions {
  setProjectName(name: string): void;
  addFeature(feature: FeatureRecord, selection?: readonly SelectionItem[]): void;
  addImportedBody(file: { readonly data: string; readonly fileName: string }): void;
  setSuppressed(ids: string | readonly string[], suppressed: boolean): void;
  renameFeature(id: string, name: string): void;
  deleteFeature(ids: string | readonly string[]): void;
  /** Steps that follow the edited one get their patches in the same edit. */
  editFeatureParams(id: string, patch: FeaturePatch, following?: readonly FollowingStep[]): void;
  /** The three commits answer false when a tool, a sketch or another writer's lease stands in the way. */
  commitDocumentChange(features: readonly FeatureRecord[], options?: CommitOptions): boolean;
  commitChecks(checks: readonly CheckRecord[]): boolean;
  commitAssemblyDocument(patch: Partial<AssemblyDocument>): boolean;
  /** Without a step of undo: what undo and redo lead to is changed as well. */
  changeAssemblyForGood(change: (assemblyDocument: AssemblyDocument) => AssemblyDocument): void;
  /** Answers false when another writer's lease refused it: the document is then the old one. */
  loadDocument(features: readonly FeatureRecord[], options?: LoadOptions): boolean;
  undo(): void;
  redo(): void;
  markHistory(): HistoryMark;
  squashHistory(mark: HistoryMark): boolean;
  setHistoryDelegate(delegate: HistoryDelegate | null): void;
  syncHistory(): void;
  setRollback(featureId: string | null): void;
  allocateFeatureId(kind: string, reserved?: ReadonlySet<string>): string;

  select(item: SelectionItem, options?: { readonly additive?: boolean }): void;
  setSelection(items: readonly SelectionItem[]): void;
  toggle(item: SelectionItem): void;
  clearSelection(): void;
  setHover(item: SelectionItem | null): void;
  /** True while the selection is the one that the last commit set. */
  selectionFromCommit(): boolean;
  hideBodies(ids: readonly string[]): void;
  showBodies(ids: readonly string[]): void;
  showAllBodies(): void;
  setIsolatedBodyIds(ids: readonly string[] | null): void;
  setSketchVisible(featureId: string, visible: boolean): void;

  setDisplayMode(mode: RenderMode): void;
  setViewToggle<Key extends keyof ViewState>(key: Key, value: ViewState[Key]): void;
  setGridPlane(plane: PrincipalPlane): void;
  setXrayOpacity(value: number): void;
  setSectionPlane(plane: SectionPlane | null): void;
  setSectionEnabled(enabled: boolean): void;
  setSectionAxis(axis: WorldAxis): void;
  setSectionOffset(offset: number): void;
  setSectionFlipped(flipped: boolean): void;
  setMeasureEnabled(enabled: boolean): void;
  setGridVisible(visible: boolean): void;
  setSnapToGrid(snap: boolean): void;
  setGridStep(step: number): void;
  setGridAuto(auto: boolean): void;
  requestCamera(preset: CameraPreset): void;
  togglePanel(panel: keyof PanelVisibility): void;
  setPanelVisible(panel: keyof PanelVisibility, visible: boolean): void;
  /** Takes over what it recognises of a project file's view state. */
  applyViewState(viewState: Readonly<Record<string, unknown>>): void;
  pushRecentCommand(id: string): void;

  attachKernel(client: KernelClient): void;
  /** Resolves once no evaluation, preview or commit check is under way. */
  whenSettled(): Promise<void>;
  cancelKernelWork(): void;
  /** For a document whose evaluation came to nothing. */
  evaluateAgain(): void;
  dismissKernelNotice(): void;
  beginFeatureTool(draft: FeatureDraft): void;
  updateFeatureDraft(update: (draft: FeatureDraft, evaluation: EvaluationResult) => FeatureDraft): void;
  beginPickSession(commandId: string): void;
  updatePickSession(update: (session: PickSession) => PickSession): void;
  /** Goes on with a tool that a change of the document has ended. */
  resumeTool(tool: ActiveTool): void;
  beginNumericEditing(): void;
  endNumericEditing(): void;
  commit(): void;
  /** Ends the tool for something else; a step that is about to be committed is kept. */
  leaveTool(): void;
  /** Ends the tool without its step. */
  cancel(): void;

  /** Answers false, and tells the user why, when a project could not be opened again with the mesh in it. */
  importReferenceMesh(mesh: ReferenceMesh): boolean;
  removeReferenceMesh(id: string): void;
  renameReferenceMesh(id: string, name: string): void;
  setReferenceMeshHidden(id: string, hidden: boolean): void;
  moveReferenceMesh(id: string, transform: MeshTranslation): void;
  setReferenceMeshProvenance(id: string, provenance: Provenance | null): void;
}

export type DocumentState = DocumentFields & DocumentActions;
