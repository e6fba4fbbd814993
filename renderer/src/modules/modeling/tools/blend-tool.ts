/*
 * Holds the state of the tool that rounds or bevels edges, with the functions that change it.
 * Changes return a new tool, and input that can't be used returns the same object.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

/** Rounds or bevels edges of one body. */
export interface BlendTool extends RegisteredTool {
  readonly kind: "edgeBlend";
  readonly blend: "fillet" | "chamfer";
  readonly bodyId: string;
  readonly edges: readonly EdgeRef[];
  /** Further edges by what they are; there may be no picked ones then. */
  readonly rules?: readonly unknown[];
  readonly size: number;
  readonly sizeMode?: "radius" | "chord";
  readonly continuity?: "g1" | "g2";
}

export const isBlendTool = (tool: ActiveTool | null): tool is BlendTool => tool?.kind === "edgeBlend";

/**
 * NaN and infinite sizes are ignored, so the last usable size stays.
 */
export const withBlendSize = (tool: BlendTool, size: number): BlendTool =>
  Number.isFinite(size) ? { ...tool, size } : tool;

/** The last edge stays, unless rules name others. */
export function toggleBlendEdge(
  tool: BlendTool,
  bodyId: string,
  edgeKey: string,
  evaluation: EvaluationResult,
): BlendTool {
  // An edge of another body, or one that `edgeRefAt` doesn't find, changes nothing.
  const edge = bodyId === tool.bodyId ? edgeRefAt(evaluation, bodyId, edgeKey) : null;
  if (!edge) return tool;
  const others = tool.edges.filter(({ key }) => key !== edge.key);
  // Equal lengths mean the filter took nothing out, so the edge is new and is added. With edges a
  // and b, clicking c gives a, b, c, while clicking b gives a.
  if (others.length === tool.edges.length) return { ...tool, edges: [...others, edge] };
  // With at least one rule the list of edges may become empty; without rules, taking the only edge
  // out returns the tool as it was.
  return others.length > 0 || (tool.rules ?? []).length > 0 ? { ...tool, edges: others } : tool;
}
