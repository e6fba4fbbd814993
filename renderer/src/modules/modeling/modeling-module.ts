/*
 * Gathers the commands, pick plans, tools, API parts and store slice of the modelling tools into
 * one record for the core. The record is plain data apart from install, which does its work on the
 * shared document store when called.
 */
import { API_ORDER } from "#store/api/api-order.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { MODELING_API_KINDS } from "./api/feature-kinds.ts";
import { SNAP_METHODS } from "./api/snap-candidates.ts";
import { installBodyFolders } from "./body-folders.ts";
import { booleanTool } from "./boolean/tool.ts";
import { MODELING_COMMANDS } from "./commands.ts";
import { installCopyNames } from "./copy-names.ts";
import { edgeBlendTool } from "./edge-blend/tool.ts";
import { extrudeTool } from "./extrude/tool.ts";
import { modelingSlice } from "./modeling-slice.ts";
import { moveTool } from "./move/tool.ts";
import { MODELING_PICK_PLANS } from "./pick-plans.ts";
import { shellTool } from "./shell/tool.ts";
import { MODELING_DRAFT_TOOLS } from "./tools.ts";
import { UNLINKED_COPY_METHODS } from "./unlinked-copy/api.ts";

/**
 * Five tools are listed by hand and the draft tools come as a ready list. In the merged API
 * methods a name found in both sets would come from SNAP_METHODS, which is spread last.
 */
export const modelingModule: CoreModule = {
  id: "modeling",
  commands: MODELING_COMMANDS,
  pickPlans: MODELING_PICK_PLANS,
  tools: [extrudeTool, edgeBlendTool, shellTool, booleanTool, moveTool],
  draftTools: MODELING_DRAFT_TOOLS,
  api: {
    methods: [{ order: API_ORDER.methods.modeling, methods: { ...UNLINKED_COPY_METHODS, ...SNAP_METHODS } }],
    featureKinds: MODELING_API_KINDS,
  },
  storeSlice: modelingSlice,
  install() {
    installBodyFolders(documentStore);
    installCopyNames(documentStore);
  },
};
