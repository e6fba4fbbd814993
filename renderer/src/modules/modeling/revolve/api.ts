/*
 * Describes the revolve step to users of the API: its summary and the schema for its parameters.
 * Only a profile and an axis are required; by default the profile goes all the way round. A helix
 * replaces the angle and makes the profile climb as it turns.
 */
import {
  defRef,
  flagSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { MAX_HELIX_TURNS } from "#foundation/model/feature-kinds/modeling/revolve.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { OPERATION_PARAMS } from "../api/shared-params.ts";

/**
 * Pitch and turns must come together, as the height follows from both: a pitch of -5 with 3 turns
 * climbs 15 mm against the axis.
 */
const helix = objectSchema(
  {
    pitch: {
      ...numberSchema,
      description:
        "Rise per turn along the axis (mm); negative climbs against the axis direction. Its magnitude must exceed the profile extent along the axis (turns may not overlap).",
    },
    turns: {
      ...positiveNumberSchema,
      maximum: MAX_HELIX_TURNS,
      description: "Number of turns (fractions allowed); height = |pitch| × turns.",
    },
    leftHanded: flagSchema,
  },
  ["pitch", "turns"],
  "Helical revolve (springs, coils, thread ridges): the profile climbs `pitch` per turn while turning about the axis.",
);

/**
 * The sign of the angle gives the direction of turning, so the range runs from -360 to 360.
 */
export const revolveApi: ApiFeatureKindSpec = {
  label: "Revolve",
  summary:
    "Revolves a profile about an axis (world axis, body edge or sketch line — e.g. a construction centre line); New/Join/Cut like Extrude. The axis must not cross the profile.",
  params: objectSchema(
    {
      profile: defRef("ExtrudeProfile"),
      axis: defRef("AxisRef"),
      angle: {
        type: "number",
        minimum: -360,
        maximum: 360,
        default: 360,
        description: "Degrees; 360 is a full revolution, negative turns the other way. Ignored with `helix`.",
      },
      helix,
      ...OPERATION_PARAMS,
    },
    ["profile", "axis"],
  ),
};
