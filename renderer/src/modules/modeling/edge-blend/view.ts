/*
 * Connects the blend tool to the viewport: the size handle, the highlighted edges and what clicks
 * do. `blendView` reads the state and the preview, while dragging and clicking write back through
 * `changeTool`. Clicks are resolved against the evaluation, but highlights are placed on the
 * previewed body where there is one.
 */
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { referencedItems } from "#store/tools/referenced-items.ts";
import type { ToolClick, ToolViewContext, ViewportTool } from "#view/extensions/viewport-tool.ts";
import { emptyClickFinishes } from "#view/handles/empty-click.ts";
import type { ToolView } from "#view/handles/tool-view.ts";

import { changeTool } from "../active-tools/change-tool.ts";
import { sizeOf, sizeView } from "../active-tools/size-arrow.ts";

import { clickedEdge, edgeInGap, edgeUnderBlend, pickedEdgesIn } from "./edge-under-blend.ts";
import { blendSizePlace } from "./handle.ts";
import { blendSizeWord, isBlendTool, toggleBlendEdge, withBlendSize } from "./state.ts";

/**
 * `sizeView` gets this name and `applyHandleValue` compares with it, so both must use the same
 * one.
 */
const HANDLE = "blend";

/**
 * Keyed by the words that `blendSizeWord` returns; a new word needs an entry here.
 */
const SIZE_NAMES = {
  distance: { label: "Chamfer distance", prefix: "D" },
  chord: { label: "Fillet chord width", prefix: "C" },
  setback: { label: "Fillet setback", prefix: "S" },
  radius: { label: "Fillet radius", prefix: "R" },
} as const;

const setSize = (value: number, isFree = false): void =>
  changeTool(isBlendTool, (tool) => withBlendSize(tool, sizeOf(value, isFree)));

function blendView({ state: { activeTool: tool, evaluation }, preview }: ToolViewContext): ToolView {
  if (!isBlendTool(tool)) return {};
  const body = findBody(evaluation, tool.bodyId);
  const view = sizeView(tool, preview, {
    handle: HANDLE,
    ...SIZE_NAMES[blendSizeWord(tool)],
    value: tool.size,
    place: body ? blendSizePlace(tool, body) : null,
    commit: setSize,
  });
  const shown = preview && findBody(preview, tool.bodyId);
  // Picked edges are translated to the previewed body only if both bodies are found; otherwise the
  // tool's own references are highlighted.
  const edges = body && shown ? pickedEdgesIn(shown, body, tool.edges) : tool.edges;
  return {
    ...view,
    highlighted: [
      ...edges.map(({ key }) => ({ kind: "edge", bodyId: tool.bodyId, edgeKey: key }) as const),
      ...referencedItems(tool.rules),
    ],
  };
}

/** A click on an edge adds it; one on the round or bevel that it has become, or just beside that, takes it away. */
function clickBlend({ state, pick, ray }: ToolClick): boolean {
  if (pick?.kind === "edge" || pick?.kind === "face") {
    changeTool(isBlendTool, (tool, evaluation) => {
      // The blend is tried first, so that a click on a round finds the edge it came from and
      // removes it; only then is the pick taken as an edge of its own.
      const edgeKey = edgeUnderBlend(tool, pick, evaluation) ?? clickedEdge(tool, pick, evaluation);
      return edgeKey === null ? tool : toggleBlendEdge(tool, pick.bodyId, edgeKey, evaluation);
    });
  } else if (!pick && isBlendTool(state.activeTool)) {
    const { bodyId } = state.activeTool;
    // A click that hit nothing may still have passed through the gap where an edge was cut away.
    // Only if no such edge is found can it finish the tool.
    const edgeKey = ray && edgeInGap(state.activeTool, ray, state.evaluation);
    if (edgeKey) changeTool(isBlendTool, (tool, evaluation) => toggleBlendEdge(tool, bodyId, edgeKey, evaluation));
    else if (emptyClickFinishes(state.activeTool)) state.commit();
  }
  return true;
}

export const blendViewportTool: ViewportTool = {
  kinds: ["edgeBlend"],
  view: blendView,
  // The result tells whether the handle was this tool's; other handles change nothing.
  applyHandleValue(handle, value, isFree) {
    if (handle === HANDLE) setSize(value, isFree);
    return handle === HANDLE;
  },
  click: clickBlend,
};
