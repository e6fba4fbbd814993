import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import type { KernelRequest } from "./messages.ts";

/** A list of steps on its way to the worker: what the worker holds already goes by number. */
export interface SentFeatures {
  readonly steps: readonly (number | { readonly number: number; readonly record: FeatureRecord })[];
  /** Numbers that will not be used again. */
  readonly forget: readonly number[];
}

export type SentRequest = KernelRequest<SentFeatures>;

/** Long enough for the lists of the document, of previews and of queries to alternate. */
const MESSAGES_REMEMBERED = 50;

/**
 * Leaves out the steps that the worker knows, so that a change costs a message the size of the change; an imported part
 * can weigh 20 MB. Belongs to one worker: a new worker knows nothing.
 */
export class FeatureSender {
  readonly #numbers = new WeakMap<FeatureRecord, number>();
  readonly #lastUse = new Map<number, number>();
  #messages = 0;
  #nextNumber = 1;

  encode(request: KernelRequest): SentRequest {
    return "features" in request ? { ...request, features: this.#send(request.features) } : request;
  }

  #send(features: readonly FeatureRecord[]): SentFeatures {
    this.#messages += 1;
    const steps = features.map((record) => {
      const known = this.#numbers.get(record);
      const number = known !== undefined && this.#lastUse.has(known) ? known : this.#nextNumber++;
      this.#lastUse.set(number, this.#messages);
      if (number === known) return number;
      this.#numbers.set(record, number);
      return { number, record };
    });
    const forget = [...this.#lastUse].filter(([, use]) => use <= this.#messages - MESSAGES_REMEMBERED).map(([n]) => n);
    for (const number of forget) this.#lastUse.delete(number);
    return { steps, forget };
  }
}

/** The worker's side: the same step is the same record in every request, which is what its caches go by. */
export class FeatureReceiver {
  readonly #records = new Map<number, FeatureRecord>();

  decode(request: SentRequest): KernelRequest {
    return "features" in request ? { ...request, features: this.#receive(request.features) } : request;
  }

  #receive({ steps, forget }: SentFeatures): readonly FeatureRecord[] {
    const features = steps.map((step) => {
      if (typeof step !== "number") this.#records.set(step.number, step.record);
      const record = this.#records.get(typeof step === "number" ? step : step.number);
      if (!record) throw new Error("The window named a step that this worker never got");
      return record;
    });
    for (const number of forget) this.#records.delete(number);
    return features;
  }
}
