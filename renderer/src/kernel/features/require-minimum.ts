import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";

import { FeatureError } from "../library/kernel-errors.ts";

/** Fails the step unless the length is a number that reaches the minimum; the subject begins the sentence. */
export function requireMinimum(length: number, subject: string, minimum = MIN_FEATURE_SIZE): void {
  if (Number.isFinite(length) && length >= minimum) return;
  throw new FeatureError(`${subject} must be at least ${formatMm(minimum)} mm`);
}
