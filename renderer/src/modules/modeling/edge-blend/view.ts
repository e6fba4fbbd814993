import { vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { ToolClick, ToolViewContext, ViewportTool } from "#view/extensions/viewport-tool.ts";
import { emptyClickFinishes } from "#view/handles/empty-click.ts";
import { PREVIEW_FACE_PREFIX } from "#view/handles/feature-tool.ts";
import { roundToStep } from "#view/handles/round-to-step.ts";
import { EMPTY_HANDLES, type ToolView } from "#view/handles/tool-view.ts";

import { changeTool } from "../active-tools/change-tool.ts";
import { isShellTool, toggleShellFace, withThickness, type ShellTool } from "../shell/state.ts";

import { blendHandle, MIN_SIZE_MM, shellHandle } from "./handle.ts";
import { blendSizeWord, isBlendTool, toggleBlendEdge, withBlendSize, type BlendTool } from "./state.ts";

const FREE_STEP_MM = 0.1;

const SIZE_NAMES = {
  thickness: { label: "Wall thickness", prefix: "T" },
  distance: { label: "Chamfer distance", prefix: "D" },
  chord: { label: "Fillet chord width", prefix: "C" },
  setback: { label: "Fillet setback", prefix: "S" },
  radius: { label: "Fillet radius", prefix: "R" },
} as const;

const sizeName = (tool: BlendTool | ShellTool) => SIZE_NAMES[isShellTool(tool) ? "thickness" : blendSizeWord(tool)];

function sizeView({ state, preview }: ToolViewContext): ToolView {
  const { activeTool: tool, evaluation } = state;
  if (!isBlendTool(tool) && !isShellTool(tool)) return {};
  const arrow = isShellTool(tool) ? shellHandle(tool, evaluation.bodies) : blendHandle(tool, evaluation.bodies);
  const shown = {
    typedValue: { negative: false },
    ...(preview && { previewAccentBodyIds: [tool.bodyId], previewFaceKeyPrefix: PREVIEW_FACE_PREFIX }),
  };
  if (!arrow) return shown;
  const { handle, base, dir, length, value } = arrow;
  return {
    ...shown,
    handles: { ...EMPTY_HANDLES, axis: [arrow] },
    labels: [
      {
        ...sizeName(tool),
        key: handle,
        unit: "mm",
        value,
        at: vecAdd(base, vecScale(dir, length)),
        pointing: dir,
        invalid: Boolean(tool.previewError),
        takesTyping: true,
        commit: (typed) => void applySize(handle, typed, false),
      },
    ],
  };
}

function applySize(handle: string, value: number, isFree: boolean): boolean {
  const size = Math.max(MIN_SIZE_MM, isFree ? roundToStep(value, FREE_STEP_MM) : value);
  if (handle === "blend") changeTool(isBlendTool, (tool) => withBlendSize(tool, size));
  else if (handle === "shell") changeTool(isShellTool, (tool) => withThickness(tool, size));
  else return false;
  return true;
}

/** Clicks add edges or faces to the tool, and take them away again. */
function clickSizeTool({ state, pick }: ToolClick): boolean {
  const { activeTool, evaluation } = state;
  if (!isBlendTool(activeTool) && !isShellTool(activeTool)) return false;
  if (pick?.kind === "edge") {
    changeTool(isBlendTool, (tool) => toggleBlendEdge(tool, pick.bodyId, pick.edgeKey, evaluation));
  } else if (pick?.kind === "face") {
    changeTool(isShellTool, (tool) => toggleShellFace(tool, pick.bodyId, pick.faceKey, evaluation));
  } else if (!pick && emptyClickFinishes(activeTool)) documentStore.getState().commit();
  return true;
}

export const sizeViewportTool: ViewportTool = {
  kinds: ["edgeBlend", "shell"],
  view: sizeView,
  applyHandleValue: applySize,
  click: clickSizeTool,
};
