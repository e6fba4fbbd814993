import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";

/** To the library a length like this has no end, and some of its searches then have none either. */
const ENDLESS = 1e100;

/** Fails the step unless the length has an end; the subject begins the sentence. */
export function requireEnd(length: number, subject: string): void {
  if (length >= ENDLESS) throw new FeatureError(`${subject} is too large`);
}

/** Likewise, and unless it is a number that reaches the minimum. */
export function requireMinimum(length: number, subject: string, minimum = MIN_FEATURE_SIZE): void {
  requireEnd(length, subject);
  if (length >= minimum) return;
  throw new FeatureError(`${subject} must be at least ${formatMm(minimum)} mm`);
}
