/*
 * Registers planes and axes with the core of the program: their commands, the two draft tools, an
 * API method that lists datums and the feature kinds. Installing it also hands the agent API a
 * resolver that turns a reference to a mesh into measured values.
 */
import { setMeshDatumResolver } from "#interface/agent-api/features/mesh-datum-resolver.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { constructionKindSpecs } from "./api/feature-kinds.ts";
import { LIST_DATUMS } from "./api/list-datums.ts";
import { resolveMeshDatumRef } from "./api/resolve-mesh-datum.ts";
import { axisTool } from "./axes/tool.ts";
import { axisCommands, planeCommands, sectionAtPlane } from "./commands.ts";
import { planeTool } from "./planes/tool.ts";

export const constructionModule: CoreModule = {
  id: "construction",
  commands: [{ order: COMMAND_GROUP_ORDER.construct, commands: [...planeCommands, ...axisCommands, sectionAtPlane] }],
  draftTools: [planeTool.draftTool, axisTool.draftTool],
  api: {
    methods: [{ order: API_ORDER.methods.datumsList, methods: { "datums.list": LIST_DATUMS } }],
    featureKinds: [{ order: API_ORDER.featureKinds.construction, kinds: constructionKindSpecs }],
  },
  // The store is read anew at each call, so a reference is resolved against the meshes as they
  // stand then.
  onInstall: () =>
    setMeshDatumResolver((reference) => resolveMeshDatumRef(reference, documentStore.getState().referenceMeshes)),
};
