/*
 * Plugs measuring into the core as one declarative object: commands, API methods, the saved pins
 * and the kinds of check are listed in it, each list with its place in the shared order where one
 * is needed. Its two hooks do what cannot be declared. `onInstall` makes registrations that need
 * no start value, while `install` uses that value to attach the distance kernel and the mesh
 * comparison, then follows the document. The measure store is the state shared between the merge
 * count, the subscription and the rest of the feature.
 */
import type { Count } from "#foundation/basics/text/count-text.ts";
import { registerViewStatePart } from "#foundation/model/document/view-state-parts.ts";
import { registerMergeLoss } from "#interface/shell-ui/merge-history/not-kept.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { MEASURE_METHODS } from "./api/measure-methods.ts";
import { MEASURE_TARGET_DEF } from "./api/measure-target.ts";
import { massCheck, volumeCheck } from "./check-kinds/amount-checks.ts";
import { clearanceCheck } from "./check-kinds/clearance-check.ts";
import { lengthCheck } from "./check-kinds/length-check.ts";
import { angleCheck, distanceCheck } from "./check-kinds/pair-checks.ts";
import { MEASURE_COMMAND, MEASURE_TOOL_COMMANDS } from "./commands.ts";
import { startComparing } from "./compare/compare-actions.ts";
import { COMPARE_MESH_COMMAND } from "./compare/compare-command.ts";
import { COMPARE_MESH_METHOD } from "./compare/compare-method.ts";
import { meshDeviationCheck } from "./compare/mesh-deviation-check.ts";
import { measureStore } from "./measure-store.ts";
import { attachDistanceKernel } from "./pair-distances.ts";
import { pinsSaver } from "./saved-pins.ts";

/**
 * A pin counts once if at least one of its refs has a `bodyId`, as body, face and edge refs do.
 * Pins made only of points and meshes are left out, so a pin from a body to a point adds 1 and one
 * between two points adds 0.
 */
function pinsOnBodies(): Count {
  const pins = measureStore.getState().pins.filter(({ refs }) => refs.some((ref) => "bodyId" in ref));
  return [pins.length, "pinned measurement"];
}

export const measureModule: CoreModule = {
  id: "measure",
  commands: [
    { order: COMMAND_GROUP_ORDER.measureTools, commands: [...MEASURE_TOOL_COMMANDS, COMPARE_MESH_COMMAND] },
    { order: COMMAND_GROUP_ORDER.measure, commands: [MEASURE_COMMAND] },
  ],
  api: {
    methods: [
      { order: API_ORDER.methods.measure, methods: { ...MEASURE_METHODS, "measure.compareMesh": COMPARE_MESH_METHOD } },
    ],
    defs: [{ order: API_ORDER.defs.measure, defs: { MeasureTarget: MEASURE_TARGET_DEF } }],
  },
  fileFormatFields: [pinsSaver],
  checkKinds: [distanceCheck, angleCheck, lengthCheck, clearanceCheck, volumeCheck, massCheck, meshDeviationCheck],
  onInstall() {
    registerViewStatePart({ key: "measurements", module: "measure", order: 400 });
    registerMergeLoss(pinsOnBodies);
  },
  install(start) {
    attachDistanceKernel(start.kernel);
    startComparing(start);
    // However Measure is turned off, placing points ends with it.
    documentStore.subscribe(({ viewState }, former) => {
      // Comparing with the former state limits this to the moment of switching off; other document
      // changes leave the store alone. `setPointMode(false)` also drops the points already placed.
      if (former.viewState.measureEnabled && !viewState.measureEnabled) measureStore.getState().setPointMode(false);
    });
  },
};
