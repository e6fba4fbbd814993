import type { AssemblyDocument } from "#foundation/model/assembly/assembly-document.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { DocumentStore } from "#store/document/document-store.ts";

import type { DocumentBase } from "./document-base.ts";
import type { ApiSessionHost } from "./session-host.ts";
import type { SessionLease } from "./session-lease.ts";

/** Changes that wait until they are committed together. */
export interface ApiTransaction {
  readonly id: string;
  readonly label: string;
  /** The document when it began. */
  readonly base: DocumentBase;
  readonly baseRevision: number;
  readonly staged: readonly FeatureRecord[];
  /** Absent while no staged change concerns it. */
  readonly stagedAssembly?: AssemblyDocument | undefined;
  /** What the staged steps make; null until somebody asks. */
  readonly evaluation: EvaluationResult | null;
  /** The methods that staged something. */
  readonly commands: readonly string[];
  /** The steps that they made or changed. */
  readonly touched: ReadonlySet<string>;
}

/** What the parts of one session share. */
export interface SessionRuntime {
  readonly store: DocumentStore;
  readonly kernel: KernelClient;
  readonly host: ApiSessionHost;
  readonly lease: SessionLease;
  /** Counts the changes of the document since the session began. */
  revision: number;
  transaction: ApiTransaction | null;
  transactionCount: number;
  /** By the user, since the running request began. */
  isStopped: boolean;
  /** What the assistant works on, which leaves the user's selection to the user. */
  ownSelection: readonly SelectionItem[];
}
