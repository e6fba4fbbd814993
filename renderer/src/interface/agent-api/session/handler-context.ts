import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { KernelCapabilities } from "#kernel/library/kernel-status.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import type { DocumentStore } from "#store/document/document-store.ts";

import type { LeaseStatus } from "./lease-status.ts";
import type { ApiCapability, ApiSessionHost } from "./session-host.ts";
import type { StageWrite, WriteOutcome } from "./staged-write.ts";

/** As the client sent them; they have passed the schema of the method. */
export type ApiParams = Readonly<Record<string, unknown>>;

/** One handler may serve several methods, so it also gets the name. */
export type ApiHandler = (context: ApiHandlerContext, params: ApiParams, method: string) => unknown;

/**
 * A method's way to the document, through the session that calls it. Methods fail with an `ApiError`; a failed one has
 * changed nothing. What only computes is imported from where it stands, such as `findFeature`.
 */
export interface ApiHandlerContext {
  /** For reading, and for changes of anything but the steps; those begin with `ensureWritable`. */
  readonly store: DocumentStore;
  readonly kernel: KernelClient;
  readonly host: ApiSessionHost;
  readonly state: () => DocumentState;
  /** Raised by every change of the document, whoever made it. */
  readonly revision: () => number;
  /** What the client works on: the user's selection, or the assistant's own. */
  readonly selection: () => readonly SelectionItem[];
  readonly lease: {
    readonly status: () => LeaseStatus;
    readonly acquire: (label?: string) => LeaseStatus;
    readonly release: () => LeaseStatus;
  };

  /** Fails while the user is in the middle of a tool or a sketch. */
  readonly ensureWritable: () => void;
  readonly transactionOpen: () => boolean;
  /** For methods that change more than the steps: such a change can't wait in a transaction. */
  readonly ensureNoTx: (method: string, hint?: string) => void;
  /** `what` begins the message, such as "Writing a file". */
  readonly requireCapability: (capability: ApiCapability, what: string) => void;

  readonly kernelReady: () => Promise<void>;
  /** Null until the kernel has told. */
  readonly capabilities: () => KernelCapabilities | null;
  /** What the steps would make. Touched ones must leave valid solids, or they count as failed. */
  readonly evaluate: (features: readonly FeatureRecord[], touched?: readonly string[]) => Promise<EvaluationResult>;

  // These three follow the parameter `scope`: the open transaction's steps, or the document's.
  readonly readFeatures: (params: ApiParams) => readonly FeatureRecord[];
  /** Only those before the user's rollback bar: what the kernel is asked about. */
  readonly activeFeatures: (params: ApiParams) => readonly FeatureRecord[];
  readonly readEvaluation: (params: ApiParams) => Promise<EvaluationResult>;
  readonly committedEvaluation: () => Promise<EvaluationResult>;

  /**
   * The only way to change the steps: checked by the kernel, then committed as one step of undo, or staged in the open
   * transaction.
   */
  readonly write: <Result extends object>(method: string, stage: StageWrite<Result>) => Promise<Result & WriteOutcome>;
  /** An id for a new step: no step of the document or of the transaction has it. */
  readonly allocateFeatureId: (prefix: string) => string;
}
