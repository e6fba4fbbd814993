/*
 * Defines what passes between the printability client and its worker, with `type` telling the
 * variants apart.
 */
import type { JobFailedMessage, JobMessage, JobProgressMessage } from "#store/worker-jobs/job-messages.ts";

import type { PrintBodyInput } from "../analysis/print-body-input.ts";
import type { PrintReport } from "../analysis/print-report.ts";
import type { OrientationCandidate, OrientationInput } from "../orientation/rank-orientations.ts";
import type { PrintSettings } from "../settings/print-settings.ts";

export type PrintWork =
  | {
      readonly type: "analyze";
      readonly bodies: readonly PrintBodyInput[];
      readonly settings: PrintSettings;
      /**
       * The key must be written even when there is no budget, unlike an optional one.
       */
      readonly sampleBudget: number | undefined;
    }
  | { readonly type: "orient"; readonly input: OrientationInput; readonly thresholdDeg: number };

export type PrintAnswer =
  | { readonly type: "report"; readonly report: PrintReport }
  | { readonly type: "orientation"; readonly candidates: readonly OrientationCandidate[] };

/**
 * The job id is added for the trip only; the work itself is defined without it.
 */
export type PrintRequest = JobMessage & PrintWork;
/**
 * An answer has no wrapper, so its `type` must stay different from those of progress and failure.
 */
export type PrintReply = JobProgressMessage | JobFailedMessage | (JobMessage & PrintAnswer);
