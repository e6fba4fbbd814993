import { errorText } from "#foundation/basics/text/error-text.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { WorkerJobRunner, type JobEvent, type JobWorker } from "#store/worker-jobs/worker-job-runner.ts";

import type { ReliefJob, ReliefReply, ReliefRequest, ReliefResult } from "./messages.ts";
import { showJob } from "./shown-job.ts";

function decode(reply: ReliefReply): JobEvent<ReliefResult> {
  if (reply.type === "progress") return { kind: "progress", fraction: reply.fraction, label: reply.label };
  if (reply.type === "done") return { kind: "done", value: reply.result };
  return { kind: "failed", error: new ApiError(reply.error.code, reply.error.message, reply.error) };
}

const cancelled = (): ApiError => new ApiError("cancelled", "The relief operation was cancelled");

const createRunner = (createWorker?: () => JobWorker) =>
  new WorkerJobRunner({ createWorker, decode, cancelled, crashMessage: "the worker stopped" });

let runner = createRunner();
let queue: Promise<unknown> = Promise.resolve();

/** Until then all jobs run on this thread. The worker starts with the first job. */
export function runReliefJobsInWorker(
  createWorker: () => JobWorker = () => new Worker(new URL("./relief.worker.ts", import.meta.url), { type: "module" }),
): void {
  runner = createRunner(createWorker);
}

export type ResultOf<Job extends ReliefJob> = Extract<ReliefResult, Pick<Job, "type">>;
const answers = <Job extends ReliefJob>(result: ReliefResult, job: Job): result is ResultOf<Job> =>
  result.type === job.type;

async function runNow<Job extends ReliefJob>(job: Job, signal: AbortSignal): Promise<ResultOf<Job>> {
  if (signal.aborted) throw cancelled();
  const request = (jobId: number): ReliefRequest => ({ ...job, jobId });
  const runInThread = async (): Promise<ReliefResult> => (await import("./run-job.ts")).runJob(job);
  const shown = showJob(job, () => running.cancel());
  const running = runner.start(request, runInThread, shown.update);
  signal.addEventListener("abort", running.cancel);
  try {
    const result = await running.promise;
    if (answers(result, job)) return result;
    throw new Error("the answer is that of another job");
  } catch (error) {
    // After running out of memory the engine is of no more use, so the next job gets a new worker.
    if (!(error instanceof ApiError) || error.code === "internal") runner.dispose();
    throw error instanceof ApiError
      ? error
      : new ApiError("internal", `The relief operation failed: ${errorText(error)}`);
  } finally {
    signal.removeEventListener("abort", running.cancel);
    shown.end();
  }
}

/** Runs after the jobs that were asked for before it, and fails only with an `ApiError`: "cancelled" after the signal. */
export function runReliefJob<Job extends ReliefJob>(job: Job, signal: AbortSignal): Promise<ResultOf<Job>> {
  const result = queue.then(() => runNow(job, signal));
  queue = result.then(ignore, ignore);
  return result;
}

const ignore = (): void => {};
