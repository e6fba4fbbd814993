/*
 * Holds the state of the blend tool and the functions that start it, change it and turn it into a
 * feature. A tool starts from picked edges or from rules and stays on the one body in `bodyId`.
 * Changes return a new tool, or the same object when there is nothing to change or the change is
 * refused. `edgeBlendPreviewFeature` is the way out: it takes the fields that suit `blend` and
 * leaves behind the options kept for the other kind.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type {
  ChamferFeature,
  ChamferMode,
  EdgeRule,
  FilletFeature,
  FilletOverflow,
} from "#foundation/model/feature-kinds/document/blends.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { PREVIEW_FEATURE_ID } from "#store/document/evaluation/tool-preview.ts";
import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

/** As in the steps; the tool keeps those of fillets and of chamfers while the user switches between the two. */
export interface BlendOptions {
  /**
   * Radius at the far end in mm; setting it makes the fillet variable.
   */
  readonly radius2?: number | undefined;
  /**
   * Undefined stands for sizing by radius, the default.
   */
  readonly sizeMode?: "chord" | undefined;
  readonly continuity?: "g2" | undefined;
  readonly corner?: "setback" | undefined;
  /**
   * Reaches the feature only together with `corner`.
   */
  readonly setback?: number | undefined;
  readonly overflow?: FilletOverflow | undefined;
  /**
   * Undefined counts as "equal".
   */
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
  /**
   * In mm; `blendSizeWord` tells what it measures.
   */
  readonly size: number;
}

export const isBlendTool = (tool: ActiveTool | null): tool is BlendTool => tool?.kind === "edgeBlend";

export const BLEND_LABELS = { fillet: "Fillet", chamfer: "Chamfer" } as const;

const FIRST_SIZE_MM = 1;
/** What the end of a variable fillet and the second side of a chamfer begin with. */
export const SECOND_SIZE_IN_FIRSTS = 2;
export const FIRST_SETBACK_IN_RADII = 1.5;
export const FIRST_CHAMFER_ANGLE = 45;

/** On the edges that belong to the body of the first one. */
export function startBlend(blend: BlendTool["blend"], selected: readonly EdgeRef[]): BlendTool | null {
  const bodyId = selected[0]?.bodyId;
  if (bodyId === undefined) return null;
  // With edges of bodies A, B and A selected, the two of A are kept.
  const edges = selected.filter((edge) => edge.bodyId === bodyId);
  return { kind: "edgeBlend", phase: "preview", blend, bodyId, edges, size: FIRST_SIZE_MM };
}

/**
 * The body is read from the first rule alone, so callers must pass rules of one body. No edges are
 * picked yet, which `toggleBlendEdge` allows as long as there are rules.
 */
export function startFilletByRules(rules: readonly EdgeRule[]): BlendTool | null {
  const [first] = rules;
  if (!first) return null;
  // A rule about a face carries the body inside its face reference; the other kinds name it
  // directly.
  const { bodyId } = first.kind === "faceEdges" ? first.face : first;
  return { kind: "edgeBlend", phase: "preview", blend: "fillet", bodyId, edges: [], rules, size: FIRST_SIZE_MM };
}

/** What its size measures. */
export function blendSizeWord({ blend, sizeMode, continuity }: BlendTool): "distance" | "chord" | "setback" | "radius" {
  // The chamfer comes first because the tool may still hold `sizeMode` and `continuity` from a
  // fillet. Chord in turn wins over G2.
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
  // An edge of another body is not even looked up; like an edge that isn't found, it leaves the
  // tool as it was.
  const edge = bodyId === tool.bodyId ? edgeRefAt(evaluation, bodyId, edgeKey) : null;
  if (!edge) return tool;
  const others = tool.edges.filter(({ key }) => key !== edge.key);
  // Equal lengths mean that the filter removed nothing, so the edge was not picked yet and joins
  // at the end.
  if (others.length === tool.edges.length) return { ...tool, edges: [...others, edge] };
  // With edges [a] and no rules, a click on a returns the same tool; with a rule it leaves an
  // empty list.
  return others.length > 0 || (tool.rules ?? []).length > 0 ? { ...tool, edges: others } : tool;
}

export function edgeBlendPreviewFeature(tool: BlendTool): FilletFeature | ChamferFeature {
  const { blend, edges, rules = [] } = tool;
  const identity = { id: PREVIEW_FEATURE_ID, name: `${BLEND_LABELS[blend]} (preview)`, suppressed: false };
  // Spreading false adds nothing, so a blend without rules has no `rules` key at all.
  const byRule = rules.length > 0 && { rules };
  return blend === "fillet"
    ? { ...identity, kind: blend, edges, ...filletFields(tool), ...byRule }
    : { ...identity, kind: blend, edges, ...chamferFields(tool), ...byRule };
}

/**
 * Unset options add no key, so the feature states only what differs from the defaults.
 */
const filletFields = ({ size, radius2, sizeMode, continuity, corner, setback, overflow }: BlendTool) => ({
  radius: size,
  ...(radius2 !== undefined && { radius2 }),
  ...(sizeMode && { sizeMode }),
  ...(continuity && { continuity }),
  ...(corner && { corner }),
  ...(corner && setback !== undefined && { setback }),
  ...(overflow && { overflow }),
});

/**
 * Unlike a fillet's setback, missing second values are filled in here: size 3 gives a second
 * distance of 6, or an angle of 45. An equal chamfer drops them, and `flip` too.
 */
function chamferFields({ size, chamferMode: mode = "equal", distance2, angle, flip }: BlendTool) {
  if (mode === "equal") return { distance: size };
  return {
    distance: size,
    mode,
    ...(mode === "twoDistances"
      ? { distance2: distance2 ?? SECOND_SIZE_IN_FIRSTS * size }
      : { angle: angle ?? FIRST_CHAMFER_ANGLE }),
    ...(flip && { flip }),
  };
}
