import { WorkerJobRunner, type JobWorker } from "#store/worker-jobs/worker-job-runner.ts";

import { DECODER_TIMEOUT_MS } from "../decoder-timeout.ts";

import { TIFF_NOT_DECODED, type TiffPage, type TiffReply, type TiffRequest } from "./tiff-messages.ts";

let createThread: (() => JobWorker) | undefined;

/** Until then TIFF files are decoded on this thread, where nothing can stop a decoder that hangs. */
export function decodeTiffIn(create: () => JobWorker): void {
  createThread = create;
}

const notDecoded = (): Error => new Error(TIFF_NOT_DECODED);

/** In a thread of its own, which damaged files can neither keep busy for long nor take along. */
export async function tiffFirstPage(bytes: Uint8Array): Promise<TiffPage> {
  const runner = new WorkerJobRunner<TiffReply, TiffReply>({
    createWorker: createThread,
    decode: (reply) => ({ kind: "done", value: reply }),
    cancelled: notDecoded,
    crashMessage: TIFF_NOT_DECODED,
  });
  const copy = new Uint8Array(bytes);
  const requestFor = (jobId: number): TiffRequest => ({ type: "tiff", jobId, bytes: copy });
  const { promise, cancel } = runner.start(
    requestFor,
    async () => (await import("./answer-tiff-request.ts")).answerTiffRequest(requestFor(0)),
    undefined,
    createThread ? [copy.buffer] : [],
  );
  const timer = setTimeout(cancel, DECODER_TIMEOUT_MS);
  const reply = await promise.catch(() => null);
  clearTimeout(timer);
  runner.dispose();
  if (reply?.type === "page") return reply.page;
  throw reply ? new Error(reply.message) : notDecoded();
}
