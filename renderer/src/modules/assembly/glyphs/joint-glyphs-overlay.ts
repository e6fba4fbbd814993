/*
 * Offers the joint glyphs to the viewport as an overlay. One function reads the stores, decides
 * whether glyphs are shown and gets the batches, and it serves both drawing and the watch for
 * changes. The batches are remembered for their last arguments, so as long as scene, pose,
 * selection and tool are the same objects, the same result comes back.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { getPose, poseStore } from "#store/assembly/live-pose.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { subscribeToValue } from "#store/observable.ts";
import { toolOrMeasureActive } from "#view/extensions/tool-or-measure-active.ts";
import type { OverlayBatches, ViewportOverlay } from "#view/extensions/viewport-overlays.ts";

import { jointToolStore, type JointTool } from "../joint-tool-store.ts";
import { isJointsPanelOpen } from "../joints-panel-slice.ts";
import { jointToolPreview } from "../tools/joint-preview.ts";

import { buildJointGlyphs, type ProposalGlyph } from "./build-joint-glyphs.ts";

/**
 * A single shared object, so that a hidden overlay also gives an identical value at each call.
 */
const NOTHING: OverlayBatches = { surface: [], last: [] };

function proposalGlyph(tool: JointTool): ProposalGlyph | null {
  const { proposal, axis, kind } = jointToolPreview(tool);
  // Nothing is proposed until the preview has a proposal, an axis and a kind, and the moving body
  // is picked. That body alone sets the size of the glyph.
  return proposal && axis && kind && tool.moving ? { kind, axis, bodyIds: [tool.moving.bodyId] } : null;
}

/** The scene is another one whenever the evaluation is. */
const batchesOf = rememberLast(
  (scene: AssemblyScene, values: DofValues, selected: readonly string[], tool: JointTool | null): OverlayBatches => {
    const geometry = documentStore.getState().evaluation;
    const proposal = tool && proposalGlyph(tool);
    return { surface: [], last: buildJointGlyphs({ scene, geometry, values, selected, proposal }) };
  },
);

function jointGlyphBatches(): OverlayBatches {
  const state = documentStore.getState();
  const { jointTool, selectedJoints } = jointToolStore.getState();
  // An open joint tool shows the glyphs in any case. Without it the joints panel has to be open,
  // and no other tool or measurement active.
  if (!jointTool && (!isJointsPanelOpen(state) || toolOrMeasureActive(state))) return NOTHING;
  return batchesOf(currentAssemblyScene(), getPose().values, selectedJoints, jointTool);
}

export const jointGlyphsOverlay: ViewportOverlay = {
  id: "assembly.jointGlyphs",
  order: 160,
  userViewOnly: true,
  batches: jointGlyphBatches,
  // A store that jointGlyphBatches reads has to be in this list, or its changes would not show
  // until another store changed.
  subscribe: (onChange) =>
    subscribeToValue([documentStore, itemsStore, jointToolStore, poseStore], jointGlyphBatches, onChange),
};
