/*
 * Holds the shell tool's state as an immutable value, with the functions that derive the next one
 * from it. A tool starts from the selected faces, changes by copying, and becomes a feature
 * through shellPreviewFeature. Its faces all belong to bodyId, which toggling and starting both
 * check. A refused change hands back the same object.
 */
import { toggleKeepingOne } from "#foundation/basics/values/toggle-item.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import { isSameRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { PREVIEW_FEATURE_ID } from "#store/document/evaluation/tool-preview.ts";
import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

/** Hollows a body out and opens it at some faces. */
export interface ShellTool extends RegisteredTool {
  readonly kind: "shell";
  readonly bodyId: string;
  readonly faces: readonly FaceRef[];
  readonly thickness: number;
  /** The walls grow inwards when absent. */
  readonly direction?: "outside" | undefined;
  /** Between the body and walls outside it. */
  readonly clearance?: number | undefined;
}

export const isShellTool = (tool: ActiveTool | null): tool is ShellTool => tool?.kind === "shell";

/**
 * The thickness that a new tool shows until the user sets another.
 */
const FIRST_THICKNESS_MM = 1;

/** Opens the faces that belong to the body of the first one. */
export function startShell(selected: readonly FaceRef[]): ShellTool | null {
  // The first face decides the body: faces on bodies A, B and A give a tool for A with two faces.
  // An empty selection gives null.
  const bodyId = selected[0]?.bodyId;
  if (bodyId === undefined) return null;
  const faces = selected.filter((face) => face.bodyId === bodyId);
  return { kind: "shell", phase: "preview", bodyId, faces, thickness: FIRST_THICKNESS_MM };
}

/**
 * NaN and infinite values leave the tool as it is.
 */
export const withThickness = (tool: ShellTool, thickness: number): ShellTool =>
  Number.isFinite(thickness) ? { ...tool, thickness } : tool;

/**
 * Inside is stored as an absent direction, and the clearance goes with it because it has a meaning
 * only for outside walls.
 */
export const withDirection = (tool: ShellTool, direction: "inside" | "outside"): ShellTool =>
  direction === "outside" ? { ...tool, direction } : { ...tool, direction: undefined, clearance: undefined };

/**
 * Setting a clearance also turns the walls outside. Zero or less clears the clearance but keeps
 * them outside.
 */
export const withClearance = (tool: ShellTool, clearance: number): ShellTool => ({
  ...tool,
  direction: "outside",
  clearance: clearance > 0 ? clearance : undefined,
});

/** The last face stays. */
export function toggleShellFace(
  tool: ShellTool,
  bodyId: string,
  faceKey: string,
  evaluation: EvaluationResult,
): ShellTool {
  // A click on another body, or on a key for which faceRefAt finds no face, changes nothing.
  const face = bodyId === tool.bodyId ? faceRefAt(evaluation, bodyId, faceKey) : null;
  if (!face) return tool;
  const faces = toggleKeepingOne(tool.faces, face, isSameRef);
  // Compared by identity: the same array back means that nothing was toggled, so the tool object
  // stays the same too.
  return faces === tool.faces ? tool : { ...tool, faces };
}

/**
 * Absent direction and clearance are left out as keys rather than written as undefined.
 */
export const shellPreviewFeature = ({ bodyId, faces, thickness, direction, clearance }: ShellTool): ShellFeature => ({
  id: PREVIEW_FEATURE_ID,
  name: "Shell (preview)",
  suppressed: false,
  kind: "shell",
  bodyId,
  faces,
  thickness,
  ...(direction && { direction }),
  ...(clearance !== undefined && { clearance }),
});
