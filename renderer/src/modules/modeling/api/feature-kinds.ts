import type { ApiContribution } from "#store/api/api-contribution.ts";
import { API_ORDER } from "#store/api/api-order.ts";

import { embossApi } from "../emboss/api.ts";
import { holeApi } from "../hole/api.ts";
import { primitiveApi } from "../primitive/api.ts";
import { ribApi } from "../rib/api.ts";
import { thickenApi } from "../thicken/api.ts";

/** The steps of this module that agents can make, in the order in which they are published. */
export const MODELING_API_KINDS: NonNullable<ApiContribution["featureKinds"]> = [
  {
    order: API_ORDER.featureKinds.modeling,
    kinds: {
      // revolve, sweep, loft

      // mirror
    },
  },
  {
    order: API_ORDER.featureKinds.modelingTail,
    kinds: {
      primitive: primitiveApi,
    },
  },
  {
    order: API_ORDER.featureKinds.printFeatures,
    kinds: {
      hole: holeApi,
      emboss: embossApi,

      // draft

      rib: ribApi,
      thicken: thickenApi,
    },
  },
];
