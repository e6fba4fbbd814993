/*
 * Describes the scale step to the API: its parameters, their limits and the texts a caller reads.
 * The factor limits are the constants that the tool's handles clamp to, so typing and calling
 * share one range.
 */
import {
  defRef,
  flagSchema,
  idListSchema,
  nonEmptyStringSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { MAX_SCALE_FACTOR, MIN_SCALE_FACTOR } from "#foundation/model/feature-kinds/modeling/scale.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

/**
 * Just bodyIds is required. The schema declares 1 as the default factor, and per-axis factors take
 * precedence over it when both are given.
 */
export const scaleApi: ApiFeatureKindSpec = {
  label: "Scale",
  summary:
    "Scales bodies about `center`: uniformly by `factor`, or per world axis with `factors` (non-uniform needs the VovaroVAD OCCT build); `copy` keeps the originals and adds scaled copies (print fit tests).",
  params: objectSchema(
    {
      bodyIds: idListSchema,
      factor: { type: "number", minimum: MIN_SCALE_FACTOR, maximum: MAX_SCALE_FACTOR, default: 1 },
      factorExpression: {
        ...nonEmptyStringSchema,
        description: "Formula over document parameters, resolved into `factor`.",
      },
      factors: {
        ...defRef("Vec3"),
        description: "Per-axis factors along world X, Y, Z (each > 0); overrides `factor`.",
      },
      center: defRef("Vec3"),
      copy: flagSchema,
    },
    ["bodyIds"],
    "The centre defaults to the world origin.",
  ),
};
