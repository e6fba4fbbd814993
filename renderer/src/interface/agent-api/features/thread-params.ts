import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";

import { ApiError } from "../errors/api-error.ts";

import type { FeatureParams } from "./feature-params.ts";

const MEASURES = ["diameter", "pitch"];

/** A standard thread is cut by its size alone, a custom one by its diameter and pitch, after which it is named. */
export function threadParams(params: FeatureParams, stored: FeatureParams = {}): FeatureParams {
  const isNew = (field: string): boolean => params[field] !== undefined && params[field] !== stored[field];
  const { family, diameter, pitch } = { ...stored, ...params };
  const setsMeasure = MEASURES.some(isNew);
  if (family === "custom") {
    if (isNew("size") && stored.family === "custom" && !setsMeasure) {
      throw new ApiError("invalidParams", "size: a custom thread is cut by its diameter and pitch", {
        hint: 'Give these, or the family of the size as well: {"family": "metric", "size": "M8"}.',
      });
    }
    // Without one of them the kernel refuses the step.
    return isFiniteNumber(diameter) && isFiniteNumber(pitch) ? { ...params, size: `${diameter}x${pitch}` } : params;
  }
  if (setsMeasure) {
    throw new ApiError("invalidParams", 'diameter and pitch are for threads of the family "custom"', {
      hint: 'Give a size (thread.sizes lists them), or "family": "custom" as well.',
    });
  }
  return { ...params, diameter: undefined, pitch: undefined };
}
