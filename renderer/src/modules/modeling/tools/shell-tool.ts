/*
 * Holds the state of the tool that hollows out a body, with the functions that change its
 * thickness and its open faces. Both leave the given tool alone and return it unchanged when the
 * input can't be used.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

/** Hollows a body out and opens it at some faces. */
export interface ShellTool extends RegisteredTool {
  readonly kind: "shell";
  readonly bodyId: string;
  readonly faces: readonly FaceRef[];
  readonly thickness: number;
}

export const isShellTool = (tool: ActiveTool | null): tool is ShellTool => tool?.kind === "shell";

/**
 * NaN and infinite values are dropped, so the thickness before them stays.
 */
export const withThickness = (tool: ShellTool, thickness: number): ShellTool =>
  Number.isFinite(thickness) ? { ...tool, thickness } : tool;

/** The last face stays. */
export function toggleShellFace(
  tool: ShellTool,
  bodyId: string,
  faceKey: string,
  evaluation: EvaluationResult,
): ShellTool {
  // Only faces of the tool's own body count; for others no ref is looked up.
  const face = bodyId === tool.bodyId ? faceRefAt(evaluation, bodyId, faceKey) : null;
  if (!face) return tool;
  const others = tool.faces.filter(({ key }) => key !== face.key);
  // The filter took nothing out, so the face wasn't listed and is added at the end.
  if (others.length === tool.faces.length) return { ...tool, faces: [...others, face] };
  return others.length > 0 ? { ...tool, faces: others } : tool;
}
