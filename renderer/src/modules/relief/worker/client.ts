import { errorText } from "#foundation/basics/text/error-text.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { WorkerJobRunner, type JobEvent, type JobWorker } from "#store/worker-jobs/worker-job-runner.ts";

import type { ReliefJob, ReliefReply, ReliefRequest, ReliefResult } from "./messages.ts";

const decode = (reply: ReliefReply): JobEvent<ReliefResult> =>
  reply.type === "done"
    ? { kind: "done", value: reply.result }
    : { kind: "failed", error: new ApiError(reply.error.code, reply.error.message, reply.error) };

const createRunner = (createWorker?: () => JobWorker) =>
  new WorkerJobRunner({
    createWorker,
    decode,
    cancelled: () => new ApiError("cancelled", "The relief operation was cancelled"),
    crashMessage: "the worker stopped",
  });

let runner = createRunner();
let queue: Promise<unknown> = Promise.resolve();

/** Until then all jobs run on this thread. The worker starts with the first job. */
export function runReliefJobsInWorker(
  createWorker: () => JobWorker = () => new Worker(new URL("./relief.worker.ts", import.meta.url), { type: "module" }),
): void {
  runner = createRunner(createWorker);
}

type ResultOf<Job extends ReliefJob> = Extract<ReliefResult, Pick<Job, "type">>;
const answers = <Job extends ReliefJob>(result: ReliefResult, job: Job): result is ResultOf<Job> =>
  result.type === job.type;

async function runNow<Job extends ReliefJob>(job: Job): Promise<ResultOf<Job>> {
  try {
    const request = (jobId: number): ReliefRequest => ({ ...job, jobId });
    const result = await runner.start(request, async () => (await import("./run-job.ts")).runJob(job)).promise;
    if (answers(result, job)) return result;
    throw new Error("the answer is that of another job");
  } catch (error) {
    // After running out of memory the engine is of no more use, so the next job gets a new worker.
    if (!(error instanceof ApiError) || error.code === "internal") runner.dispose();
    throw error instanceof ApiError
      ? error
      : new ApiError("internal", `The relief operation failed: ${errorText(error)}`);
  }
}

/** Runs after the jobs that were asked for before it, and fails only with an `ApiError`. */
export function runReliefJob<Job extends ReliefJob>(job: Job): Promise<ResultOf<Job>> {
  const result = queue.then(() => runNow(job));
  queue = result.then(ignore, ignore);
  return result;
}

const ignore = (): void => {};
