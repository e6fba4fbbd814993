import type { AssemblyDocument } from "#foundation/model/assembly/assembly-document.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import type { BodySummary } from "../references/descriptions.ts";

/** A change of the steps that a method wants. */
export interface StagedWrite<Result extends object = object> {
  /** The whole list as it is to be. */
  readonly features: readonly FeatureRecord[];
  /** When it changes along with the steps. */
  readonly assemblyDocument?: AssemblyDocument;
  /** The steps that the method made or changed: an error of one of them refuses the change. */
  readonly touched: readonly string[];
  /** What the user has selected afterwards; absent leaves that alone. */
  readonly selection?: readonly SelectionItem[];
  /** The method's own part of the answer. */
  readonly result: Result;
}

/** Gets the steps that the change builds on, what they make, and the assembly that goes with them. */
export type StageWrite<Result extends object> = (
  features: readonly FeatureRecord[],
  evaluation: EvaluationResult,
  assemblyDocument: AssemblyDocument,
) => StagedWrite<Result> | Promise<StagedWrite<Result>>;

/** What an evaluation tells a client; errors and warnings by step id. */
export interface EvaluationSummary {
  readonly errors: Readonly<Record<string, string>>;
  readonly warnings: Readonly<Record<string, string>>;
  readonly bodies: readonly BodySummary[];
}

export type WriteOutcome = EvaluationSummary &
  (
    | { readonly committed: true; readonly revision: number }
    /** It waits in the open transaction. */
    | { readonly committed: false; readonly transactionId: string }
  );
