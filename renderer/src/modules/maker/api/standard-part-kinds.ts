/*
 * Describes the stored parameters of the two standard-part steps, a fastener that is a body of its
 * own and a pocket cut into an existing one. The lists of parts, thread styles, pocket types and
 * fits come from the model's tables, so an entry added there is accepted here as well. The shared
 * schema builders add the placement and seat.
 */
import { described, nonEmptyStringSchema, positiveNumberSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import {
  FASTENER_PARTS,
  FASTENER_THREADS,
  POCKET_TYPES,
} from "#foundation/model/feature-kinds/maker/standard-parts.ts";
import { POCKET_FITS } from "#foundation/model/maker/print-fits.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { formulasFor, generatorSchema, placedSchema } from "./shared-params.ts";

/**
 * A fastener must state its operation, as generatorSchema requires one and lets it be combined
 * with a body. A pocket goes through placedSchema, which has no operation, and must name
 * `targetBodyId` instead. Only the fastener's length may come with a formula, as
 * `lengthExpression`.
 */
export const STANDARD_PART_API_KINDS: Readonly<Record<string, ApiFeatureKindSpec>> = {
  fastener: {
    label: "Part",
    summary:
      "Standard part as a body (generated): ISO 4032 hex nut, ISO 4762 socket head cap screw (head on the plane, shank into it), ISO 7089 washer; threads cosmetic by default. Create with library.insert.",
    params: generatorSchema(
      { part: { enum: FASTENER_PARTS }, size: described(nonEmptyStringSchema, 'Metric size "M2" … "M30".') },
      {
        length: described(positiveNumberSchema, "Screw length under the head, mm."),
        ...formulasFor("length"),
        thread: { enum: FASTENER_THREADS, default: "cosmetic" },
      },
    ),
  },
  partPocket: {
    label: "Pocket",
    summary:
      "Pocket cut into `targetBodyId` for a standard part: heat-set insert, disc magnet, nut trap (with clearance hole), screw counterbore + clearance hole. Create with library.insert.",
    params: placedSchema(
      {
        pocketType: { enum: POCKET_TYPES },
        size: described(nonEmptyStringSchema, '"M3" (inserts, nuts, screws) or "6x3" (magnet diameter × height).'),
        fit: { enum: POCKET_FITS.map(({ id }) => id), default: "snug" },
        targetBodyId: nonEmptyStringSchema,
      },
      {
        depth: described(
          positiveNumberSchema,
          "Override of the pocket depth (inserts, magnets, nut traps, counterbores).",
        ),
        screwLength: described(
          positiveNumberSchema,
          "Nut trap / screw pocket: clearance hole depth (default: through the body).",
        ),
      },
    ),
  },
};
