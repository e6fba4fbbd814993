import type { ApiContribution } from "#store/api/api-contribution.ts";
import { API_ORDER } from "#store/api/api-order.ts";

import { alignApi } from "../align/api.ts";
import { draftApi } from "../draft/api.ts";
import { embossApi } from "../emboss/api.ts";
import { holeApi } from "../hole/api.ts";
import { loftApi } from "../loft/api.ts";
import { mirrorApi } from "../mirror/api.ts";
import { transformApi } from "../move/api.ts";
import { patternApi } from "../pattern/api.ts";
import { primitiveApi } from "../primitive/api.ts";
import { projectEdgesApi } from "../project-edges/api.ts";
import { revolveApi } from "../revolve/api.ts";
import { ribApi } from "../rib/api.ts";
import { rotateAxisApi } from "../rotate-axis/api.ts";
import { scaleApi } from "../scale/api.ts";
import { splitApi } from "../split/api.ts";
import { sweepApi } from "../sweep/api.ts";
import { thickenApi } from "../thicken/api.ts";
import { translateApi } from "../translate/api.ts";

/** The steps of this module that agents can make, in the order in which they are published. */
export const MODELING_API_KINDS: NonNullable<ApiContribution["featureKinds"]> = [
  {
    order: API_ORDER.featureKinds.modeling,
    kinds: {
      revolve: revolveApi,
      sweep: sweepApi,
      loft: loftApi,

      mirror: mirrorApi,
    },
  },
  {
    order: API_ORDER.featureKinds.modelingTail,
    kinds: {
      pattern: patternApi,
      split: splitApi,
      transform: transformApi,
      rotateAxis: rotateAxisApi,
      align: alignApi,
      scale: scaleApi,
      translate: translateApi,
      primitive: primitiveApi,
      projectEdges: projectEdgesApi,
    },
  },
  {
    order: API_ORDER.featureKinds.printFeatures,
    kinds: {
      hole: holeApi,
      emboss: embossApi,
      draft: draftApi,
      rib: ribApi,
      thicken: thickenApi,
    },
  },
];
