import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import type { RecognizedFeature } from "../finders/recognized-feature.ts";
import { stepHeaders } from "../new-steps.ts";
import type { RecognitionServices } from "../services.ts";

/** Why there is no rebuild. It ends the planning, but is no failure of the job. */
export class Refusal extends Error {}

/** The steps of a rebuild, evaluated as they come so that the next can refer to what they made. */
export class GrowingHistory {
  readonly steps: FeatureRecord[] = [];
  readonly stepsByFeature: Record<string, string[]> = {};
  readonly header: ReturnType<typeof stepHeaders>;
  readonly #prefix: readonly FeatureRecord[];
  readonly #services: RecognitionServices;
  #last: EvaluationResult | undefined;

  constructor(features: readonly FeatureRecord[], prefix: readonly FeatureRecord[], services: RecognitionServices) {
    this.header = stepHeaders(features, services);
    this.#prefix = prefix;
    this.#services = services;
  }

  /** What comes before the new steps, and these. */
  get features(): readonly FeatureRecord[] {
    return [...this.#prefix, ...this.steps];
  }

  async add(owners: readonly RecognizedFeature[], ...steps: readonly FeatureRecord[]): Promise<EvaluationResult> {
    this.steps.push(...steps);
    for (const { id } of owners) (this.stepsByFeature[id] ??= []).push(...steps.map((step) => step.id));
    if (this.#services.progress?.(`Rebuilding: ${steps.at(-1)?.name}`)) throw new Refusal("Cancelled");
    const result = await this.#services.evaluate(this.features);
    const failed = steps.find(({ id }) => id in result.errors);
    if (failed) throw new Refusal(`"${failed.name}" failed: ${result.errors[failed.id]}`);
    this.#last = result;
    return result;
  }

  body(bodyId: string): ResultBody {
    const body = this.#last && findBody(this.#last, bodyId);
    if (body) return body;
    throw new Refusal(`The rebuilt body is missing (${Object.values(this.#last?.errors ?? {})[0] ?? "no result"})`);
  }
}

/** Names a step that makes several equal features. */
export const groupName = (label: string, count: number): string => (count > 1 ? `${label} ×${count}` : label);
