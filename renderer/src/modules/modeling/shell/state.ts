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
  /** The walls grow inwards when absent. */
  readonly direction?: "outside" | undefined;
  /** Between the body and walls outside it. */
  readonly clearance?: number | undefined;
}

export const isShellTool = (tool: ActiveTool | null): tool is ShellTool => tool?.kind === "shell";

export const withThickness = (tool: ShellTool, thickness: number): ShellTool =>
  Number.isFinite(thickness) ? { ...tool, thickness } : tool;

export const withDirection = (tool: ShellTool, direction: "inside" | "outside"): ShellTool =>
  direction === "outside" ? { ...tool, direction } : { ...tool, direction: undefined, clearance: undefined };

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
  const face = bodyId === tool.bodyId ? faceRefAt(evaluation, bodyId, faceKey) : null;
  if (!face) return tool;
  const others = tool.faces.filter(({ key }) => key !== face.key);
  if (others.length === tool.faces.length) return { ...tool, faces: [...others, face] };
  return others.length > 0 ? { ...tool, faces: others } : tool;
}
