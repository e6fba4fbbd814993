import type {
  EvaluationOutcome,
  EvaluationRequest,
  KernelActivity,
  KernelClient,
} from "#kernel/client/kernel-client.ts";

const MAX_TRIES = 20;

export interface DetachedEvaluation {
  readonly outcome: Promise<EvaluationOutcome>;
  readonly cancel: () => void;
}

/** Asks for an evaluation, and again whenever another request took its place. */
export function evaluateInTurn(client: KernelClient, request: EvaluationRequest): DetachedEvaluation {
  let job = client.evaluate(request);
  let isCancelled = false;
  const answer = async (triesLeft: number): Promise<EvaluationOutcome> => {
    const outcome = await job.outcome;
    if (outcome.kind !== "superseded" || triesLeft === 0) return outcome;
    await whenPlaceIsFree(client);
    if (isCancelled) return { kind: "cancelled", revision: request.revision };
    job = client.evaluate(request);
    return answer(triesLeft - 1);
  };
  return {
    outcome: answer(MAX_TRIES - 1),
    cancel() {
      isCancelled = true;
      client.cancel(job.id);
    },
  };
}

/**
 * The preview channel has one waiting place, which the newest request takes, whoever asks: tools, checks before a
 * commit, an agent. Who lost it and asks again at once only takes it back, and so on for ever. Resolves when the
 * request that took it has started or is gone.
 */
export const whenPlaceIsFree = (client: KernelClient): Promise<void> =>
  new Promise((resolve) => {
    const now: { running: KernelActivity | null } = { running: null };
    // The client tells that one job has ended before it starts the next.
    const look = (): void =>
      queueMicrotask(() => {
        if (!isPlaceFree(client, now.running, former)) return;
        for (const stop of stops) stop();
        resolve();
      });
    const stops = [
      client.onStatus(look),
      client.onActivity((activity) => {
        now.running = activity;
        look();
      }),
    ];
    const former = now.running;
  });

/** Requests for the document start before the one that waits here, those in the background only after it. */
function isPlaceFree(client: KernelClient, running: KernelActivity | null, former: KernelActivity | null): boolean {
  const { status } = client.status;
  if (status !== "ready") return status === "error";
  return running === null || (running.jobId !== former?.jobId && running.channel !== "document");
}
