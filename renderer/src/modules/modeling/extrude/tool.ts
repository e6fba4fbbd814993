import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { profilesFromSelection } from "#store/tools/selected-references.ts";
import { defineTool } from "#store/tools/tool-registry.ts";

import { beginTool } from "../active-tools/change-tool.ts";
import { modelInSight } from "../operation/model-in-sight.ts";

import { extrudePreviewFeature, startExtrude, type ExtrudeTool } from "./state.ts";

export const extrudeTool = defineTool<ExtrudeTool>({
  kind: "extrude",
  module: "modeling",
  provisional: extrudePreviewFeature,
  commit(tool, { commitFeature, identify }) {
    const preview = extrudePreviewFeature(tool);
    if (preview) commitFeature({ ...preview, ...identify("extrude", "Extrude") }, []);
  },
});

/** Such as one of projected edges alone: its tool would have no arrow to drag. */
const isWithoutProfile = ({ evaluation, evaluationPending }: DocumentState, sketchId: string): boolean =>
  !evaluationPending && findSketch(evaluation, sketchId)?.profiles.length === 0;

export const extrudeCommand: Command = {
  id: "tools.extrude",
  label: "Extrude",
  group: "tools",
  shortcut: "E",
  keywords: ["push", "pull", "solidify"],
  availability(state) {
    const [only, second] = state.selection;
    if (second || (only?.kind !== "face" && only?.kind !== "sketchProfile")) {
      return { enabled: false, reason: "Select a sketch profile or a body face to extrude." };
    }
    if (only.kind === "sketchProfile" && isWithoutProfile(state, only.featureId)) {
      return { enabled: false, reason: "The sketch has no closed profile." };
    }
    return (
      kernelUnavailable(state) ??
      (profilesFromSelection(state).length > 0
        ? { enabled: true, recommended: true, priority: 100 }
        : { enabled: false, reason: "Only planar faces can be extruded." })
    );
  },
  run(state) {
    const [profile] = profilesFromSelection(state);
    if (profile) beginTool(startExtrude(profile, state.features, modelInSight(state, [profile])));
  },
};
