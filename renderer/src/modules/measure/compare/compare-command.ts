/*
 * Offers the comparison as a command of the "tools" group that opens its panel. Its availability
 * asks for the kernel, then a reference mesh, then a body that isn't itself a mesh, and the first
 * one lacking gives the reason.
 */
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Command } from "#store/commands/command.ts";

import { comparableBodies, openCompare } from "./compare-actions.ts";
import { COMPARE_PANEL } from "./compare-store.ts";
import { compareTargetsFromSelection } from "./compared-meshes.ts";

export const COMPARE_MESH_COMMAND: Command = {
  id: "tools.compareMesh",
  label: "Compare with Mesh…",
  group: "tools",
  keywords: [
    "compare",
    "deviation",
    "heat map",
    "heatmap",
    "reference",
    "mesh",
    "stl",
    "remix",
    "rebuild",
    "hausdorff",
    "score",
  ],
  panel: COMPARE_PANEL,
  availability(state) {
    const unavailable = kernelUnavailable(state);
    if (unavailable) return unavailable;
    if (state.referenceMeshes.length === 0) {
      return { enabled: false, reason: "Import a reference mesh (STL, 3MF or OBJ) first." };
    }
    if (comparableBodies(state.evaluation).length === 0) {
      return { enabled: false, reason: "There is no body to compare yet." };
    }
    // With both a body and a mesh selected, the command is recommended at priority 30. Otherwise
    // it stays enabled at 3, since openCompare finds a pair by itself.
    const { bodyId, meshId } = compareTargetsFromSelection(state.selection);
    return bodyId !== null && meshId !== null
      ? { enabled: true, recommended: true, priority: 30 }
      : { enabled: true, priority: 3 };
  },
  run: openCompare,
};
