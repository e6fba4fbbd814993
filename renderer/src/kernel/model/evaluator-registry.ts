import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import type { EvaluationState } from "./evaluation-state.ts";
import type { KernelContext } from "./kernel-context.ts";

/** A method's type, so that evaluators of one kind of step fit: they get only steps of their own kind. */
type Evaluator<State, Context> = {
  evaluate(step: FeatureRecord, state: State, context: Context): void | Promise<void>;
}["evaluate"];

/** The kernel's side of a feature module. */
export interface KernelModule<State = EvaluationState, Context = KernelContext> {
  readonly id: string;
  /** By kind of step; an empty entry counts as absent. */
  readonly featureEvaluators: Readonly<Record<string, Evaluator<State, Context> | undefined>>;
}

export class EvaluatorRegistry<State, Context extends { readonly fail: (message: string) => never }> {
  readonly #entries = new Map<string, { module: string; evaluate: Evaluator<State, Context> }>();

  register(module: KernelModule<State, Context>): void {
    for (const [kind, evaluate] of Object.entries(module.featureEvaluators)) {
      if (!evaluate) continue;
      const known = this.#entries.get(kind);
      if (known && known.evaluate !== evaluate) {
        throw new Error(`Feature kind "${kind}" has two evaluators (${known.module}, ${module.id})`);
      }
      this.#entries.set(kind, { module: module.id, evaluate });
    }
  }

  /** A step of an unknown kind fails alone, like any other failing step. */
  evaluate(step: FeatureRecord, state: State, context: Context): void | Promise<void> {
    const entry = this.#entries.get(step.kind);
    return entry ? entry.evaluate(step, state, context) : context.fail(`Unknown feature kind "${step.kind}"`);
  }
}

/** The one of this thread, filled at its start. */
const registry = new EvaluatorRegistry<EvaluationState, KernelContext>();

export function registerKernelModule(module: KernelModule): KernelModule {
  registry.register(module);
  return module;
}

export const evaluateByKind = (
  step: FeatureRecord,
  state: EvaluationState,
  context: KernelContext,
): void | Promise<void> => registry.evaluate(step, state, context);
