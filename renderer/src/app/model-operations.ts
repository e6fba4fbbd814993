import { writeIges } from "#kernel/exchange/iges/write-iges.ts";
import { writeStep } from "#kernel/exchange/step/write-step.ts";
import { brepIndex } from "#kernel/queries/brep-index/brep-index.ts";
import { measureClearance } from "#kernel/queries/clearance.ts";
import { compareBodies } from "#kernel/queries/compare-bodies.ts";
import { measureDistance } from "#kernel/queries/distance.ts";
import type { ModelOperations } from "#kernel/session/model-operations.ts";

/** What the kernel can do with a model besides showing it, in every thread that runs one. */
export const MODEL_OPERATIONS: ModelOperations = {
  writeStep,
  writeIges,
  measureDistance,
  measureClearance,
  brepIndex,
  compareBodies,
};
