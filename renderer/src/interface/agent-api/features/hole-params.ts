import type { FeatureParams } from "./feature-params.ts";

const SIZES = ["diameter", "diameterExpression"];

/** A preset names the size that it gave, not one that is set later. */
export function holeParams(params: FeatureParams, stored: FeatureParams = {}): FeatureParams {
  const isResized = SIZES.some((field) => params[field] !== undefined && params[field] !== stored[field]);
  const isFormerPreset = stored.preset !== undefined && (params.preset ?? stored.preset) === stored.preset;
  return isResized && isFormerPreset ? { ...params, preset: undefined } : params;
}
