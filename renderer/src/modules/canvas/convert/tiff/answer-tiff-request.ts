import { jobFailedMessage } from "#store/worker-jobs/job-messages.ts";

import { readTiff } from "./read-tiff.ts";
import type { TiffReply, TiffRequest } from "./tiff-messages.ts";

/** For the thread's side. */
export const answerTiffRequest = ({ jobId, bytes }: TiffRequest): Promise<TiffReply> =>
  readTiff(bytes).then(
    (page) => ({ type: "page", jobId, page }),
    (error: unknown) => jobFailedMessage(jobId, error),
  );
