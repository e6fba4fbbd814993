import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import { editLeaseStore } from "#store/edit-lease.ts";

import { reliefStore } from "../relief-store.ts";
import { runReliefJob, type ResultOf } from "../worker/client.ts";
import type { ReliefJob } from "../worker/messages.ts";

export interface JobsOfCall {
  /** Fails also when the user stops the client, or another project is opened, before the job has ended. */
  readonly run: <Job extends ReliefJob>(job: Job) => Promise<ResultOf<Job>>;
  readonly ensureSameProject: () => void;
  readonly end: () => void;
}

/** Runs the jobs of one call of a method, as long as its client may work on the project. */
export function jobsOfCall({ lease }: ApiHandlerContext, method: string): JobsOfCall {
  const { project } = reliefStore.getState();
  const stop = new AbortController();
  const isAtWork = (): boolean => {
    const status = lease.status();
    return status.held && status.mine && !status.stopping;
  };
  const needsLease = isAtWork();
  const end = editLeaseStore.subscribe(() => {
    if (needsLease && !isAtWork()) stop.abort();
  });
  const ensureSameProject = (): void => {
    if (!project.aborted) return;
    throw new ApiError("conflict", `Another project was opened while ${method} was running`);
  };
  return {
    async run(job) {
      try {
        return await runReliefJob(job, AbortSignal.any([project, stop.signal]));
      } finally {
        ensureSameProject();
      }
    },
    ensureSameProject,
    end,
  };
}
