/*
 * Types what passes between the compare client and its worker. A request is the work itself plus
 * the common job fields; what comes back is progress, a finished result or a failure, with `type`
 * marking the result.
 */
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { JobFailedMessage, JobMessage, JobProgressMessage } from "#store/worker-jobs/job-messages.ts";

import type { CompareOptions, CompareResult } from "./engine/compare-types.ts";

export interface CompareWork {
  readonly body: IndexedMesh;
  /** Where it stands in the model. */
  readonly mesh: IndexedMesh;
  readonly options: CompareOptions;
}

export interface CompareRequest extends JobMessage, CompareWork {
  readonly type: "compare";
}

interface CompareResultMessage extends JobMessage {
  readonly type: "result";
  readonly result: CompareResult;
}

export type CompareReply = JobProgressMessage | CompareResultMessage | JobFailedMessage;
