/*
 * Describes the parameters of the extrude step, for sketch profiles as well as planar faces. The
 * operations and the taper limit come from the document model, so the contract follows when the
 * model changes.
 */
import {
  defRef,
  idListSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { MAX_TAPER_DEG } from "#foundation/model/document/project-document.ts";
import { BODY_OPERATIONS } from "#foundation/model/feature-kinds/body-operation.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { numberOrFormula } from "./number-or-formula.ts";

/**
 * `distance` uses the plain number schema because its sign gives the direction, while `distance2`
 * can't be negative: it already means the other side. With `distance` 10 and `distance2` 4 the
 * solid is 14 long; with `symmetric` it is 20, and the 4 is ignored. The taper range is the same
 * to both signs, since a negative draft widens the solid. Only `profile` is required, as the
 * distance may come as a number or as a formula.
 */
export const EXTRUDE_KIND: ApiFeatureKindSpec = {
  label: "Extrude",
  summary:
    "Extrudes profiles of a sketch, or pushes or pulls a planar face. A negative distance goes against the normal. Needs `distance` or `distanceExpression`.",
  params: objectSchema(
    {
      profile: defRef("ExtrudeProfile"),
      ...numberOrFormula("distance", numberSchema),
      symmetric: {
        type: "boolean",
        default: false,
        description: "`distance` counts on each side, so the whole is twice as long; `distance2` is ignored.",
      },
      operation: {
        enum: BODY_OPERATIONS,
        default: "new",
        description: 'A face joins outwards and cuts inwards by itself; only "intersect" overrides that.',
      },
      targetBodyId: nonEmptyStringSchema,
      targetBodyIds: {
        ...idListSchema,
        description:
          "For a cut: further bodies that it goes through, such as a bolt head and its nut. One that it misses stays as it is.",
      },
      resultBodyName: nonEmptyStringSchema,
      extent: defRef("ExtrudeExtent"),
      distance2: { type: "number", minimum: 0, description: "How far it also goes to the other side." },
      startOffset: {
        type: "number",
        description: "How far from the profile, along its normal, the extrude starts.",
      },
      taper: {
        type: "number",
        minimum: -MAX_TAPER_DEG,
        maximum: MAX_TAPER_DEG,
        description:
          "Draft of the side walls in degrees. A positive one narrows the solid away from its start, to both sides, so holes widen. For sides made of lines, arcs and circles; works with every extent.",
      },
    },
    ["profile"],
  ),
};
