import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { CrashedStep } from "#kernel/library/kernel-errors.ts";
import { isStoppedStep } from "#kernel/library/step-watch.ts";

import type { CheckpointCache } from "./checkpoint-cache.ts";

interface Failure {
  /** Names the model that the step was to make. */
  readonly hash: string;
  readonly message: string;
}

/**
 * Steps that fail without being tried, by the hashes of the models that they were to make. A crash comes back each time.
 * A step that ran out of time may have had bad luck with a busy machine: it is tried again once something about it has
 * changed, if only for a while, or when the same change is tried once more.
 */
export class StoppedSteps {
  readonly #messages = new Map<string, string>();
  /** Of all that the window has told; it goes on telling them. */
  readonly #told = new Set<string>();
  /** What ran out of time in the latest evaluation, by step. */
  #late: ReadonlyMap<string, Failure> = new Map();
  #latestModel: string | undefined;

  add({ hash, message }: CrashedStep): void {
    if (this.#told.has(hash)) return;
    this.#told.add(hash);
    this.#messages.set(hash, message);
  }

  get(hash: string): string | undefined {
    return this.#messages.get(hash);
  }

  /** Before an evaluation. */
  forgetOutdated(
    features: readonly FeatureRecord[],
    hashes: readonly string[],
    { isTrial, cache }: { readonly isTrial: boolean; readonly cache: CheckpointCache },
  ): void {
    const isOnceMore = isTrial && hashes.at(-1) === this.#latestModel;
    for (const [id, { hash, message }] of this.#late) {
      if (!isOnceMore && hashes[features.findIndex((feature) => feature.id === id)] === hash) continue;
      this.#messages.delete(hash);
      cache.drop(({ errors }) => errors.get(id) === message);
    }
  }

  /** After an evaluation. */
  note(features: readonly FeatureRecord[], hashes: readonly string[], errors: ReadonlyMap<string, string>): void {
    this.#latestModel = hashes.at(-1);
    this.#late = new Map(
      features.flatMap(({ id }, index) => {
        const [hash, message] = [hashes[index], errors.get(id)];
        return hash !== undefined && message !== undefined && isStoppedStep(message) ? [[id, { hash, message }]] : [];
      }),
    );
  }
}
