/*
 * Registers the extrude tool and the command that starts it. The command checks the selection,
 * gives a reason when it can't run, and otherwise begins a tool from the selected profile and the
 * model in sight. The preview and the committed step both come from extrudePreviewFeature, so what
 * is committed matches what was shown.
 */
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { isAllOfKind, profileFromSelection, selectedProfileSketchIds } from "#store/tools/selected-references.ts";
import { defineTool } from "#store/tools/tool-registry.ts";

import { beginTool } from "../active-tools/change-tool.ts";
import { modelInSight } from "../operation/model-in-sight.ts";

import { extrudePreviewFeature, startExtrude, type ExtrudeTool } from "./state.ts";

export const extrudeTool = defineTool<ExtrudeTool>({
  kind: "extrude",
  module: "modeling",
  provisional: extrudePreviewFeature,
  commit(tool, { commitFeature, identify }) {
    // Null means that the tool has no distance or target yet, and then nothing is committed.
    const preview = extrudePreviewFeature(tool);
    // What identify returns is spread last, so it overrides the preview's own values.
    if (preview) commitFeature({ ...preview, ...identify("extrude", "Extrude") }, []);
  },
});

/** Why there is nothing to extrude in a sketch, such as one of projected edges alone: its tool would have no arrow. */
function missingProfile({ evaluation, evaluationPending }: DocumentState, sketchId: string): string | null {
  // A pending evaluation or a sketch that isn't found gives undefined, which differs from 0 below,
  // so no objection is raised on stale or absent results.
  const sketch = evaluationPending ? undefined : findSketch(evaluation, sketchId);
  if (sketch?.profiles.length !== 0) return null;
  return sketch.curves.some(({ construction }) => construction)
    ? "The sketch has no closed profile: construction lines, such as projected edges, don't count. Edit the sketch, select them and turn off Construction (Q)."
    : "The sketch has no closed profile.";
}

const isOfOneSketch = (state: DocumentState): boolean =>
  isAllOfKind(state, "sketchProfile") && selectedProfileSketchIds(state).length === 1;

export const extrudeCommand: Command = {
  id: "tools.extrude",
  label: "Extrude",
  group: "tools",
  shortcut: "E",
  keywords: ["push", "pull", "solidify"],
  availability(state) {
    const [only, second] = state.selection;
    // Accepts either profiles of a single sketch, however many, or exactly one face.
    if (!isOfOneSketch(state) && (second || only?.kind !== "face")) {
      return { enabled: false, reason: "Select a sketch profile or a body face to extrude." };
    }
    const missing = only?.kind === "sketchProfile" ? missingProfile(state, only.featureId) : null;
    if (missing !== null) return { enabled: false, reason: missing };
    // The kernel's reason comes before the one about planar faces when both apply.
    return (
      kernelUnavailable(state) ??
      (profileFromSelection(state)
        ? // Regions of one sketch are all in its plane, where a loft has no way to go.
          { enabled: true, recommended: true, priority: second ? 110 : 100 }
        : { enabled: false, reason: "Only planar faces can be extruded." })
    );
  },
  run(state) {
    const profile = profileFromSelection(state);
    if (profile) beginTool(startExtrude(profile, state.features, modelInSight(state)));
  },
};
