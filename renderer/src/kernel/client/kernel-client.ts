import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { KernelProgress, KernelStatus } from "#kernel/library/kernel-status.ts";
import type { BrepBodyIndex } from "#kernel/protocol/brep-index.ts";
import type {
  ExportedMesh,
  IgesExportOptions,
  MeshExportOptions,
  StepExportOptions,
} from "#kernel/protocol/export-options.ts";
import type {
  ClearanceRequest,
  ClearanceResult,
  ComparisonRequest,
  ComparisonResult,
  DistanceResult,
  DistanceTarget,
} from "#kernel/protocol/measuring.ts";
import type { EvaluationQuality } from "#kernel/protocol/messages.ts";

/** In order of precedence: the document itself, previews of tools and checks before a commit, then the rest. */
export const KERNEL_CHANNELS = ["document", "preview", "background"] as const;
export type KernelChannel = (typeof KERNEL_CHANNELS)[number];

export interface EvaluationRequest {
  readonly channel: KernelChannel;
  /** Chosen by the caller to recognise the answer. */
  readonly revision: number;
  /** The whole list to evaluate, in order. */
  readonly features: readonly FeatureRecord[];
  /** Absent means "final". */
  readonly quality?: EvaluationQuality;
  /** Steps whose bodies must be valid solids, or the step counts as failed. */
  readonly commitCheck?: readonly string[];
}

export type EvaluationOutcome =
  | { readonly kind: "done"; readonly revision: number; readonly result: EvaluationResult }
  | { readonly kind: "failed"; readonly revision: number; readonly message: string; readonly code?: "kernelTimeout" }
  | { readonly kind: "cancelled"; readonly revision: number }
  | { readonly kind: "superseded"; readonly revision: number };

export interface EvaluationHandle {
  readonly id: number;
  readonly revision: number;
  /** Never rejects. */
  readonly outcome: Promise<EvaluationOutcome>;
}

/** The running job; null while nothing runs. */
export interface KernelActivity {
  readonly jobId: number;
  readonly channel: KernelChannel;
  readonly revision: number;
  /** Milliseconds of a monotonic clock. */
  readonly startedAt: number;
  readonly progress: KernelProgress | null;
}

/** What the kernel is at when it isn't evaluating: a file that it writes, or something that it measures. */
export interface KernelQuery {
  /** Such as "the distance query". */
  readonly what: string;
  readonly cancel: () => void;
}

export type Unsubscribe = () => void;

/**
 * The window's way to the kernel: one evaluation runs at a time, and on each channel only the newest request waits.
 */
export interface KernelClient {
  readonly status: KernelStatus;
  /** Calls the listener at once, and again on every change. */
  onStatus(listener: (status: KernelStatus) => void): Unsubscribe;
  onActivity(listener: (activity: KernelActivity | null) => void): Unsubscribe;
  onQuery(listener: (query: KernelQuery | null) => void): Unsubscribe;
  evaluate(request: EvaluationRequest): EvaluationHandle;
  /** `hard` stops a running computation by restarting the kernel; otherwise its result is dropped when it comes. */
  cancel(jobId: number, options?: { readonly hard?: boolean }): void;
  /** Only when the kernel has nothing else to do. */
  evaluateInBackground(request: EvaluationRequest): void;
  /** Another project is opened: all that was asked so far is cancelled, except what goes into a file. */
  leaveProject(): void;
  /** Rejects when the kernel can't be started. */
  whenReady(): Promise<void>;

  // These run beside the evaluations, in the order in which they are asked; each rebuilds the list of steps first.
  // When the signal aborts, they reject at once, and the kernel is soon free for others.
  /** The bytes of the file; all bodies when none are named. */
  exportStep(
    features: readonly FeatureRecord[],
    bodyIds?: readonly string[],
    options?: StepExportOptions,
    signal?: AbortSignal,
  ): Promise<Uint8Array>;
  exportIges(
    features: readonly FeatureRecord[],
    bodyIds?: readonly string[],
    options?: IgesExportOptions,
    signal?: AbortSignal,
  ): Promise<Uint8Array>;
  exportMesh(
    features: readonly FeatureRecord[],
    options: MeshExportOptions,
    signal?: AbortSignal,
  ): Promise<readonly ExportedMesh[]>;
  measureDistance(features: readonly FeatureRecord[], a: DistanceTarget, b: DistanceTarget): Promise<DistanceResult>;
  measureClearance(features: readonly FeatureRecord[], request: ClearanceRequest): Promise<ClearanceResult>;
  brepIndex(
    features: readonly FeatureRecord[],
    bodyIds: readonly string[],
    signal?: AbortSignal,
  ): Promise<readonly BrepBodyIndex[]>;
  compareBodies(
    features: readonly FeatureRecord[],
    request: ComparisonRequest,
    signal?: AbortSignal,
  ): Promise<ComparisonResult>;
  /** A question that a module brought along; `what` names it in messages. */
  query(name: string, params: unknown, what: string): Promise<unknown>;

  dispose(): void;
}
