/*
 * Runs the document's enabled checks on a model that the caller hands in and reduces each result
 * to a verdict. Only the list of checks comes from the document store.
 */
import type { CheckVerdict, DocumentCheckRunner } from "#store/checks/document-check-runner.ts";
import { runChecks, type CheckRunResult } from "#store/checks/run-checks.ts";
import { documentStore } from "#store/document/document-store.ts";

import { checkContext } from "./check-context.ts";

/**
 * A state other than pass or fail is reported as error. A measured 0 is kept, because the type is
 * tested, not truthiness.
 */
const verdictOf = ({ id, name, state, outcome }: CheckRunResult): CheckVerdict => ({
  checkId: id,
  name,
  status: state === "pass" || state === "fail" ? state : "error",
  ...(state !== "pass" && outcome && { message: outcome.message }),
  ...(typeof outcome?.value === "number" && { measured: outcome.value }),
  ...(outcome?.unit !== undefined && { unit: outcome.unit }),
});

export const runnerForModules: DocumentCheckRunner = {
  module: "checks",
  async run({ kernel, signal, ...model }) {
    // A check without an `enabled` value counts as enabled.
    const enabled = documentStore.getState().checks.filter((check) => check.enabled !== false);
    const context = checkContext(model, kernel, () => signal.aborted);
    return (await runChecks(enabled, context)).map(verdictOf);
  },
};
