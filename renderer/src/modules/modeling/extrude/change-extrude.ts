import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { documentStore } from "#store/document/document-store.ts";

import { changeTool } from "../active-tools/change-tool.ts";
import { modelInSight } from "../operation/model-in-sight.ts";

import { isExtrudeTool, withBodiesInPath, type ExtrudeTool } from "./state.ts";

/** Changes the running extrude, which cuts and joins only what is in sight. */
export const changeExtrude = (change: (tool: ExtrudeTool, model: EvaluationResult) => ExtrudeTool): void =>
  changeTool(isExtrudeTool, (tool) => {
    const model = modelInSight(documentStore.getState());
    return withBodiesInPath(change(tool, model), model);
  });
