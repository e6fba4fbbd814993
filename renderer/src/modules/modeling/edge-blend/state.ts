import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { ChamferMode, EdgeRule, FilletOverflow } from "#foundation/model/feature-kinds/document/blends.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

/** As in the steps; the tool keeps those of fillets and of chamfers while the user switches between the two. */
export interface BlendOptions {
  readonly radius2?: number | undefined;
  readonly sizeMode?: "radius" | "chord" | undefined;
  readonly continuity?: "g1" | "g2" | undefined;
  readonly corner?: "setback" | undefined;
  readonly setback?: number | undefined;
  readonly overflow?: FilletOverflow | undefined;
  readonly chamferMode?: ChamferMode | undefined;
  readonly distance2?: number | undefined;
  readonly angle?: number | undefined;
  readonly flip?: true | undefined;
}

/** Rounds or bevels edges of one body. */
export interface BlendTool extends RegisteredTool, BlendOptions {
  readonly kind: "edgeBlend";
  readonly blend: "fillet" | "chamfer";
  readonly bodyId: string;
  readonly edges: readonly EdgeRef[];
  /** Further edges by what they are; there may be no picked ones then. */
  readonly rules?: readonly EdgeRule[];
  readonly size: number;
}

export const isBlendTool = (tool: ActiveTool | null): tool is BlendTool => tool?.kind === "edgeBlend";

/** What its size measures. */
export function blendSizeWord({ blend, sizeMode, continuity }: BlendTool): "distance" | "chord" | "setback" | "radius" {
  if (blend === "chamfer") return "distance";
  if (sizeMode === "chord") return "chord";
  return continuity === "g2" ? "setback" : "radius";
}

export const blendRuleLabel = ({ kind }: EdgeRule): string =>
  kind === "faceEdges" ? "edges of a face" : `all ${kind} edges`;

export const withBlendSize = (tool: BlendTool, size: number): BlendTool =>
  Number.isFinite(size) ? { ...tool, size } : tool;

/** The last edge stays, unless rules name others. */
export function toggleBlendEdge(
  tool: BlendTool,
  bodyId: string,
  edgeKey: string,
  evaluation: EvaluationResult,
): BlendTool {
  const edge = bodyId === tool.bodyId ? edgeRefAt(evaluation, bodyId, edgeKey) : null;
  if (!edge) return tool;
  const others = tool.edges.filter(({ key }) => key !== edge.key);
  if (others.length === tool.edges.length) return { ...tool, edges: [...others, edge] };
  return others.length > 0 || (tool.rules ?? []).length > 0 ? { ...tool, edges: others } : tool;
}
