import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";

import { FeatureError } from "../library/kernel-errors.ts";

/** To the library a length like this has no end, and some of its searches then have none either. */
const ENDLESS = 1e100;

/** Fails the step unless the length is a number that reaches the minimum; the subject begins the sentence. */
export function requireMinimum(length: number, subject: string, minimum = MIN_FEATURE_SIZE): void {
  if (length >= ENDLESS) throw new FeatureError(`${subject} is too large`);
  if (length >= minimum) return;
  throw new FeatureError(`${subject} must be at least ${formatMm(minimum)} mm`);
}
