/*
 * Describes the hole step for the API, with the texts and the schema of its parameters. The hole
 * types, the largest number of holes and the limits of the countersink angle come from the feature
 * kind, so a change there reaches the schema too.
 */
import {
  defRef,
  listSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { COUNTERSINK_ANGLE, HOLE_TYPES, MAX_HOLES } from "#foundation/model/feature-kinds/modeling/hole.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { formulaParams } from "../api/shared-params.ts";

/**
 * The diameter may come as a number or as an expression, so neither is in the required list and
 * the rule stands in the closing text instead. `COUNTERSINK_ANGLE` can be spread as it is, because
 * its `minimum`, `maximum` and `default` are JSON Schema keywords.
 */
export const holeApi: ApiFeatureKindSpec = {
  label: "Hole",
  summary:
    "Simple, counterbored or countersunk holes on a planar face, blind or through all, several per feature. Standard sizes are presets of the tool (ISO 273 clearance M2-M10, tap drill, DIN 974-1 counterbores, ISO 15065 countersinks) and are stored as plain diameters; `thread` is a cosmetic label only (no thread geometry).",
  params: objectSchema(
    {
      face: defRef("FaceInput"),
      placements: { ...listSchema(defRef("HolePlacement"), 1), maxItems: MAX_HOLES },
      holeType: { enum: HOLE_TYPES, default: "simple" },
      ...formulaParams("diameter", positiveNumberSchema),
      extent: defRef("HoleExtent"),
      counterboreDiameter: positiveNumberSchema,
      counterboreDepth: positiveNumberSchema,
      countersinkDiameter: positiveNumberSchema,
      countersinkAngle: { type: "number", ...COUNTERSINK_ANGLE },
      thread: { type: "string", description: 'Cosmetic thread label, e.g. "M3".' },
      preset: { type: "string", description: "Display name of the preset the size came from." },
    },
    ["face", "placements"],
    "Default extent: through all. One of `diameter` / `diameterExpression` is required.",
  ),
};
