/*
 * Builds what checks get to work with from a model, a kernel and a test for cancelling. A kernel
 * that isn't ready at the moment of the call is passed as null. The budget is a default that
 * callers may override.
 */
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { bodyNameResolver } from "#store/checks/body-name-resolver.ts";
import type { CheckRunContext } from "#store/checks/check-kinds.ts";
import type { CheckedModel } from "#store/checks/document-check-runner.ts";

/** For the kernel's or a worker's part of one check. */
export const CHECK_BUDGET_MS = 5000;

export const checkContext = (
  { evaluation, features, parameters }: CheckedModel,
  kernel: KernelClient | null,
  cancelled: () => boolean,
): CheckRunContext => ({
  evaluation,
  features,
  parameters,
  kernel: kernel?.status.status === "ready" ? kernel : null,
  bodyName: bodyNameResolver(evaluation),
  cancelled,
  budgetMs: CHECK_BUDGET_MS,
});
