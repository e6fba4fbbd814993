import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { bodyNameResolver } from "#store/checks/body-name-resolver.ts";
import type { CheckRunContext } from "#store/checks/check-kinds.ts";

/** For the kernel's or a worker's part of one check. */
export const CHECK_BUDGET_MS = 5000;

export const checkContext = (
  { evaluation, features }: Pick<CheckRunContext, "evaluation" | "features">,
  kernel: KernelClient | null,
  cancelled: () => boolean,
): CheckRunContext => ({
  evaluation,
  features,
  kernel: kernel?.status.status === "ready" ? kernel : null,
  bodyName: bodyNameResolver(evaluation),
  cancelled,
  budgetMs: CHECK_BUDGET_MS,
});
