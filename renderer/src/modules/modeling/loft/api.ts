/*
 * Describes the parameters of a loft to callers of the API, as a JSON schema with a summary in
 * words.
 */
import { defRef, flagSchema, listSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { MAX_LOFT_MAGNITUDE, MIN_LOFT_MAGNITUDE } from "#foundation/model/feature-kinds/modeling/loft.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { OPERATION_PARAMS } from "../api/shared-params.ts";

/**
 * One schema serves both ends. The limits are the constants that the magnitude chip of the tool
 * clamps to, so the API and the chip keep to one range.
 */
const endCondition = objectSchema(
  {
    continuity: { enum: ["none", "g1", "g2"] },
    magnitude: { type: "number", minimum: MIN_LOFT_MAGNITUDE, maximum: MAX_LOFT_MAGNITUDE, default: 1 },
  },
  ["continuity"],
  'G0 when absent or "none".',
);

/**
 * The numbers given to listSchema are least lengths, so an unused option is left out and not sent
 * as an empty list. The summary gives the magnitude range as plain text, which doesn't follow the
 * constants when they change.
 */
export const loftApi: ApiFeatureKindSpec = {
  label: "Loft",
  summary:
    'Lofts through two or more single profiles on different planes, in order; smooth or ruled; New/Join/Cut. Options (smooth sides): `guides` — guide curves (sketch curves or body edges) that meet every profile outline, the sides follow them; `periodic` — closed loop back to the first profile (3+ profiles, no ends); `start`/`end` — tangent continuity "g1" (normal to a sketch profile, along the neighbouring faces of a body face) or "g2" (also no bend there) with `magnitude` (0.1–3, default 1); `connectors` — mapping points, one point per profile each (on its outline), joined by the loft (twist control).',
  params: objectSchema(
    {
      profiles: listSchema(defRef("ExtrudeProfile"), 2),
      ruled: flagSchema,
      guides: listSchema(defRef("PathRef"), 1),
      periodic: flagSchema,
      start: endCondition,
      end: endCondition,
      connectors: listSchema(listSchema(defRef("Vec3"), 2), 1),
      ...OPERATION_PARAMS,
    },
    ["profiles"],
  ),
};
