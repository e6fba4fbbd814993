/*
 * Connects the assembly features to the application's core: commands, a store slice, API methods
 * and definitions, a saved field and file exporters. The fixed parts are declared as data with an
 * order number. What has to react to changes is set up in `onInstall`, and the kernel is handed
 * over separately in `install`.
 */
import { poseTransformSource } from "#foundation/model/assembly/pose-source.ts";
import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { keepPoseWithDocument } from "#store/assembly/live-pose.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import { registerFileExporter } from "#store/exports/file-exporters.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { ASSEMBLY_METHODS } from "./api/assembly-methods.ts";
import { INSTANCE_PLACEMENT_DEF, INSTANCE_SPEC } from "./api/instance-kind.ts";
import { setAssemblyKernel } from "./assembly-kernel.ts";
import { assemblySaver } from "./assembly-saver.ts";
import { ASSEMBLY_COMMANDS } from "./commands/assembly-commands.ts";
import { keepJoinedBodiesMoving } from "./following/keep-joined-bodies.ts";
import { keepLeadsWithThreads } from "./following/keep-leads.ts";
import { keepRatiosWithTeeth } from "./following/keep-ratios.ts";
import { keepSensesWithBodies } from "./following/keep-senses.ts";
import { keepWorldAxesWithParts } from "./following/keep-world-axes.ts";
import { keepJointToolsWithDocument } from "./joint-tool-store.ts";
import { jointsPanelSlice } from "./joints-panel-slice.ts";
import { ROBOT_METHODS } from "./robot/api/robot-methods.ts";
import { ROBOT_FILE_EXPORTERS } from "./robot/robot-file-exporters.ts";

/**
 * Has no panels, icons or overlays, which are declared in the UI module under the same id. That
 * lets the core part be installed by itself, as the benchmark does.
 */
export const assemblyModule: CoreModule = {
  id: "assembly",
  commands: [{ order: COMMAND_GROUP_ORDER.assembly, commands: ASSEMBLY_COMMANDS }],
  storeSlice: jointsPanelSlice,
  api: {
    methods: [
      { order: API_ORDER.methods.assembly, methods: ASSEMBLY_METHODS },
      { order: API_ORDER.methods.robot, methods: ROBOT_METHODS },
    ],
    defs: [{ order: API_ORDER.defs.assembly, defs: { InstancePlacement: INSTANCE_PLACEMENT_DEF } }],
    featureKinds: [{ order: API_ORDER.featureKinds.assembly, kinds: { componentInstance: INSTANCE_SPEC } }],
  },
  fileFormatFields: [assemblySaver],
  // Registers the pose as a source of body transforms and starts the functions that keep the pose,
  // the joint tools and the joints' data in step with the document. No kernel is passed in here,
  // so nothing in it can count on having one.
  onInstall() {
    registerBodyTransformSource(poseTransformSource);
    keepPoseWithDocument();
    keepJointToolsWithDocument();
    keepJoinedBodiesMoving();
    keepLeadsWithThreads();
    keepRatiosWithTeeth();
    keepSensesWithBodies();
    keepWorldAxesWithParts();
    for (const exporter of ROBOT_FILE_EXPORTERS) registerFileExporter(exporter);
  },
  // Until this has run, `assemblyKernel()` gives null, and its callers have to allow for that.
  install: ({ kernel }) => setAssemblyKernel(kernel),
};
