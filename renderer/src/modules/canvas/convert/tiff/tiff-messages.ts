/*
 * Types and the failure text for TIFF decoding jobs: a request carries the file's bytes, and its
 * reply is either one page or a failure.
 */
import type { JobFailedMessage, JobMessage } from "#store/worker-jobs/job-messages.ts";

export const TIFF_NOT_DECODED = "The TIFF image could not be decoded";

export interface TiffPage {
  readonly png: Uint8Array<ArrayBuffer>;
  readonly pages: number;
}

export interface TiffRequest extends JobMessage {
  readonly type: "tiff";
  readonly bytes: Uint8Array<ArrayBuffer>;
}

export type TiffReply = JobFailedMessage | (JobMessage & { readonly type: "page"; readonly page: TiffPage });
