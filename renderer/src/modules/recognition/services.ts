import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";

/** What recognition asks of its surroundings: of the window, or of an agent's session. */
export interface RecognitionServices {
  readonly evaluate: (features: readonly FeatureRecord[]) => Promise<EvaluationResult>;
  readonly brepIndex: KernelClient["brepIndex"];
  readonly compare: KernelClient["compareBodies"];
  /** Neither in the document nor among those taken. */
  readonly newId: (kind: string, taken: ReadonlySet<string>) => string;
  /** Answers true when the job is to stop. */
  readonly progress?: (text: string) => boolean;
}

export interface RecognitionOptions {
  /** Ids of recognised features; null for all. */
  readonly include: ReadonlySet<string> | null;
  /** One step for each pattern of equal features. */
  readonly patterns: boolean;
  /** Holes of a tap drill's size get a cosmetic thread. */
  readonly threads: boolean;
}
