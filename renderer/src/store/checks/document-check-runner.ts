import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";

import type { CheckOutcome } from "./check-outcome.ts";

export interface CheckVerdict {
  readonly checkId: string;
  readonly name: string;
  readonly status: CheckOutcome["status"];
  /** Unless it passed. */
  readonly message?: string;
  readonly measured?: number;
  readonly unit?: string;
}

/** A state of the model that need not be the document's. */
export interface CheckedModel {
  readonly features: readonly FeatureRecord[];
  readonly parameters: readonly Parameter[];
  readonly evaluation: EvaluationResult;
}

/** Lets other modules hold a model of their own against the document's checks. */
export interface DocumentCheckRunner {
  readonly module: string;
  /** Once aborted, it leaves out the checks that it has not reached. */
  run(
    input: CheckedModel & { readonly kernel: KernelClient | null; readonly signal: { readonly aborted: boolean } },
  ): Promise<readonly CheckVerdict[]>;
}

let kept: DocumentCheckRunner | null = null;

export function registerDocumentCheckRunner(runner: DocumentCheckRunner): void {
  if (kept && kept.module !== runner.module) {
    throw new Error(`A document check runner is already registered (${kept.module}, ${runner.module})`);
  }
  kept = runner;
}

export const documentCheckRunner = (): DocumentCheckRunner | null => kept;
