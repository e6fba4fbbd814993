import type { ApiContribution } from "#store/api/api-contribution.ts";
import { API_ORDER } from "#store/api/api-order.ts";

import { CORE_METHODS } from "./core-methods.ts";
import { FEATURE_DEFS } from "./defs/feature-defs.ts";
import { MODELLING_DEFS } from "./defs/modelling-defs.ts";
import { EDGE_INPUT_DEFS, FACE_REFERENCE_DEFS } from "./defs/reference-defs.ts";
import { SKETCH_DEFS } from "./defs/sketch-defs.ts";
import { CORE_KINDS } from "./kinds/core-kinds.ts";

/** The part of the agent API that every other part builds on. */
export const CORE_CONTRIBUTION: ApiContribution = {
  methods: CORE_METHODS,
  defs: [
    { order: API_ORDER.defs.coreHead, defs: FACE_REFERENCE_DEFS },
    { order: API_ORDER.defs.coreMid, defs: EDGE_INPUT_DEFS },
    { order: API_ORDER.defs.coreSketch, defs: SKETCH_DEFS },
    { order: API_ORDER.defs.coreTail, defs: MODELLING_DEFS },
    { order: API_ORDER.defs.printFeatures, defs: FEATURE_DEFS },
  ],
  featureKinds: [{ order: API_ORDER.featureKinds.core, kinds: CORE_KINDS }],
};
