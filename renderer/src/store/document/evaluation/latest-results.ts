import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";

/** Each may hold the meshes of the whole model: with those of a day's edits the page would run out of memory. */
const MOST_RESULTS = 5;

/** Results by the very list of steps that they belong to. Only the latest few stay; undo has older ones computed again. */
export class LatestResults {
  readonly #results = new Map<readonly FeatureRecord[], EvaluationResult>();

  get(features: readonly FeatureRecord[]): EvaluationResult | undefined {
    const result = this.#results.get(features);
    if (result) this.set(features, result);
    return result;
  }

  set(features: readonly FeatureRecord[], result: EvaluationResult): void {
    this.#results.delete(features);
    this.#results.set(features, result);
    const [oldest] = this.#results.keys();
    if (oldest && this.#results.size > MOST_RESULTS) this.#results.delete(oldest);
  }
}
