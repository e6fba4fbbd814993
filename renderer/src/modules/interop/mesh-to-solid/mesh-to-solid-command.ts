/*
 * Defines the command that opens the mesh-to-solid dialog. Its availability and its run read the
 * selection through the same helper, so they agree on what counts as one mesh.
 */
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { openMeshToSolid } from "./analysis.ts";

/**
 * Looks at the first two entries only: a second one of whatever kind gives null, as does an empty
 * selection.
 */
const singleSelectedMeshId = ({ selection: [item, another] }: DocumentState): string | null =>
  item?.kind === "mesh" && !another ? item.meshId : null;

export const MESH_TO_SOLID: Command = {
  id: "tools.meshToSolid",
  label: "Convert Mesh to Solid…",
  group: "tools",
  keywords: "mesh solid brep b-rep stl convert solidify reference remix repair printables makerworld".split(" "),
  availability: (state) =>
    kernelUnavailable(state) ??
    (singleSelectedMeshId(state) === null
      ? { enabled: false, reason: "Select one reference mesh (an imported STL, 3MF or OBJ)." }
      : { enabled: true, recommended: true, priority: 40 }),
  run(state) {
    const meshId = singleSelectedMeshId(state);
    if (meshId !== null) openMeshToSolid(meshId);
  },
};
