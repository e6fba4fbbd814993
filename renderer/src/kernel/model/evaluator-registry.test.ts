/*
 * Checks how steps are handed out by their kind and how clashing registrations are met, with a
 * list of names standing in for the model's state.
 */
import { describe, expect, it } from "vitest";

import { EvaluatorRegistry } from "./evaluator-registry.ts";

/**
 * Throws as the context's fail must, so that an unknown kind shows up as an exception.
 */
const context = {
  fail(message: string): never {
    throw new Error(message);
  },
};
const step = (kind: string) => ({ id: "s1", name: "Step", kind, suppressed: false });
const revolve = (_step: unknown, done: string[]): void => void done.push("revolve");
const sweep = async (_step: unknown, done: string[]): Promise<void> => {
  await Promise.resolve();
  done.push("sweep");
};

describe("the evaluators of the modules", () => {
  it("hands a step to the evaluator of its kind and fails a step of any other", async () => {
    const registry = new EvaluatorRegistry<string[], typeof context>();
    registry.register({ id: "modeling", featureEvaluators: { revolve, sweep, decal: undefined } });

    const done: string[] = [];
    // This evaluator is synchronous, so its entry is in the list before the next step starts,
    // without waiting.
    void registry.evaluate(step("revolve"), done, context);
    await registry.evaluate(step("sweep"), done, context);
    expect(done).toEqual(["revolve", "sweep"]);
    // An empty entry is never registered, and "constructor" must not be found as a property that
    // every object inherits.
    for (const kind of ["widget", "decal", "constructor"]) {
      // The failure is thrown at the call itself, not through a rejected promise.
      expect(() => registry.evaluate(step(kind), done, context)).toThrow(`Unknown feature kind "${kind}"`);
    }
  });

  it("refuses a second evaluator for a kind, but not the same one again", () => {
    const registry = new EvaluatorRegistry<string[], typeof context>();
    registry.register({ id: "modeling", featureEvaluators: { revolve } });
    // Evaluators are compared by identity: the same function passes, while a new one for the kind
    // throws, whatever it does.
    registry.register({ id: "modeling", featureEvaluators: { revolve } });
    expect(() => registry.register({ id: "maker", featureEvaluators: { revolve: () => {} } })).toThrow(
      'Feature kind "revolve" has two evaluators (modeling, maker)',
    );
  });
});
